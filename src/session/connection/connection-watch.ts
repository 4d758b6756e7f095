/**
 * Shows a banner while the room client tries to reconnect. When that has failed, `findServer` reloads the page if
 * the server answers again: after a restart, players join anew.
 */
import { appendEl } from "#platform/page/elements";
import { reloadPage } from "#platform/page/reload-page";
import type { WorldRoom } from "#platform/server/room-link";
import { serverAnswers } from "#platform/server/server-answers";

const TOAST_STYLE = `position: fixed; top: calc(var(--safe-top) + 14px); left: 50%; z-index: 1000;
  translate: -50%; padding: 9px 20px 11px; border-radius: 12px; background: rgb(27 16 9 / 0.95); color: #ffcf80;
  box-shadow: 0 0 0 1px #bc7640, 0 6px 20px rgb(6 3 1 / 0.6); font-weight: 700; pointer-events: none;`;

const TEXT = "Yeniden bağlanılıyor…";
const TEXT_EVERY_MS = 500;
/** Longest random delay (jitter) before the reload: after a restart, all players would load the world at once. */
const RELOAD_WITHIN_MS = 3000;

/** Returns the session's `findServer`. */
export function watchConnection(room: WorldRoom): () => Promise<boolean> {
  const banner = appendEl("div", "reconnect-banner", document.body);
  banner.setAttribute("role", "status");
  banner.style.cssText = TOAST_STYLE;
  banner.hidden = true;
  let timer: ReturnType<typeof setInterval> | undefined;

  const showAttempt = () => {
    const { retryCount } = room.reconnection;
    banner.textContent = retryCount > 1 ? `${TEXT} (deneme ${retryCount})` : TEXT;
  };
  const hide = () => {
    clearInterval(timer);
    timer = undefined;
    banner.hidden = true;
  };

  room.onDrop(() => {
    showAttempt();
    banner.hidden = false;
    timer ??= setInterval(showAttempt, TEXT_EVERY_MS);
  });
  room.onReconnect(hide);
  room.onLeave(hide);
  addEventListener("pagehide", () => {
    room.leave(true).catch(() => {});
  });
  addEventListener("pageshow", ({ persisted }) => {
    if (persisted) reloadPage(); // restored from the back/forward cache: the page is back, but its connection is not
  });

  return async () => {
    banner.hidden = false;
    banner.textContent = TEXT;
    const isThere = await serverAnswers({ mayRefuse: false });
    if (isThere) {
      await new Promise((resolve) => setTimeout(resolve, Math.random() * RELOAD_WITHIN_MS));
      reloadPage();
    } else hide();
    return isThere;
  };
}
