/** Buttons and lines that the start-up screens share. */

import { coarsePointer } from "#platform/settings/device-profile";
import { appendEl, makeElement } from "./elements";
import { apiErrorText } from "./screen";

export function errorLine(text: string | null = null): HTMLElement {
  const line = appendEl("div", "form-error", null, text);
  line.setAttribute("role", "alert");
  return line;
}

export function submitButton(id: string, text: string): HTMLButtonElement {
  return makeElement("button", { type: "submit", className: "primary", id, textContent: text });
}

export function plainButton(id: string, text: string, className = ""): HTMLButtonElement {
  return makeElement("button", { type: "button", className, id, textContent: text });
}

export function buttonRow(...buttons: HTMLButtonElement[]): HTMLElement {
  return makeElement("div", { className: "row" }, ...buttons);
}

export function onSubmit(form: HTMLFormElement, action: () => unknown): void {
  form.onsubmit = (event) => {
    event.preventDefault();
    // The keyboard on the screen would hide the answer. Without one, the field stays ready for another try.
    if (coarsePointer()) form.querySelector<HTMLElement>(":focus")?.blur();
    action();
  };
}

/** The button waits with the request; a failure gives it back. */
export async function sendForm(button: HTMLButtonElement, error: HTMLElement, request: () => Promise<void>) {
  button.disabled = true;
  error.textContent = "";
  try {
    await request();
  } catch (failure) {
    error.textContent = apiErrorText(failure);
    button.disabled = false;
  }
}
