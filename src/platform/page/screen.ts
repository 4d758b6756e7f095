/** The card that every start-up screen stands on. */

import { ApiError } from "#platform/server/server-api";
import { appendEl, makeElement } from "./elements";

export interface Screen {
  /** Replaces the host's content. */
  container: HTMLElement;
  /** Takes the form. */
  card: HTMLElement;
}

export function buildScreen(title: string, subtitle: string, options: { logoImage?: string } = {}): Screen {
  const container = appendEl("div", "screen");
  const card = appendEl("div", "panel", container);
  const heading = appendEl("h1", "logo", card);
  if (options.logoImage) {
    heading.classList.add("logo-image");
    const size = { width: 1000, height: 745 };
    heading.append(makeElement("img", { ...size, decoding: "async", alt: title, src: options.logoImage }));
  } else {
    heading.textContent = title;
  }
  appendEl("p", "subtitle", card, subtitle);
  return { container, card };
}

/** Replaces the host's content; the card inside the returned screen has the class `panel`. */
export function showOverlay(
  host: HTMLElement,
  title: string,
  text: string,
  button?: { label: string; onClick: () => void },
): HTMLElement {
  const { container, card } = buildScreen(title, text);
  container.classList.add("overlay");
  if (button) appendEl("button", "primary", card, button.label).onclick = button.onClick;
  host.replaceChildren(container);
  return container;
}

export function apiErrorText(failure: unknown): string {
  return failure instanceof ApiError ? failure.message : "Beklenmeyen bir hata oluştu";
}
