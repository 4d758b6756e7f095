/**
 * The stay in the world, from the joined room to the running frames. It ends only with a reload of the page, so
 * nothing here is ever taken down again.
 */

import { giveKeysToGame, keepKeysInGame } from "#control/input/key-focus";
import { PatchClock } from "#entities/motion/patch-clock";
import { uiRoot } from "#platform/page/page";
import { yieldToBrowser } from "#platform/page/yield-to-browser";
import { type WorldRoom, worldPresence } from "#platform/server/room-link";
import { lastMapStore, unansweredStore } from "#platform/server/session-stores";
import { liftCurtain } from "./curtain";
import { startFrames } from "./frame-loop";
import { wireInput } from "./input/input-wiring";
import { loadWorld } from "./load-map";
import { registerBossMessages } from "./messages/boss-messages";
import { registerFightMessages } from "./messages/fight-messages";
import { routeFightTexts } from "./messages/fight-texts";
import { showSelf } from "./messages/self-routing";
import { registerSessionMessages } from "./messages/session-messages";
import { bindSounds } from "./parts/bind-sounds";
import { buildAutoHunt } from "./parts/build-auto-hunt";
import { buildCharacter } from "./parts/build-character";
import { buildControls } from "./parts/build-controls";
import { buildDungeon } from "./parts/build-dungeon";
import { buildEffects } from "./parts/build-effects";
import { buildInterface } from "./parts/build-interface";
import { buildMail } from "./parts/build-mail";
import { buildMaps } from "./parts/build-maps";
import { buildObjects } from "./parts/build-objects";
import { buildOverlays } from "./parts/build-overlays";
import { buildRewards } from "./parts/build-rewards";
import { buildSocial } from "./parts/build-social";
import { buildTrade } from "./parts/build-trade";
import { buildViews } from "./parts/build-views";
import { followQuests } from "./parts/follow-quests";
import { stopPrefetching } from "./prefetch";
import { createSession } from "./session-state";

export interface DownloadHost {
  /** `OptionsWindow.el`. */
  win: HTMLElement;
  /** `GameHud.root`. */
  host: HTMLElement;
  openOptions(): void;
  toast(text: string): void;
}

const DOWNLOAD_TOAST_MS = 3500;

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
  installDownloads?: (options: DownloadHost) => Promise<unknown>,
): Promise<void> {
  stopPrefetching();
  const session = createSession({ room, mapId, token, teleported, channel });
  worldPresence.inWorld = true;
  worldPresence.endSession = () => {
    session.ended = true;
    room.leave(true).catch(() => {});
  };
  registerSessionMessages(session);
  registerFightMessages(session);
  registerBossMessages(session);
  keepKeysInGame(() => session.ended);

  const world = await loadWorld(session);
  // The room tells who is there only after the join; files that the browser has kept can be quicker.
  if (!room.state.players) await new Promise<unknown>((told) => room.onStateChange(told));
  if (!world || session.ended) return;
  session.world = world;
  if (!world.dungeon) lastMapStore.set(mapId);
  if (uiRoot.firstElementChild) liftCurtain(uiRoot.firstElementChild, world.scene, session.afterFirstFrame);

  /** Between two pieces of the build; false when the session ended meanwhile. */
  const goOn = async () => {
    await yieldToBrowser();
    return !session.ended;
  };
  const views = buildViews(session, world);
  if (!(await goOn())) return;
  const objects = buildObjects(session, world, views);
  if (!(await goOn())) return;
  const shown = {
    ...views,
    ...objects,
    ...buildOverlays(session, world, views),
    ...buildMaps(session, world, views),
    ...buildEffects(session, world, views),
    ...buildCharacter(session, world, views),
  };
  routeFightTexts(session, shown);
  if (!(await goOn())) return; // the last time: nobody may press what does nothing yet
  const controls = { ...shown, ...buildControls(session, world, shown) };
  const windows = { ...controls, ...buildInterface(session, world, controls) };
  const built = {
    ...windows,
    ...buildAutoHunt(session, world, windows),
    ...buildTrade(session, world, windows),
    ...buildMail(session, world, windows),
    ...followQuests(session, world, windows),
    ...buildDungeon(session, world, windows),
  };
  const steered = { ...built, ...wireInput(session, world, built) };
  const joined = { ...steered, ...buildSocial(session, world, steered) };
  const parts = { ...joined, ...buildRewards(session, world, joined) };
  session.parts = parts;
  session.messages.complete();
  bindSounds(session, world, views);
  parts.entities.sync(room.state, performance.now());
  const clock = new PatchClock();
  room.onStateChange((state) => {
    session.heardAt = performance.now();
    parts.entities.sync(state, clock.date(session.heardAt));
  });
  parts.applyTouchMode();
  if (session.self) showSelf(parts, session.self);
  session.messages.open();
  for (const sentence of unansweredStore.take()) parts.ui.tell(sentence);
  installDownloads?.({
    win: parts.options.el,
    host: parts.hud.root,
    openOptions: () => parts.options.open(),
    toast: (text) => parts.hud.toast(text, "safe", DOWNLOAD_TOAST_MS),
  }).catch((error) => console.warn("oyun dosyaları:", error));
  giveKeysToGame();
  world.scene.blockMaterialDirtyMechanism = false;
  startFrames(Object.assign(session, { world, parts }));
}
