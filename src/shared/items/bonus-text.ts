import type { Bonus } from "#shared/protocol/words";

/** The most bonuses that a piece of gear can have. */
export const FULL_BONUSES = 5;

/** Bonuses that the catalogue does not name; both are plain amounts. */
const FLAT_BONUS_LABELS: ReadonlyMap<string, string> = new Map([
  ["flat_attack", "Saldırı"],
  ["flat_defense", "Savunma"],
]);

/** "+12" for plain amounts, "+%2,5" for shares, with "-" for those that weaken. */
export function bonusValueText(bonus: Pick<Bonus, "id" | "value">, isFlat: (id: string) => boolean): string {
  const sign = bonus.value < 0 ? "-" : "+";
  const value = String(Math.abs(bonus.value)).replace(".", ",");
  return isFlat(bonus.id) || FLAT_BONUS_LABELS.has(bonus.id) ? `${sign}${value}` : `${sign}%${value}`;
}
