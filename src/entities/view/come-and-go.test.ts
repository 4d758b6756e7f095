// @vitest-environment happy-dom
/** Leak test: hundreds of players, monsters, pets and drops come and go. Afterwards nothing of them may be left. */
import { Observable } from "@babylonjs/core/Misc/observable";
import type { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { COS_GLOW_LOOKS, COS_RING_LOOKS } from "#entities/gear/looks/cosmetic-palettes";
import { WEAPON_LOOKS } from "#entities/gear/looks/weapon-looks";
import { HORSE_COATS } from "#shared/character/mounts";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { MonsterState, PlayerState } from "#shared/protocol/room-state";
import type { ClassId } from "#shared/protocol/words";
import { openTestRoom } from "#testing/test-room";
import { installMeshCulling } from "#world/culling/mesh-culling";
import { releaseDisposedMeshes } from "#world/scene/release-disposed-meshes";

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
  const room = await openTestRoom(MAP);
  const { scene, pass } = room;
  releaseDisposedMeshes(scene);
  installMeshCulling(
    scene,
    () => 200,
    () => false,
  );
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
    for (const all of [room.players, room.monsters, room.drops]) all.clear();
    await pass(7);
  };

  for (let n = 0; n < 2; n++) await wave(n * WAVE); // loads everything that all of them share
  const before = census(scene);
  for (let n = 2; n < 4; n++) await wave(n * WAVE);
  expect(census(scene)).toEqual(before);
});

/** Counts all objects in the scene, by kind. */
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
