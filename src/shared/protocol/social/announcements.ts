export type AnnounceKind =
  "upgrade" | "five_of_five" | "legendary" | "special" | "quest" | "rare" | "very_rare" | "mitik";

/** News of the game for everybody. */
export interface AnnounceMessage {
  text: string;
  kind: AnnounceKind;
  /** Size of the banner; `small` stands in the chat only. */
  tier: "big" | "medium" | "small";
}

/** A player's own words to everybody, or the end of them. */
export type PlayerAnnounceMessage = { name: string; text: string; vip: number; seconds: number } | { clear: true };
