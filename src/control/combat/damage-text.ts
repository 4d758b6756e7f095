/** Text and style class of the number that floats above a body when it is hit. */
import type { DamageMessage } from "#shared/protocol/combat-messages";

/** The own character is hit, hits, or isn't involved. */
export type DamageKind = "hurt" | "dealt" | "other";

export function damageText(message: DamageMessage, kind: DamageKind): { text: string; style: string } {
  if (message.immune) return { text: "BAĞIŞIK", style: "immune" };
  const text = message.crit ? `${message.amount}!` : `${message.amount}`;
  if (message.dot) return { text, style: `st-${message.dot}` };
  if (kind === "other") return { text, style: "" };
  if (message.blocked) return { text: `Blok ${text}`, style: "block" };
  if (message.pierce) return { text: `Delici ${text}`, style: "pierce" };
  return { text, style: "" };
}
