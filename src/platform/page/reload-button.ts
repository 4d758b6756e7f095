import { isAnswer } from "#platform/server/server-answers";
import { ServerApi } from "#platform/server/server-api";
import { appendEl } from "./elements";
import { reloadPage } from "./reload-page";
import { apiErrorText, showOverlay } from "./screen";

/** How long the first press waits for the server's answer. It doubles at each further press: the line may be slow. */
const STATUS_WITHIN_S = 8;

/**
 * Makes the button reload the page, but only if the server answers. Without a network, the browser would replace the
 * game by its own error page, which has no way back inside the app. In that case `line` shows the error.
 */
export function reloadOnPress(button: HTMLButtonElement, line: Element): void {
  let withinS = STATUS_WITHIN_S;
  button.onclick = async () => {
    button.disabled = true;
    try {
      await ServerApi.status(withinS);
    } catch (failure) {
      if (!isAnswer(failure)) {
        line.textContent = apiErrorText(failure);
        button.disabled = false;
        withinS *= 2;
        return;
      }
    }
    reloadPage();
  };
}

/** Replaces the content of `host` by a screen with a button that reloads the page. */
export function showReloadOverlay(host: HTMLElement, title: string, text: string, label: string): HTMLElement {
  const overlay = showOverlay(host, title, text);
  const button = appendEl("button", "primary", overlay.querySelector(".panel"), label);
  reloadOnPress(button, overlay.querySelector(".subtitle")!);
  return overlay;
}
