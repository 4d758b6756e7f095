import type { Bonus } from "#shared/protocol/words";

/** Bonuses that the catalogue does not name; both are plain amounts. */
const FLAT_BONUS_LABELS: ReadonlyMap<string, string> = new Map([
  ["flat_attack", "Saldırı"],
  ["flat_defense", "Savunma"],
]);

/** "+12" for plain amounts, "+%2,5" for shares. */
export function bonusValueText(bonus: Pick<Bonus, "id" | "value">, isFlat: (id: string) => boolean): string {
  const value = String(bonus.value).replace(".", ",");
  return isFlat(bonus.id) || FLAT_BONUS_LABELS.has(bonus.id) ? `+${value}` : `+%${value}`;
}
