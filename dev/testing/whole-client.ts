/**
 * For tests: the whole client in the test's own process, all but the picture itself. It enters the world of a server
 * that runs there as well, so a test sees the page and the world at the same moment, and time is in its hand. For
 * happy-dom; import it before anything else of the client.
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

/** Pictures a second: each costs the test as much as a step of the server. */
const FRAME_MS = 50;
const NO_PASSWORD = { salt: Buffer.alloc(0), hash: Buffer.alloc(0) };
/** Until the world is built, by the test's clock. */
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

/** Everything is there and moves, but nobody looks: at the world, or at the figure in the bag. */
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

/** A page hears nothing more on a socket that it has closed. The room client took its class when it was loaded. */
const { close } = WebSocket.prototype;
WebSocket.prototype.close = function (code, reason) {
  this.onmessage = null;
  close.call(this, code, reason);
};

/** Browsers send a request again when the connection ends under it. */
const { fetch } = globalThis;
globalThis.fetch = (...request) =>
  fetch(...request).catch((failure) => {
    if (request[1]?.signal?.aborted) throw failure;
    return fetch(...request);
  });

export interface WholeClient {
  session: RunningSession;
  /** The page wants to load anew: call `playWholeClient` again. */
  wantsReload(): boolean;
}

/** A new character, and the token with which it is signed in. */
export async function newcomer(
  { world }: GameServer,
  name: string,
  cls: ClassId = "warrior",
): Promise<{ character: Character; token: string }> {
  const account = await world.accounts.add(name, `${encodeURIComponent(name)}@example.org`, NO_PASSWORD);
  const character = world.characters.create(account, name, cls, "");
  return { character, token: world.sessions.open({ account, device: null }) };
}

/** The page as everybody opens it. `url`: the server's, or that of a line to it; the same for a whole test file. `address`: what the player has followed. */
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
  const entrance = await import("#boot/world-entrance"); // while the test's clock stands still
  connectLoop(async () => entrance).catch((failure) => {
    page.failure = failure;
  });
}

/** As when the browser loads the page anew: the old one no longer draws, and hears nothing of the game. */
async function closePage(session: WorldSession): Promise<void> {
  Object.assign(session, { ended: true, teleporting: false });
  const { gameEvents } = await import("#control/game-events");
  Object.assign(gameEvents, { listeners: {} });
}

/** Opens the page of somebody who is signed in. */
export async function playWholeClient(url: string, token: string): Promise<WholeClient> {
  const { returnScreenStore, sessionTokenStore } = await import("#platform/server/session-stores");
  returnScreenStore.take(); // the page before may have been left at the choice of a character
  sessionTokenStore.set(token);
  await openPage(url);
  return inWorld();
}

/** Once the page has led into the world. Fails for who is sent away before it is built. */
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
