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
import { buildControls } from "./parts/build-controls";
import { buildViews } from "./parts/build-views";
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

  const views = buildViews(world);
  const controls = buildControls(session, world, views);
  const parts = { ...views, ...controls, ...wireInput(session, world, { ...views, ...controls }) };
  session.parts = parts;
  controls.applyTouchMode();
  if (session.self) views.hud.setSelf(session.self);
  gameCanvas.focus();
  startFrames(Object.assign(session, { world, parts }));
}
