/**
 * Tells the player while the room client tries to come back, and looks for the server again when that has failed: a
 * server that was only restarted takes everybody back with a reload.
 */
import { appendEl } from "#platform/page/elements";
import { reloadPage } from "#platform/page/reload-page";
import type { WorldRoom } from "#platform/server/room-link";
import { serverAnswers } from "#platform/server/server-answers";
import { type Answered, LinePulse } from "./line-pulse";

const TOAST_STYLE = `position: fixed; top: calc(var(--safe-top) + 14px); left: 50%; z-index: 1000;
  translate: -50%; padding: 9px 20px 11px; border-radius: 12px; background: rgb(27 16 9 / 0.95); color: #ffcf80;
  box-shadow: 0 0 0 1px #bc7640, 0 6px 20px rgb(6 3 1 / 0.6); font-weight: 700; pointer-events: none;`;

const TEXT = "Yeniden bağlanılıyor…";
const TEXT_EVERY_MS = 500;

export interface ConnectionWatch {
  /** Lost, and the room client tries to come back. */
  readonly isDown: boolean;
  /** When the room's state was last known to be the newest: it has changed, or there was nothing new. Page clock. */
  readonly heardAt: number;
  /** What arrives right now may have been held up on the way. */
  readonly isCatchingUp: boolean;
  /** Nothing moves in the world, as far as anybody can hear. */
  readonly isStill: boolean;
  /** The server answers after all that was sent before; a line that breaks never does. */
  ping(answered?: Answered): void;
  /** After close code 4003; true when the page is being reloaded. */
  giveUp(): Promise<boolean>;
}

export function watchConnection(room: WorldRoom): ConnectionWatch {
  const banner = appendEl("div", "reconnect-banner", document.body);
  banner.setAttribute("role", "status");
  banner.style.cssText = TOAST_STYLE;
  banner.hidden = true;
  let timer: ReturnType<typeof setInterval> | undefined;
  const pulse = new LinePulse(room);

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
    pulse.restart(true);
    showAttempt();
    banner.hidden = false;
    timer ??= setInterval(showAttempt, TEXT_EVERY_MS);
  });
  room.onReconnect(() => {
    pulse.restart(false);
    hide();
  });
  room.onLeave(() => {
    pulse.end();
    hide();
  });
  addEventListener("pagehide", () => {
    room.leave(true).catch(() => {});
  });

  return {
    get isDown() {
      return pulse.isDown;
    },
    get heardAt() {
      return pulse.heardAt;
    },
    get isCatchingUp() {
      return pulse.isCatchingUp;
    },
    get isStill() {
      return pulse.isStill;
    },
    ping: (answered) => pulse.ping(answered),
    async giveUp() {
      banner.hidden = false;
      banner.textContent = TEXT;
      const isThere = await serverAnswers({ mayRefuse: false });
      if (isThere) reloadPage();
      else hide();
      return isThere;
    },
  };
}
