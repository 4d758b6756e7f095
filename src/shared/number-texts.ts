/** How numbers read in Turkish: dots between groups of three digits, a comma before the decimals. */

const grouped = new Intl.NumberFormat("tr-TR");

/** Drops the decimals. */
export function formatCount(value: number): string {
  return grouped.format(Math.floor(value));
}

/** Keeps the decimals. */
export function formatNumber(value: number): string {
  return grouped.format(value);
}

/** At most two decimals, no grouping: 1,5. */
export function formatDecimal(value: number): string {
  return String(Math.round(value * 100) / 100).replace(".", ",");
}

export function goldAmountText(amount: number): string {
  return `${formatCount(amount)} altın`;
}

/** What the player has, as shops tell it. */
export function purseText(gold: number): string {
  return `Altının: ${formatCount(gold)}`;
}

/** Over a pile on the ground, where digits are not grouped. */
export function goldDropLabel(amount: number): string {
  return `${amount} altın`;
}
