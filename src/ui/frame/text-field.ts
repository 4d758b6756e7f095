import { makeElement } from "#platform/page/elements";

/** An input without suggestions or spell check. */
export function makeTextField(properties: Partial<HTMLInputElement>): HTMLInputElement {
  const field = makeElement("input", { autocomplete: "off", spellcheck: false, ...properties });
  if (field.type === "number") field.addEventListener("wheel", () => keepAmount(field), { passive: true });
  return field;
}

/**
 * Else the mouse wheel would change the amount while the player scrolls the list. The field keeps the focus: without it,
 * the digits that the player types next would use up the items on the quick slots.
 */
function keepAmount(field: HTMLInputElement): void {
  field.readOnly = true;
  setTimeout(() => {
    field.readOnly = false;
  });
}

/**
 * True when Enter finishes the field, also while a phone's keyboard is still composing a word. An Enter that only
 * chooses among Japanese or Chinese words has the key code `CHOOSES_WORD`. An Enter that repeats may be held since it
 * opened the field.
 */
export function isEnter({ key, keyCode, repeat }: KeyboardEvent): boolean {
  return key === "Enter" && keyCode !== CHOOSES_WORD && !repeat;
}

const CHOOSES_WORD = 229;

/** A text field: in a number field, browsers take the dots that group digits for decimal points, or refuse them. */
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
