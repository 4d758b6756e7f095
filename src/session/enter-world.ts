/**
 * Takes the player into the world: from the joined room to the running frame loop. Only a reload of the page leaves the
 * world, so nothing here needs to be disposed.
 */

import { focusGame, keepKeysInGame } from "#control/input/key-focus";
import { PatchClock } from "#entities/motion/patch-clock";
import { dropFetched } from "#platform/files/file-thread";
import { uiRoot } from "#platform/page/page";
import { TimeSlices } from "#platform/page/time-slices";
import { yieldToBrowser } from "#platform/page/yield-to-browser";
import { type WorldRoom, worldPresence } from "#platform/server/room-link";
import { lastMapStore, unansweredStore } from "#platform/server/session-stores";
import type { Steps } from "#shared/steps";
import { refreshFrozenMaterials, unblockMaterials } from "#world/materials/frozen-materials";
import { compileShaders } from "#world/scene/precompile-shaders";
import { liftCurtain } from "./curtain";
import { startFrames } from "./frame-loop";
import { runPart } from "./frame-parts";
import { wireInput } from "./input/input-wiring";
import { type LoadedWorld, loadWorld } from "./load-map";
import { registerBossMessages } from "./messages/boss-messages";
import { registerFightMessages } from "./messages/fight-messages";
import { routeHealingAndAilments } from "./messages/healing-and-ailments";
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
import type { WorldParts } from "./parts/world-parts";
import { stopPrefetching } from "./prefetch";
import { createSession, type WorldSession } from "./session-state";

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
 * Delay until the bag's character preview is prepared: late enough for the first frames to run smoothly, early enough
 * to be ready when the player opens the bag.
 */
const QUIET_AFTER_MS = 4000;

/**
 * Call it right after the join, without an `await` between them, else the room's first messages are lost. Resolves when
 * the frame loop runs, or early if the session ended while loading.
 */
export async function enterWorld(
  room: WorldRoom,
  mapId: string,
  token: string,
  teleported = false,
  channel = 0,
  /** Given only inside the Android shell. */
  installDownloads?: (options: DownloadHost) => Promise<unknown>,
): Promise<void> {
  stopPrefetching();
  const session = createSession({ room, mapId, token, teleported, channel });
  worldPresence.inWorld = true;
  worldPresence.isPlaying = () => session.parts !== null && !session.ended;
  worldPresence.hasEnded = () => session.ended;
  worldPresence.endSession = () => {
    session.ended = true;
    room.leave(true).catch(() => {});
  };
  registerSessionMessages(session);
  registerFightMessages(session);
  registerBossMessages(session);
  keepKeysInGame(() => session.ended);

  const world = await loadWorld(session);
  if (!world || session.ended) return;
  session.world = world;
  worldPresence.monsterNames = () => world.entities.monsterNames;
  if (!world.dungeon) lastMapStore.set(mapId);
  const curtain = uiRoot.firstElementChild;
  const isHidden = curtain ? liftCurtain(curtain, world.scene, session.afterFirstFrame) : () => false;

  focusGame(); // before the windows are built: `focus()` would force a layout of all of them
  const slices = new TimeSlices();
  slices.prioritise();
  const parts = await slices.run(whileInWorld(session, buildParts(session, world)));
  if (!parts) return;
  session.parts = parts;
  bindSounds(session, world, parts);
  parts.applyTouchMode();
  parts.hud.root.hidden = false;
  await yieldToBrowser();
  if (session.self) showSelf(parts, session.self);
  await yieldToBrowser();
  if (session.ended) return; // the next page tells the player which requests stayed unanswered
  session.messages.open();
  for (const sentence of unansweredStore.take()) parts.ui.tell(sentence);
  installDownloads?.({
    win: parts.options.el,
    host: parts.hud.root,
    openOptions: () => parts.options.open(),
    toast: (text) => parts.hud.toast(text, "safe", DOWNLOAD_TOAST_MS),
  }).catch((error) => console.warn("oyun dosyaları:", error));
  await yieldToBrowser();
  unblockMaterials(world.scene);
  await yieldToBrowser();
  refreshFrozenMaterials(world.scene);
  await slices.run(compileShaders(world.scene));
  session.afterFirstFrame.push(() => world.entities.announceBosses(), dropFetched);
  session.afterFirstFrame.push(() => setTimeout(() => parts.ui.inventory.prepareCharacter(), QUIET_AFTER_MS));
  startFrames(Object.assign(session, { world, parts }), isHidden);
}

/** The order matters: later parts get the earlier ones as arguments. */
function* buildParts(session: WorldSession, world: LoadedWorld): Steps<WorldParts> {
  const views = buildViews(session, world);
  yield;
  const objects = { ...views, ...(yield* buildObjects(session, world, views)) };
  yield;
  const overlays = { ...objects, ...buildOverlays(session, world, views) };
  yield;
  const maps = { ...overlays, ...buildMaps(session, world, views) };
  yield;
  const effects = { ...maps, ...buildEffects(session, world, views) };
  yield;
  yield* showEverybody(session, world);
  yield;
  const shown = { ...effects, ...buildCharacter(session, world, views) };
  routeHealingAndAilments(session, shown);
  yield;
  const controls = { ...shown, ...buildControls(session, world, shown) };
  yield;
  const windows = { ...controls, ...buildInterface(session, world, controls) };
  yield;
  const trade = {
    ...windows,
    ...buildAutoHunt(session, world, windows),
    ...buildTrade(session, world, windows),
    ...buildMail(session, world, windows),
  };
  yield;
  const quests = {
    ...trade,
    ...followQuests(session, world, windows),
    ...buildDungeon(session, world, windows),
  };
  yield;
  // No `yield` from here on: keys work now, and may call parts that don't exist yet.
  const steered = { ...quests, ...wireInput(session, world, quests) };
  const joined = { ...steered, ...buildSocial(session, world, steered) };
  return { ...joined, ...buildRewards(session, world, joined) };
}

/** Adds players and monsters. The parts that listen for their arrival have to be built before. */
function* showEverybody(session: WorldSession, { entities, camera, scene }: LoadedWorld): Steps<void> {
  const { room } = session;
  yield* entities.arrive(room.state, performance.now());
  yield;
  entities.sync(room.state, performance.now());
  const clock = new PatchClock();
  room.onStateChange((state) => {
    entities.sync(state, clock.date(performance.now()));
  });
  // Computes the first poses here, because the first frame is slow enough.
  const me = session.me();
  if (me) camera.follow(me.x, me.z, 0, true);
  yield;
  runPart("entities", (now, dt) => entities.update(now, dt, camera.camera, null), performance.now(), 0);
  yield;
  runPart("bodies", entities.poseBodies, 0, 0);
  yield;
  scene.getActiveMeshCandidates(); // fills the engine's list of meshes now, not in the first frame
}

/** Runs the steps until the session ends. Null if it ended before the last step. */
function* whileInWorld<T>(session: WorldSession, steps: Steps<T>): Steps<T | null> {
  while (!session.ended) {
    const step = steps.next();
    if (step.done) return step.value;
    yield;
  }
  return null;
}
