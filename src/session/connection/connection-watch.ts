/**
 * The one place that knows whether the line to the server lives. A socket cannot tell: in a lift or a tunnel it stays
 * open for minutes while nothing arrives. Silence alone proves nothing either, since where nothing moves there is
 * nothing to say; so the server is asked, and a line on which even that stays unanswered is given up.
 *
 * Tells the player while the room client tries to come back, and looks for the server again when that has failed: a
 * server that was only restarted takes everybody back with a reload.
 */
import { appendEl } from "#platform/page/elements";
import type { WorldRoom } from "#platform/server/room-link";
import { ServerApi } from "#platform/server/server-api";
import { reloadPage } from "./reload-page";

const TOAST_STYLE = `position: fixed; top: calc(var(--safe-top) + 14px); left: 50%; z-index: 1000;
  translate: -50%; padding: 9px 20px 11px; border-radius: 12px; background: rgb(27 16 9 / 0.95); color: #ffcf80;
  box-shadow: 0 0 0 1px #bc7640, 0 6px 20px rgb(6 3 1 / 0.6); font-weight: 700; pointer-events: none;`;

const TEXT = "Yeniden bağlanılıyor…";
const TEXT_EVERY_MS = 500;
const ATTEMPTS = 3;
const ATTEMPT_GAP_MS = 2000;

const LISTEN_EVERY_MS = 1000;
/**
 * Looks at a line on which nothing was heard. They are counted, not the time: a page that slept or was busy has not
 * listened, and what arrived meanwhile is still to be read.
 */
const MOST_SILENT_LOOKS = 4;
/** The world may go on here while nothing arrives there, so the server is asked now and then, and may take longer. */
const ASK_AFTER_LOOKS = 5;
const MOST_UNANSWERED_LOOKS = 12;
/** With this code the room client opens a new line at once; the browser would first wait for the old one's goodbye. */
const MAY_TRY_RECONNECT = 4010;

type Answered = (ms: number) => void;

export interface ConnectionWatch {
  /** Lost, and the room client tries to come back. */
  readonly isDown: boolean;
  /** When the room's state was last known to be the newest: it has changed, or there was nothing new. Page clock. */
  readonly heardAt: number;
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
  let isDown = false;
  let heardAt = 0;
  let silentLooks = 0;
  let unansweredLooks = 0;
  /** Those who wait for the ping that is out, and for the next one: the room client remembers only one. */
  let asking: Answered[] | null = null;
  let nextAsking: Answered[] = [];

  const hear = () => {
    heardAt = performance.now();
    silentLooks = 0;
  };
  const ask = () => {
    const answered = nextAsking;
    asking = answered;
    nextAsking = [];
    room.ping((ms) => {
      if (asking !== answered) return;
      asking = null;
      unansweredLooks = 0;
      hear();
      for (const hearAnswer of answered) hearAnswer(ms);
      if (nextAsking.length > 0) ask();
    });
  };
  const forgetPings = () => {
    asking = null;
    nextAsking = [];
    silentLooks = 0;
    unansweredLooks = 0;
  };
  const listen = () => {
    // Between two attempts there is nothing to hear.
    if (!room.connection.isOpen && !isOpening(room)) return;
    silentLooks++;
    unansweredLooks++;
    // Each attempt may take longer than the one before: some lines are only slow.
    const most = isDown ? MOST_SILENT_LOOKS + room.reconnection.retryCount : MOST_SILENT_LOOKS;
    const isDeaf = !isDown && unansweredLooks > MOST_UNANSWERED_LOOKS;
    if (silentLooks > most || isDeaf) room.connection.close(MAY_TRY_RECONNECT);
    else if (!isDown && !asking && (silentLooks > 1 || unansweredLooks >= ASK_AFTER_LOOKS)) ask();
  };
  const listening = setInterval(listen, LISTEN_EVERY_MS);

  const showAttempt = () => {
    const { retryCount } = room.reconnection;
    banner.textContent = retryCount > 1 ? `${TEXT} (deneme ${retryCount})` : TEXT;
  };
  const hide = () => {
    clearInterval(timer);
    timer = undefined;
    banner.hidden = true;
  };

  room.onStateChange(hear);
  room.onDrop(() => {
    isDown = true;
    forgetPings();
    showAttempt();
    banner.hidden = false;
    timer ??= setInterval(showAttempt, TEXT_EVERY_MS);
  });
  room.onReconnect(() => {
    isDown = false;
    forgetPings();
    hide();
  });
  room.onLeave(() => {
    clearInterval(listening);
    hide();
  });
  addEventListener("pagehide", () => {
    room.leave(true).catch(() => {});
  });

  return {
    get isDown() {
      return isDown;
    },
    get heardAt() {
      return heardAt;
    },
    ping(answered) {
      if (isDown) return;
      if (answered) nextAsking.push(answered);
      if (!asking) ask();
    },
    async giveUp() {
      banner.hidden = false;
      banner.textContent = TEXT;
      for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
        try {
          await ServerApi.status();
          reloadPage();
          return true;
        } catch {
          await new Promise((resolve) => setTimeout(resolve, ATTEMPT_GAP_MS));
        }
      }
      hide();
      return false;
    },
  };
}

function isOpening({ connection }: WorldRoom): boolean {
  const { ws } = connection.transport as { ws?: WebSocket };
  return ws?.readyState === WebSocket.CONNECTING;
}
