import type { DropOdds } from "#shared/protocol/items";

/** How often a source drops an item; exact chances stay the server's. */
export const DROP_CHANCE_LABELS: Record<DropOdds, string> = {
  kesin: "Kesin",
  sik: "Sık",
  ara: "Ara sıra",
  seyrek: "Seyrek",
};
