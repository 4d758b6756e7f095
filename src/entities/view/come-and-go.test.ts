// @vitest-environment happy-dom
/** Hundreds of players, monsters, pets and drops with their real models: when they are gone, nothing of them is left. */
import { readFileSync } from "node:fs";
import { dirname, extname, join } from "node:path";
import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Observable } from "@babylonjs/core/Misc/observable";
import { Scene } from "@babylonjs/core/scene";
import { expect, test, vi } from "vitest";
import { HORSE_COATS } from "../../shared/character/mounts";
import type { MapInfo } from "../../shared/protocol/catalogue/map-info";
import type { DropState, MonsterState, PlayerState } from "../../shared/protocol/room-state";
import type { ClassId } from "../../shared/protocol/words";
import "../../world/scene/engine-features";
import { forgetGoneMeshes } from "../../world/scene/forget-gone";
import { installMeshCulling } from "../../world/scene/mesh-culling";
import { COS_GLOW_LOOKS, COS_RING_LOOKS } from "../gear/looks/cosmetic-palettes";
import { WEAPON_LOOKS } from "../gear/looks/weapon-looks";
import { ModelCache } from "../models/model-cache";
import { PRELOAD_MODELS } from "../models/model-catalogue";
import { EntityView } from "./entity-view";

vi.mock("@babylonjs/core/Loading/sceneLoader", async (original) => {
  const real = await original<typeof import("@babylonjs/core/Loading/sceneLoader")>();
  return {
    ...real,
    LoadAssetContainerAsync: (path: string, scene: Scene) =>
      real.LoadAssetContainerAsync(modelFile(`assets${path}`), scene, { pluginExtension: extname(path) }),
  };
});

/** With the files that belong to it in its own text. */
function modelFile(path: string): Uint8Array | string {
  const bytes = readFileSync(path);
  if (path.endsWith(".glb")) return new Uint8Array(bytes);
  const model = JSON.parse(bytes.toString()) as { buffers: { uri: string }[]; images?: { uri: string }[] };
  for (const part of [...model.buffers, ...(model.images ?? [])]) {
    const content = readFileSync(join(dirname(path), decodeURIComponent(part.uri)));
    part.uri = `data:application/octet-stream;base64,${content.toString("base64")}`;
  }
  return `data:${JSON.stringify(model)}`;
}

const CLASSES: readonly ClassId[] = ["warrior", "assassin", "mage"];
const GEAR = [...WEAPON_LOOKS.keys()];
const MONSTERS = ["wolf", "forest_bandit", "red_brute", "bear", "old_claw", "stone_ova"];
const WAVE = 60;

const MAP = {
  items: Object.fromEntries(GEAR.map((id) => [id, { name: id, model: id, slot: "weapon" }])),
  monsters: Object.fromEntries(
    MONSTERS.map((id) => {
      const kind = id === "old_claw" ? "boss" : id.startsWith("stone") ? "stone" : "normal";
      return [id, { name: id, level: 3, kind, model: id, hitRadius: 1 }];
    }),
  ),
  classes: {},
  rules: {},
  pets: { species: { kedi: { name: "Kedi", height: 0.4 }, tilki: { name: "Tilki", height: 0.5 } } },
  teleporter: { x: 0, z: 0 },
} as unknown as MapInfo;

function pick<T>(list: readonly T[], n: number): T {
  return list[n % list.length]!;
}

function player(n: number): PlayerState {
  const cls = pick(CLASSES, n);
  const ring = pick([...COS_RING_LOOKS.keys()], n);
  const glow = pick([...COS_GLOW_LOOKS.keys()], n);
  return {
    name: `Yolcu ${n}`,
    cls,
    level: n + 1,
    hp: 5,
    maxHp: 10,
    weaponId: pick(GEAR, n * 7),
    weaponPlus: n % 10,
    armorPlus: (n * 3) % 10,
    cosFx: n % 3 === 0 ? `${ring}|${glow}|${glow}||` : "",
    mounted: n % 4 === 0,
    mountCoat: pick(HORSE_COATS, n),
    petName: "",
    petSpecies: pick(["", "kedi", "tilki"], n),
    flag: "tr",
    guild: "Kurt",
    guildBadge: n % 4,
  } as PlayerState;
}

test("hundreds come and go, and the scene is as it was", async () => {
  const pen: object = new Proxy({}, { get: () => () => pen, set: () => true });
  vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue(pen as never);
  const engine = new NullEngine();
  const scene = new Scene(engine);
  forgetGoneMeshes(scene);
  const camera = new ArcRotateCamera("camera", 0, 1, 20, Vector3.Zero(), scene);
  const sun = new DirectionalLight("sun", Vector3.Down(), scene);
  const shadows = new ShadowGenerator(64, sun);
  installMeshCulling(
    scene,
    () => 200,
    () => false,
    () => null,
  );
  const models = new ModelCache(scene);
  await models.loadAll([...PRELOAD_MODELS, "horse"], [], () => {});
  const view = new EntityView(scene, models, shadows, MAP, document.body, "me");

  const room = {
    players: new Map<string, PlayerState>(),
    monsters: new Map<string, MonsterState>(),
    drops: new Map<string, DropState>(),
  };
  let now = performance.now();
  const pass = async (seconds: number) => {
    for (const end = now + seconds * 1000; now < end; now += 100) {
      view.sync(room, now);
      view.update(now, 0.1, camera, null);
      engine.beginFrame();
      scene.render();
      engine.endFrame();
      view.placeLabels();
      await new Promise((done) => setTimeout(done)); // models arrive
    }
  };
  const wave = async (first: number) => {
    for (let n = first; n < first + WAVE; n++) {
      const place = { x: (n % 10) - 5, z: (Math.floor(n / 10) % 6) - 3, facing: n };
      room.players.set(`p${n}`, { ...player(n % WAVE), ...place });
      const type = pick(MONSTERS, n);
      room.monsters.set(`m${n}`, { ...place, type, hp: 3, maxHp: 5, dead: false, elite: n % 5 === 0 } as MonsterState);
      room.drops.set(`d${n}`, {
        ...place,
        itemId: pick(GEAR, n % WAVE),
        plus: 0,
        rarity: "rare",
        gold: n % 3 === 0 ? 50 : 0,
        isChest: n % 7 === 0,
        ownerId: "",
        lockUntil: 0,
        sharedWith: "",
      });
    }
    await pass(1);
    for (const monster of [...room.monsters.values()].slice(0, WAVE / 2)) monster.dead = true;
    await pass(1);
    for (const all of Object.values(room)) all.clear();
    await pass(7);
  };

  for (let n = 0; n < 2; n++) await wave(n * WAVE); // what all share is loaded by now
  const before = census(scene);
  for (let n = 2; n < 4; n++) await wave(n * WAVE);
  expect(census(scene)).toEqual(before);
}, 120_000);

/** How much of everything there is. */
function census(scene: Scene): Record<string, number> {
  const engine = scene.getEngine();
  const observers = [scene, engine]
    .flatMap((owner) => Object.values(owner))
    .filter((part) => part instanceof Observable);
  return {
    meshes: scene.meshes.length,
    nodes: scene.transformNodes.length,
    geometries: scene.geometries.length,
    materials: scene.materials.length,
    textures: scene.textures.length,
    skeletons: scene.skeletons.length,
    animationGroups: scene.animationGroups.length,
    particleSystems: scene.particleSystems.length,
    lights: scene.lights.length,
    renderers: scene.objectRenderers.length,
    observers: observers.reduce((sum, observable) => sum + observable.observers.length, 0),
    elements: document.querySelectorAll("*").length,
  };
}
