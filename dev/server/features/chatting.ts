import type { ChatItemLink } from "#shared/protocol/social/chat";
import type { EmoteId } from "#shared/protocol/words";
import { emoteById, emoteFromChat } from "#shared/social/emotes";
import { BadPayload, type Check, id, list, optional, record, text } from "../checks";
import { RULES } from "../content/rules";
import { type Answer, refused } from "../room/answers";
import { command, findCommand } from "../room/chat-commands";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import type { Character } from "../store/character";
import { wornItems } from "../store/character-stats";

const LONGEST_LINE = 200;
const BETWEEN_LINES_MS = 400;
const BETWEEN_EMOTES_MS = 1_000;

/** May a player hear another? Friends and block lists have a say. */
type Filter = (listener: Player, speaker: Player) => boolean;
const filters: Filter[] = [];

export function hearOnlyWhen(filter: Filter): void {
  filters.push(filter);
}

export const hears: Filter = (listener, speaker) => filters.every((filter) => filter(listener, speaker));

/** Who whispered last, for the quick answer. */
const lastWhisperer = new WeakMap<Character, string>();

on(
  "chat",
  record({ text: text(1_000), links: optional(list(id, RULES.chatLinkMax)) }),
  (player, { text: typed, links }) => {
    const line = typed.trim().slice(0, LONGEST_LINE);
    if (!line) return undefined;
    const now = Date.now();
    if (now < (player.readyAt.get("chat") ?? 0)) return refused("Biraz yavaş: çok hızlı yazıyorsun");
    player.readyAt.set("chat", now + BETWEEN_LINES_MS);
    if (!line.startsWith("/")) return say(player, line, links);
    const emote = emoteFromChat(line);
    if (emote) return show(player, emote.id);
    const found = findCommand(line.slice(1));
    return found ? found.act(player, found.words) : refused("Böyle bir komut yok");
  },
);

command(["f"], (player, words) => {
  const [name = "", ...rest] = words.split(" ");
  return whisper(player, name, rest.join(" "));
});
command(["r"], (player, words) => whisper(player, lastWhisperer.get(player.character) ?? "", words));

const emoteId: Check<EmoteId> = (value) => {
  const emote = emoteById(value);
  if (!emote) throw new BadPayload();
  return emote.id;
};

on("emote", record({ id: emoteId }), (player, { id: chosen }) => {
  show(player, chosen);
});

function say(player: Player, line: string, uids: string[] = []): undefined {
  const { character, state, room } = player;
  const links = uids.map((uid) => ownItem(player, uid)).filter((link) => link !== undefined);
  const message = {
    from: character.name,
    text: line,
    flag: state.flag,
    vip: state.vip,
    frame: state.nameFrame,
    links: links.length > 0 ? links : undefined,
  };
  for (const listener of room.players.values()) if (hears(listener, player)) listener.send("chat", message);
}

/** A snapshot of what the player really owns: nobody can show an item that they made up. */
function ownItem({ character }: Player, uid: string): ChatItemLink | undefined {
  const item = [...character.bag, ...wornItems(character)].find((own) => own?.uid === uid);
  if (!item) return undefined;
  const { itemId, plus, rarity, bonuses, special, fails, bound } = item;
  return { itemId, plus, rarity, bonuses, special, fails, bound };
}

function whisper(player: Player, name: string, words: string): Answer | undefined {
  const other = player.world.playerNamed(name);
  if (!other || other === player) return refused("Bu isimde çevrimiçi bir oyuncu yok");
  if (!words) return refused("Ne söyleyeceğini de yaz: /f Ad mesaj");
  if (!hears(other, player)) return refused("Bu oyuncuya fısıldayamazsın");
  lastWhisperer.set(other.character, player.character.name);
  other.send("whisper", { dir: "in", name: player.character.name, text: words });
  player.send("whisper", { dir: "out", name: other.character.name, text: words });
  return undefined;
}

/** Riders and the dead can't make gestures. A gesture also writes a line into the chat. */
function show(player: Player, chosen: EmoteId): Answer | undefined {
  const { state, character, room, readyAt } = player;
  const now = Date.now();
  if (state.dead || state.mounted) return refused("Ölüyken ve at üstünde hareket yapamazsın");
  if (now < (readyAt.get("emote") ?? 0)) return undefined;
  readyAt.set("emote", now + BETWEEN_EMOTES_MS);
  const gesture = { playerId: player.id, id: chosen, name: character.name };
  for (const listener of room.players.values()) if (hears(listener, player)) listener.send("emote", gesture);
  return undefined;
}
