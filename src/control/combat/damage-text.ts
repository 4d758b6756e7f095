/** What the number over a body says, and the style class that goes with it. */
import type { DamageMessage } from "#shared/protocol/combat-messages";

/** From the own character's view. */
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
