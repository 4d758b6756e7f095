/** Numbers as players type them. */

const MAX_GOLD_DIGITS = 15;

/** Between 1 and the maximum; anything that is no number is 1. */
export function clampQuantity(typed: string | number, max: number): number {
  const quantity = Math.floor(Number(typed));
  return Number.isFinite(quantity) ? Math.min(Math.max(1, max), Math.max(1, quantity)) : 1;
}

/** Only the digits count, so that "1.500 altın" works too. */
export function parseGoldInput(text: string, max: number): number {
  const gold = Number(text.replace(/\D/g, "").slice(0, MAX_GOLD_DIGITS));
  return Math.max(0, Math.min(gold, Math.floor(max)));
}
