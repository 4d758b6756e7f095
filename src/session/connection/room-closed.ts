/** What the end of the connection means, by the code that comes with it. */
import { isUnexpectedClose, TELEPORT_CLOSE_CODE } from "#shared/protocol/connection";
import { changeMap, type LeavingSession, LINE_LOST, showDisconnect, showReplaced } from "./leave-world";
import type { OtherTabs } from "./other-tabs";

/** The room client has given up coming back. */
const RECONNECT_FAILED_CODE = 4003;

export interface ConnectedSession extends LeavingSession {
  /** Looks for the server once the room client has given up; true when the page is being reloaded. */
  readonly findServer: () => Promise<boolean>;
  readonly otherTabs: OtherTabs;
  /** Null while the world is built. */
  readonly parts: object | null;
}

export async function onRoomClosed(session: ConnectedSession, code: number): Promise<void> {
  if (code === TELEPORT_CLOSE_CODE) {
    changeMap(session);
    return;
  }
  // Whoever is thrown out in the moment of the join is not told why, and the world would never be ready.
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

/** A forgotten tab stays away: the player may be on another device by now. */
async function untilVisible(): Promise<void> {
  while (document.hidden) {
    await new Promise((changed) => document.addEventListener("visibilitychange", changed, { once: true }));
  }
}
