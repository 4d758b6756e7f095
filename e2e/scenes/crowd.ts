/**
 * A hundred players and a hundred monsters around the camera, fed as the room feeds them. `window.stage.measure` tells
 * how long the entity view takes for a frame, without the engine's own work.
 */
import "#world/scene/engine-features";
import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { Engine } from "@babylonjs/core/Engines/engine";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { HemisphericLight } from "@babylonjs/core/Lights/hemisphericLight";
import { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3, Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateGround } from "@babylonjs/core/Meshes/Builders/groundBuilder";
import { Scene } from "@babylonjs/core/scene";
import { ModelCache } from "#entities/models/model-cache";
import { PRELOAD_MODELS } from "#entities/models/model-catalogue";
import { EntityView } from "#entities/view/entity-view";
import type { DropState, MonsterState, PlayerState } from "#shared/protocol/room-state";
import type { ClassId } from "#shared/protocol/words";
import { mapInfo } from "../../dev/server/content/map-info";
import { lineUps } from "./line-ups";
import { monsterEntry, playerEntry } from "./room-entries";

const FRAME_MS = 16;
/** The room sends its changes this often. */
const PATCH_FRAMES = 4;
const STEPS = [1, 10, 20, 30, 50, 90];
const CLASSES: readonly ClassId[] = ["warrior", "assassin", "mage"];

const engine = new Engine(document.querySelector<HTMLCanvasElement>("#game")!, true, { preserveDrawingBuffer: true });
const scene = new Scene(engine);
scene.clearColor = new Color4(0.62, 0.7, 0.78, 1);
scene.useConstantAnimationDeltaTime = true;
const camera = new ArcRotateCamera("camera", -Math.PI / 2, 1.05, 26, new Vector3(0, 1, 0), scene);
const sky = new HemisphericLight("sky", new Vector3(0, 1, 0), scene);
sky.intensity = 0.8;
const sun = new DirectionalLight("sun", new Vector3(-0.5, -1, 0.7), scene);
sun.intensity = 1.8;
sun.position.set(20, 40, -28);
const shadows = new ShadowGenerator(1024, sun);
const floor = CreateGround("floor", { width: 240, height: 240 }, scene);
const earth = new StandardMaterial("earth", scene);
earth.diffuseColor = new Color3(0.22, 0.2, 0.15);
earth.specularColor = new Color3(0, 0, 0);
floor.material = earth;
floor.receiveShadows = true;

const map = mapInfo("ova");
const models = new ModelCache(scene);
const view = new EntityView(scene, models, shadows, map, document.querySelector<HTMLElement>("#labels")!);
view.selfId = "p0";

const players = new Map<string, PlayerState>();
const monsters = new Map<string, MonsterState>();
const drops = new Map<string, DropState>();
const state = { players, monsters, drops };
let now = 1000;
let frame = 0;
let seed = 7;

function random(): number {
  seed = (seed * 16807) % 2147483647;
  return seed / 2147483647;
}

function addPlayer(id: string, changes: Partial<PlayerState> = {}): PlayerState {
  const cls = changes.cls ?? CLASSES[players.size % 3]!;
  const step = changes.level ?? STEPS[Math.floor(random() * STEPS.length)]!;
  const place = { x: (random() - 0.5) * 36, z: (random() - 0.5) * 36, facing: random() * 6 };
  const player = playerEntry(map, cls, step, { name: `Oyuncu ${id}`, ...place, ...changes });
  players.set(id, player);
  return player;
}

function addMonster(id: string, type: string, changes: Partial<MonsterState> = {}): MonsterState {
  const place = { x: (random() - 0.5) * 60, z: (random() - 0.5) * 60, facing: random() * 6 };
  const monster = monsterEntry(type, { ...place, ...changes });
  monsters.set(id, monster);
  return monster;
}

/** Half of them walk, each in a circle of its own. */
function wander(): void {
  let n = 0;
  for (const entity of [...players.values(), ...monsters.values()]) {
    if (n++ % 2 || entity.dead) continue;
    entity.facing += 0.1;
    entity.x += Math.cos(entity.facing) * 0.3;
    entity.z += Math.sin(entity.facing) * 0.3;
  }
}

/** Returns how many ms the view took in each frame. */
function run(ms: number): number[] {
  const times: number[] = [];
  for (const end = now + ms; now < end; ) {
    now += FRAME_MS;
    const patch = frame++ % PATCH_FRAMES === 0;
    if (patch && !stage.still) wander();
    const start = performance.now();
    if (patch) view.sync(state, now);
    view.update(now, FRAME_MS / 1000, camera, null);
    view.placeLabels();
    times.push(performance.now() - start);
    scene.animate();
  }
  return times;
}

const stage = {
  /** Nobody walks. */
  still: false,
  scene,
  camera,
  models,
  view,
  state,
  addPlayer,
  addMonster,
  run,
  now: () => now,
  loadPeople: () => models.loadAll([...PRELOAD_MODELS, "horse"], [], () => {}),
  lineUps: lineUps(map, state, view),
  draw: async () => {
    // Waits for shaders and textures, but not forever: with a missing file, the scene never gets ready.
    for (let tries = 0; tries < 40 && !scene.isReady(); tries++) await new Promise((done) => setTimeout(done, 100));
    // Sparks need a moment to rise.
    scene.getAnimationRatio = () => 6;
    for (let frames = scene.particleSystems.length > 0 ? 15 : 1; frames > 0; frames--) scene.render();
    view.placeLabels();
  },
  measure: (ms: number) => {
    const times = run(ms).sort((a, b) => a - b);
    return { median: times[times.length >> 1], p95: times[Math.floor(times.length * 0.95)], worst: times.at(-1) };
  },
};

Object.assign(window, { stage });
