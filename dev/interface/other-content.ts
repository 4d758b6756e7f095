/** The catalogue as another game would fill it: its names and prices are not ours to choose. */

/** Twenty letters more before every name. */
const LONG_PREFIX = "Unutulmuş Ejderlerin ";
const NINE_DIGITS = 123_456_789;
const PRICES = new Set(["price", "gold", "cost", "costGold", "skipGold", "rewardGold", "combineGold"]);

const CHANGES = {
  "long-names": (key: string, value: unknown) =>
    key === "name" && typeof value === "string" ? LONG_PREFIX + value : value,
  "high-prices": (key: string, value: unknown) =>
    PRICES.has(key) && typeof value === "number" && value > 0 ? NINE_DIGITS : value,
};

/** By what one can tell that a part shows such content at all. The own gold has ten digits. */
export const OTHER_CONTENTS: Readonly<Record<keyof typeof CHANGES, string>> = {
  "long-names": LONG_PREFIX.trim(),
  "high-prices": String.raw`(?<![\d.])\d\d\d?(\.\d{3}){2}(?![\d.])`,
};

/** The catalogue itself when it is no such content. */
export function withContent<T>(catalogue: T, content: string | null): T {
  const change = content !== null && Object.hasOwn(CHANGES, content) && CHANGES[content as keyof typeof CHANGES];
  return change ? JSON.parse(JSON.stringify(catalogue), change) : catalogue;
}
