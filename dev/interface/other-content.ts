/** Changes the catalogue to long names or high prices, because whoever runs a game chooses his own. */

/** Put before every name: some twenty letters. */
const LONG_PREFIX = "Unutulmuş Ejderlerin ";
const NINE_DIGITS = 123_456_789;
const PRICES = new Set(["price", "gold", "cost", "costGold", "skipGold", "rewardGold", "combineGold"]);

const CHANGES = {
  "long-names": (key: string, value: unknown) =>
    key === "name" && typeof value === "string" ? LONG_PREFIX + value : value,
  "high-prices": (key: string, value: unknown) =>
    PRICES.has(key) && typeof value === "number" && value > 0 ? NINE_DIGITS : value,
};

/** Patterns that tell whether a part shows the changed content at all. The player's own gold has ten digits, so it doesn't count. */
export const OTHER_CONTENTS: Readonly<Record<keyof typeof CHANGES, string>> = {
  "long-names": LONG_PREFIX.trim(),
  "high-prices": String.raw`(?<![\d.])\d\d\d?(\.\d{3}){2}(?![\d.])`,
};

/** Returns the catalogue unchanged if `content` is unknown. */
export function withContent<T>(catalogue: T, content: string | null): T {
  const change = content !== null && Object.hasOwn(CHANGES, content) && CHANGES[content as keyof typeof CHANGES];
  return change ? JSON.parse(JSON.stringify(catalogue), change) : catalogue;
}
