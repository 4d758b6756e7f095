/** Which lines stand under which tab of the chat. */
import type { AnnounceKind } from "#shared/protocol/social/announcements";

export const CHAT_TABS = {
  all: "Tümü",
  general: "Genel",
  whisper: "Fısıltı",
  party: "Grup",
  guild: "Lonca",
  system: "Sistem",
};
export type ChatTab = keyof typeof CHAT_TABS;
export const CHAT_TAB_IDS = Object.keys(CHAT_TABS) as ChatTab[];

export type ChatLineKind = "player" | "whisper" | "party" | "guild" | "system" | "error" | AnnounceKind;

export function homeTab(kind: ChatLineKind): ChatTab {
  if (kind === "player") return "general";
  return kind === "whisper" || kind === "party" || kind === "guild" ? kind : "system";
}

/** Errors show everywhere, announcements among the players' lines too. */
export function tabShowsKind(tab: ChatTab, kind: ChatLineKind): boolean {
  const home = homeTab(kind);
  if (tab === "all" || kind === "error" || home === tab) return true;
  return tab === "general" && home === "system" && kind !== "system";
}
