import { makeElement } from "#platform/page/elements";

/** The browser suggests nothing in it. */
export function makeTextField(properties: Partial<HTMLInputElement>): HTMLInputElement {
  const field = makeElement("input", { autocomplete: "off", spellcheck: false, ...properties });
  // Else the wheel that is meant for the list below changes the amount.
  if (field.type === "number") field.addEventListener("wheel", () => field.blur(), { passive: true });
  return field;
}

export function makeGoldField(min: number, placeholder = "Altın"): HTMLInputElement {
  const className = "gd-input gd-gold";
  const field = makeTextField({ className, type: "number", inputMode: "numeric", min: String(min), placeholder });
  field.ariaLabel = placeholder;
  return field;
}

/** Whole gold, 0 for none. Dots may group the digits, as everywhere in the game: to the browser they are decimals. */
export function typedGold({ value }: Pick<HTMLInputElement, "value">): number {
  const amount = Math.floor(Number(/^\d{1,3}\.(\d{3})+$/.test(value) ? value.replace(".", "") : value));
  return Number.isFinite(amount) ? Math.max(0, amount) : 0;
}
