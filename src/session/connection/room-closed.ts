/** Decides by the close code what happens when the connection has ended. */
import { isUnexpectedClose, TELEPORT_CLOSE_CODE } from "#shared/protocol/connection";
import { changeMap, type LeavingSession, LINE_LOST, showDisconnect, showReplaced } from "./leave-world";
import type { OtherTabs } from "./other-tabs";

/** The room client has given up reconnecting. */
const RECONNECT_FAILED_CODE = 4003;

export interface ConnectedSession extends LeavingSession {
  /** Called when the room client has given up: reloads the page if the server answers, and returns whether it does. */
  readonly findServer: () => Promise<boolean>;
  readonly otherTabs: OtherTabs;
  /** Null until the world is built. */
  readonly parts: object | null;
}

export async function onRoomClosed(session: ConnectedSession, code: number): Promise<void> {
  if (code === TELEPORT_CLOSE_CODE) {
    changeMap(session);
    return;
  }
  // While the world loads, a close always shows the dialog: no message told the reason, and loading would never end.
  const isTold = !isUnexpectedClose(code) && session.parts !== null;
  if (isTold || session.ended) return;
  if (code === RECONNECT_FAILED_CODE) {
    await untilVisible();
    if (session.otherTabs.havePlayer) {
      showReplaced(session, "Karakterin başka bir sekmede oyuna girdi");
      return;
    }
    if (await session.findServer()) return;
  }
  showDisconnect(session, ...LINE_LOST);
}

/** A hidden tab doesn't rejoin: the player may be on another device by now. */
async function untilVisible(): Promise<void> {
  while (document.hidden) {
    await new Promise((changed) => document.addEventListener("visibilitychange", changed, { once: true }));
  }
}
