/** Builds the screens before the world: a background with a card for the content. */

import { ApiError } from "#platform/server/server-api";
import { appendEl, makeElement } from "./elements";

export interface Screen {
  /** The whole screen; the caller puts it in place of the host's content. */
  container: HTMLElement;
  /** The card, to which the caller adds the form. */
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

/** Replaces the content of `host` by a screen and returns it. The card inside has the class `panel`. */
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
