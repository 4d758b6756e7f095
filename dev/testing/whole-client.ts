/**
 * For tests: runs the whole client in the test's own process, only without drawing. The server runs there as well, so a
 * test can look at the page and the world at the same moment, and controls the time of both. Needs happy-dom; import it
 * before all other modules of the client.
 */
import type { Engine } from "@babylonjs/core/Engines/engine";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { vi } from "vitest";
import type { RunningSession, WorldSession } from "#session/session-state";
import type { ClassId } from "#shared/protocol/words";
import "#world/scene/engine-features";
import "./models-from-disk";
import type { GameServer } from "../server/start-server";
import type { Character } from "../server/store/character";
import { isSeen, press } from "./page-hands";
import { until } from "./virtual-time";

/** Ms between two frames. More frames would make the tests slower. */
const FRAME_MS = 50;
const NO_PASSWORD = { salt: Buffer.alloc(0), hash: Buffer.alloc(0) };
/** Time limit for building the world, in the test's fake time. */
const ENTERS_WITHIN_MS = 120_000;

const page = vi.hoisted(() => {
  for (const [tag, id] of [
    ["canvas", "game"],
    ["div", "ui"],
  ] as const) {
    const part = document.createElement(tag);
    part.id = id;
    document.body.append(part);
  }
  return { session: null as WorldSession | null, wantsReload: false, failure: null as unknown };
});

vi.mock("#platform/page/reload-page", () => ({
  reloadPage() {
    page.wantsReload = true;
  },
}));
vi.mock("#session/session-state", async (original) => {
  const { createSession } = await original<typeof import("#session/session-state")>();
  return {
    createSession(arrival: Parameters<typeof createSession>[0]) {
      page.session = createSession(arrival);
      return page.session;
    },
  };
});
vi.mock("#world/scene/engine", () => ({ createEngine, createScene }));
vi.mock("@babylonjs/core/Engines/engine", () => ({ Engine: BlindEngine }));

const graphics: object = new Proxy({}, { get: (_, key) => (key === Symbol.toPrimitive ? () => 0 : () => graphics) });

/** Updates the scene without drawing it. Also used for the figure in the bag. */
class BlindEngine extends NullEngine {
  constructor() {
    super();
    Object.assign(this, { _gl: graphics });
  }
}

function createEngine(): { engine: Engine; scene: Scene } {
  const engine = new BlindEngine();
  return { engine, scene: createScene(engine) };
}

function createScene(engine: Engine): Scene {
  const scene = new Scene(engine);
  scene.render = () => {
    if (scene.activeCamera) scene.updateTransformMatrix();
    scene.onBeforeRenderObservable.notifyObservers(scene);
    scene.onAfterRenderObservable.notifyObservers(scene);
  };
  return scene;
}

/**
 * In browsers a closed socket delivers no more messages. Patches the prototype, because the room client keeps the
 * class.
 */
const { close } = WebSocket.prototype;
WebSocket.prototype.close = function (code, reason) {
  this.onmessage = null;
  close.call(this, code, reason);
};

/** Browsers repeat a request when its connection ends before the answer. */
const { fetch } = globalThis;
globalThis.fetch = (...request) =>
  fetch(...request).catch((failure) => {
    if (request[1]?.signal?.aborted) throw failure;
    return fetch(...request);
  });

export interface WholeClient {
  session: RunningSession;
  /** Whether the page wants to reload: then call `playWholeClient` again. */
  wantsReload(): boolean;
}

/** Creates a character and signs it in. */
export async function newcomer(
  { world }: GameServer,
  name: string,
  cls: ClassId = "warrior",
): Promise<{ character: Character; token: string }> {
  const account = await world.accounts.add(name, `${encodeURIComponent(name)}@example.org`, NO_PASSWORD);
  const character = world.characters.create(account, name, cls, "");
  return { character, token: world.sessions.open({ account, device: null }) };
}

/**
 * Opens the page as a browser does. `url`: of the server or of a line to it, and the same for a whole test file.
 * `address`: path and query of the link that the player followed.
 */
export async function openPage(url: string, address = "/?"): Promise<void> {
  const { happyDOM } = window as unknown as { happyDOM: { setURL(url: string): void } };
  happyDOM.setURL(`${url}${address}&q=low`);
  const pen: object = new Proxy({}, { get: () => () => pen, set: () => true });
  vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue(pen as never);
  Object.assign(globalThis, {
    createImageBitmap: async () => ({ width: 1, height: 1, close() {} }),
    requestAnimationFrame: (draw: FrameRequestCallback) => setTimeout(() => draw(performance.now()), FRAME_MS),
  });
  if (page.session) await closePage(page.session);
  page.wantsReload = false;
  page.session = null;
  page.failure = null;
  const { uiRoot } = await import("#platform/page/page");
  uiRoot.replaceChildren();

  const { connectLoop } = await import("#boot/login/connect-loop");
  const entrance = await import("#boot/world-entrance"); // imports take no fake time
  connectLoop(async () => entrance).catch((failure) => {
    page.failure = failure;
  });
}

/** Ends the old page as a reload would: it no longer draws, and receives nothing of the game. */
async function closePage(session: WorldSession): Promise<void> {
  Object.assign(session, { ended: true, teleporting: false });
  const { gameEvents } = await import("#control/game-events");
  Object.assign(gameEvents, { listeners: {} });
}

/** Opens the page with a signed-in character and waits for the world. */
export async function playWholeClient(url: string, token: string): Promise<WholeClient> {
  const { returnScreenStore, sessionTokenStore } = await import("#platform/server/session-stores");
  returnScreenStore.take(); // the previous page may have ended at the character selection
  sessionTokenStore.set(token);
  await openPage(url);
  return inWorld();
}

/** Waits until the world is built. Fails if the server ends the session before. */
export async function inWorld(): Promise<WholeClient> {
  const isSentAway = () => page.session?.ended === true;
  await until(() => {
    if (isSeen("button", "Tekrar dene")) press("button", "Tekrar dene");
    return page.failure || isSentAway() || page.session?.parts;
  }, ENTERS_WITHIN_MS);
  if (isSentAway()) throw new Error("Sent away");
  if (page.failure) throw page.failure;
  return { session: page.session as unknown as RunningSession, wantsReload: () => page.wantsReload };
}
