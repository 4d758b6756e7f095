/** Endings after numbers follow the word that is spoken last. */

/** The ending for each last word: that of the ones, in "20" that of the tens, in "100" that of the hundreds. */
interface Suffixes {
  zero: string;
  ones: readonly string[];
  tens: readonly string[];
  hundred: string;
}

const POSSESSIVE: Suffixes = {
  zero: "ı",
  ones: ["", "i", "si", "ü", "ü", "i", "sı", "si", "i", "u"],
  tens: ["", "u", "si", "u", "ı", "si", "ı", "i", "i", "ı"],
  hundred: "ü",
};
const LOCATIVE: Suffixes = {
  zero: "da",
  ones: ["", "de", "de", "te", "te", "te", "da", "de", "de", "da"],
  tens: ["", "da", "de", "da", "ta", "de", "ta", "te", "de", "da"],
  hundred: "de",
};

function suffixOf({ zero, ones, tens, hundred }: Suffixes, number: number): string {
  if (number === 0) return zero;
  if (number % 10 !== 0) return ones[number % 10]!;
  return number % 100 === 0 ? hundred : tens[(number / 10) % 10]!;
}

/** "si" for "20". */
export function percentSuffix(text: string): string {
  return suffixOf(POSSESSIVE, Number(text.replace(/\D/g, "").slice(-3)));
}

/** A part of something: "%20'si". */
export function shareText(percent: number | string): string {
  return `%${percent}'${percentSuffix(String(percent))}`;
}

/** "da" for 30, as in "30'da": at that level. */
export function locativeSuffix(number: number): string {
  return suffixOf(LOCATIVE, Math.abs(Math.trunc(number)));
}
