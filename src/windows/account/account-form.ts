/** The sections of the account window: fields, one line for the outcome, one button. */

import { appendEl, makeElement } from "#platform/page/elements";
import { apiErrorText } from "#platform/page/screen";

export function appendSection(parent: HTMLElement, tag: "form" | "section", title: string, note = ""): HTMLElement {
  const section = appendEl(tag, "acc-section", parent);
  appendEl("h3", "gd-h", section, title);
  if (note) appendEl("p", "gd-note", section, note);
  return section;
}

export function appendField(
  parent: HTMLElement,
  name: string,
  placeholder: string,
  properties: Partial<HTMLInputElement>,
): HTMLInputElement {
  const input = makeElement("input", { name, placeholder, ...properties });
  input.setAttribute("aria-label", placeholder);
  parent.append(input);
  return input;
}

export function appendPassword(
  parent: HTMLElement,
  name: string,
  placeholder: string,
  autocomplete: "current-password" | "new-password",
): HTMLInputElement {
  return appendField(parent, name, placeholder, { type: "password", autocomplete, maxLength: 128 });
}

export function appendMessage(parent: HTMLElement): HTMLElement {
  const line = appendEl("div", "acc-msg", parent);
  line.setAttribute("role", "status");
  return line;
}

export function showMessage(line: HTMLElement, text: string, ok = false): void {
  line.textContent = text;
  line.classList.toggle("ok", ok);
}

/** `action` returns the text that is shown on success. */
export async function runAction(button: HTMLButtonElement, line: HTMLElement, action: () => Promise<string>) {
  showMessage(line, "");
  button.disabled = true;
  try {
    showMessage(line, await action(), true);
  } catch (failure) {
    showMessage(line, apiErrorText(failure));
  }
  button.disabled = false;
}
