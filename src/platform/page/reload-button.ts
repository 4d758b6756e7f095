import { isAnswer } from "#platform/server/server-answers";
import { ServerApi } from "#platform/server/server-api";
import { appendEl } from "./elements";
import { reloadPage } from "./reload-page";
import { apiErrorText, showOverlay } from "./screen";

/** For the server's answer at the first press: a new line takes its time, too. Each further press waits longer. */
const STATUS_WITHIN_S = 8;

/**
 * Loads the page anew at each press, but not without a network: the browser would put its own error page in place of
 * the game, and the app has no way back from there. `line` says so.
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

/** Replaces the host's content. */
export function showReloadOverlay(host: HTMLElement, title: string, text: string, label: string): HTMLElement {
  const overlay = showOverlay(host, title, text);
  const button = appendEl("button", "primary", overlay.querySelector(".panel"), label);
  reloadOnPress(button, overlay.querySelector(".subtitle")!);
  return overlay;
}
