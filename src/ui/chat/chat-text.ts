/** Words of other people, made safe to show: no control characters, no marks that turn the direction of reading. */

const LONGEST = 600;

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what has to go
const HIDDEN = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\u007f-\u009f\u200b-\u200f\u202a-\u202e\u2060-\u2069\ufeff]/g;

export function sanitizeChatText(text: unknown, keepLines = false): string {
  if (typeof text !== "string") return "";
  const plain = text.replace(/\r\n?/g, "\n").replace(HIDDEN, "").replace(/\t/g, " ");
  const trimmed = (keepLines ? plain : plain.replace(/\n/g, " ")).trim();
  return trimmed.length > LONGEST ? `${trimmed.slice(0, LONGEST)}…` : trimmed;
}
