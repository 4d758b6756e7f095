/** What the pages of the guild are made of. */

import { appendEl } from "#platform/page/elements";
import { onPress } from "#ui/frame/on-press";
import { makeTextField } from "#ui/frame/text-field";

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

/** "Kabul" and "Reddet" stay side by side when the row wraps. */
export function addAnswers(row: HTMLElement, answer: (accept: boolean) => void): void {
  const buttons = appendEl("span", "gd-answers", row);
  addButton(buttons, "Kabul", () => answer(true), "ok");
  addButton(buttons, "Reddet", () => answer(false));
}

/** Make it once and insert the same field at each redraw, so that the typed text stays. */
export function nameField(placeholder: string): HTMLInputElement {
  return makeTextField({ className: "gd-input gd-grow", maxLength: NAME_LETTERS, placeholder });
}
