/** Gestures, from the menu or as a chat command. */

import type { EmoteId } from "#shared/protocol/words";

export interface Emote {
  id: EmoteId;
  label: string;
  icon: string;
  /** Chat words; help pages show the first. */
  commands: string[];
  /** Animation clips; the first one that the body has is played. */
  clips: string[];
  loop: boolean;
  /** Holds {ad} for the name. */
  text: string;
}

export const EMOTES: readonly Emote[] = [
  {
    id: "selam",
    label: "Selam",
    icon: "👋",
    commands: ["selam", "merhaba"],
    clips: ["Emote_Wave", "Cheer", "Spellcast_Shoot"],
    loop: false,
    text: "{ad} selam veriyor.",
  },
  {
    id: "dans",
    label: "Dans",
    icon: "💃",
    commands: ["dans"],
    clips: ["Emote_Dance"],
    loop: true,
    text: "{ad} dans ediyor.",
  },
  {
    id: "otur",
    label: "Otur",
    icon: "🪑",
    commands: ["otur"],
    clips: ["Emote_Crouch", "Sit_Floor_Idle"],
    loop: true,
    text: "{ad} oturuyor.",
  },
  {
    id: "alkis",
    label: "Alkış",
    icon: "👏",
    commands: ["alkis", "alkış"],
    clips: ["Cheer", "Spellcast_Shoot", "Emote_Wave"],
    loop: false,
    text: "{ad} alkışlıyor.",
  },
  {
    id: "guler",
    label: "Güler",
    icon: "😄",
    commands: ["guler", "güler", "gul", "gül"],
    clips: ["Emote_Yes"],
    loop: false,
    text: "{ad} gülüyor.",
  },
  {
    id: "aglar",
    label: "Ağlar",
    icon: "😢",
    commands: ["aglar", "ağlar", "agla", "ağla"],
    clips: ["Emote_Kneel", "Emote_Crouch"],
    loop: false,
    text: "{ad} ağlıyor.",
  },
  {
    id: "evet",
    label: "Evet",
    icon: "👍",
    commands: ["evet"],
    clips: ["Emote_Yes"],
    loop: false,
    text: "{ad} başını sallıyor.",
  },
  {
    id: "hayir",
    label: "Hayır",
    icon: "👎",
    commands: ["hayir", "hayır"],
    clips: ["Emote_No"],
    loop: false,
    text: "{ad} hayır diyor.",
  },
  {
    id: "konus",
    label: "Anlat",
    icon: "💬",
    commands: ["konus", "konuş", "anlat"],
    clips: ["Emote_Talk"],
    loop: true,
    text: "{ad} bir şeyler anlatıyor.",
  },
  {
    id: "bekle",
    label: "Bekle",
    icon: "🙅",
    commands: ["bekle", "kollar"],
    clips: ["Emote_FoldArms"],
    loop: true,
    text: "{ad} kollarını kavuşturup bekliyor.",
  },
  {
    id: "zafer",
    label: "Zafer",
    icon: "🏆",
    commands: ["zafer", "sevin"],
    clips: ["Cheer", "Spellcast_Shoot"],
    loop: false,
    text: "{ad} zaferini kutluyor.",
  },
];

const byId = new Map<unknown, Emote>(EMOTES.map((emote) => [emote.id, emote]));
const byCommand = new Map(EMOTES.flatMap((emote) => emote.commands.map((word) => [word, emote] as const)));

export function emoteById(id: unknown): Emote | null {
  return byId.get(id) ?? null;
}

/** A chat line that is nothing but the command. */
export function emoteFromChat(line: string): Emote | null {
  const word = /^\/(\S+)$/.exec(line.trim())?.[1];
  return (word && byCommand.get(word.toLocaleLowerCase("tr"))) || null;
}

export function emoteText(emote: Emote, name: string): string {
  return emote.text.replace("{ad}", () => name); // as a plain text, "$&" in a name would be a pattern
}
