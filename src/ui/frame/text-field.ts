import { makeElement } from "#platform/page/elements";

/** The browser suggests nothing in it. */
export function makeTextField(properties: Partial<HTMLInputElement>): HTMLInputElement {
  const field = makeElement("input", { autocomplete: "off", spellcheck: false, ...properties });
  // Else the wheel that is meant for the list below changes the amount.
  if (field.type === "number") field.addEventListener("wheel", () => field.blur(), { passive: true });
  return field;
}

/**
 * The player is done with the field. On phones this ends the word that is still being written as well; only an Enter
 * that chooses among Japanese or Chinese words does nothing else, and browsers know it by this code.
 */
export function isEnter({ key, keyCode }: KeyboardEvent): boolean {
  return key === "Enter" && keyCode !== CHOOSES_WORD;
}

const CHOOSES_WORD = 229;

/** For text: browsers understand the dots that group digits as decimals, or not at all. */
export function makeGoldField(placeholder = "Altın"): HTMLInputElement {
  const field = makeTextField({ className: "gd-input gd-gold", inputMode: "numeric", maxLength: 15, placeholder });
  field.ariaLabel = placeholder;
  return field;
}

/** Whole gold, 0 for none. Dots may group the digits, as everywhere in the game. */
export function typedGold({ value }: Pick<HTMLInputElement, "value">): number {
  const whole = /^(\d{1,3}(?:\.\d{3})+|\d+)(?:[.,]\d*)?$/.exec(value.trim())?.[1] ?? "0";
  return Number(whole.replaceAll(".", ""));
}
