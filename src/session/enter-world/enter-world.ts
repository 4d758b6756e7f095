/**
 * The stay in the world, from the joined room to the running picture. It ends only with a reload of the page, so
 * nothing here is ever taken down again.
 */
import { gameCanvas, uiRoot } from "../../boot/page/page";
import { type WorldRoom, worldPresence } from "../../boot/page/room-link";
import { startFrames } from "./frame-loop";
import { wireInput } from "./input/input-wiring";
import { loadWorld } from "./load-map";
import { registerSessionMessages } from "./messages/session-messages";
import { createMovement } from "./session-movement";
import { createSession } from "./session-state";

export interface DownloadHost {
  /** `OptionsWindow.el`. */
  win: HTMLElement;
  /** `GameHud.root`. */
  host: HTMLElement;
  openOptions(): void;
  toast(text: string): void;
}

/**
 * Called without any wait after the join, else the room's first messages are lost. Resolves when the frames run, or
 * early when the session ended while loading.
 */
export async function enterWorld(
  room: WorldRoom,
  mapId: string,
  token: string,
  teleported = false,
  channel = 0,
  /** Inside the shell. */
  _installDownloads?: (options: DownloadHost) => Promise<unknown>,
): Promise<void> {
  const session = createSession({ room, mapId, token, teleported, channel });
  worldPresence.inWorld = true;
  worldPresence.endSession = () => {
    session.ended = true;
    room.leave(true).catch(() => {});
  };
  registerSessionMessages(session);

  const world = await loadWorld(session);
  if (!world) return;
  session.world = world;
  uiRoot.replaceChildren();

  const movement = createMovement(session, world);
  const parts = { movement, ...wireInput(session, world, movement) };
  session.parts = parts;
  gameCanvas.focus();
  startFrames(Object.assign(session, { world, parts }));
}
