/** What the pages of the guild are made of. */

import { appendEl, makeElement } from "../../boot/page/elements";
import { onPress } from "../../ui/frame/on-press";
import { isolateKeys } from "../../ui/frame/window-keys";

const NAME_LETTERS = 16;

export function addButton(parent: HTMLElement, label: string, run: () => void, kind = ""): HTMLButtonElement {
  const button = appendEl("button", `gd-btn ${kind}`.trim(), parent, label);
  onPress(button, run);
  return button;
}

export function addSection(parent: HTMLElement, title: string, kind = ""): HTMLElement {
  const section = appendEl("div", `gd-section ${kind}`.trim(), parent);
  if (title) appendEl("div", "gd-h", section, title);
  return section;
}

/** Made once and put in again at each drawing, so that what was typed stays. */
export function nameField(placeholder: string): HTMLInputElement {
  return field({ className: "gd-input gd-grow", maxLength: NAME_LETTERS, placeholder });
}

export function goldField(placeholder: string, min: number): HTMLInputElement {
  return field({
    className: "gd-input gd-gold",
    type: "number",
    inputMode: "numeric",
    min: String(min),
    placeholder,
  });
}

function field(properties: Partial<HTMLInputElement>): HTMLInputElement {
  const input = makeElement("input", { autocomplete: "off", spellcheck: false, ...properties });
  isolateKeys(input);
  return input;
}
