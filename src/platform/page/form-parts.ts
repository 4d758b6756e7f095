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
    // An on-screen keyboard would hide the answer. Without one, the field keeps the focus for another try.
    if (coarsePointer()) form.querySelector<HTMLElement>(":focus")?.blur();
    action();
  };
}

/**
 * Disables the button and those beside it until the request fails. Else the player could press "back" and never see
 * the answer.
 */
export async function sendForm(button: HTMLButtonElement, error: HTMLElement, request: () => Promise<void>) {
  const buttons = new Set([button, ...(button.closest(".row")?.querySelectorAll("button") ?? [])]);
  for (const one of buttons) one.disabled = true;
  error.textContent = "";
  try {
    await request();
  } catch (failure) {
    error.textContent = apiErrorText(failure);
    for (const one of buttons) one.disabled = false;
  }
}
