// @vitest-environment happy-dom
/** Random events happen to players in rare gear. After each, exactly the gear that should have particles has them. */
import type { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import { expect, test, vi } from "vitest";
import type { Avatar } from "#entities/avatar/avatar";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { PlayerState } from "#shared/protocol/room-state";
import { mulberry32 } from "#shared/random/rng";
import { openTestRoom, type TestRoom } from "#testing/test-room";
import { cullParticles } from "#world/culling/particle-culling";

const SPECIAL = "sword_special_l20";
const WEAPONS = ["", "sword_l1", "sword_l90_m", "dagger_l90_m", SPECIAL];
const CLOTHES = ["", "armor_l1", "armor_l90_m", "cloak_l90_m", "armor_l20"];
const IDS = ["me", "a", "b", "c", "d", "e"];
const FAR_AWAY = 500;

const MAP = {
  items: Object.fromEntries(
    [...WEAPONS, ...CLOTHES].map((id) => [
      id,
      { name: id, model: id, slot: "", specialBonuses: id === SPECIAL ? ["hp"] : undefined },
    ]),
  ),
  monsters: {},
  classes: {},
  rules: {},
} as unknown as MapInfo;

const random = mulberry32(11);
function pick<T>(list: readonly T[]): T {
  return list[Math.floor(random() * list.length)]!;
}

function newcomer(name: string): PlayerState {
  const gear = { weaponId: pick(WEAPONS), armorId: pick(CLOTHES), weaponPlus: 9, armorPlus: 9, cosFx: "|kor|buz||" };
  const cls = pick(["warrior", "assassin"]);
  return { name, cls, level: 9, hp: 5, maxHp: 9, x: 4 * random(), z: 4 * random(), facing: 0, ...gear } as PlayerState;
}

const CHANGES: ((player: PlayerState) => void)[] = [
  (player) => Object.assign(player, { weaponId: pick(WEAPONS), weaponPlus: pick([0, 9]) }),
  (player) => Object.assign(player, { armorId: pick(CLOTHES), armorPlus: pick([0, 9]) }),
  (player) => Object.assign(player, { cosFx: pick(["", "|kor|buz||", "||altin||"]) }),
  (player) => Object.assign(player, { dead: !player.dead }),
  (player) => Object.assign(player, { mounted: !player.mounted, mountCoat: "brown" }),
  (player) => Object.assign(player, { x: player.x < FAR_AWAY ? player.x + FAR_AWAY : player.x - FAR_AWAY }),
];

function wanted({ weaponId, weaponPlus, armorId, armorPlus, cosFx, dead }: PlayerState): string[] {
  if (dead) return [];
  const [, weaponGlow, armorGlow] = cosFx.split("|");
  return [
    weaponId && weaponPlus === 9 && "weapon weaponSparks",
    weaponId === SPECIAL && "weapon specialTrail",
    weaponId.endsWith("_m") && "weapon mythicWeapon",
    weaponId && weaponGlow && "weapon boughtWeapon",
    armorPlus === 9 && "body armorSparks",
    armorId.endsWith("_m") && "body mythicArmor",
    armorGlow && "body boughtArmor",
  ].filter((shine) => typeof shine === "string" && shine !== "") as string[];
}

/** The effects of this avatar that have particles in the air. */
function seen({ scene }: TestRoom, avatar: Avatar): string[] {
  const shines = new Set<string>();
  for (const system of scene.particleSystems) {
    const on = system.emitter as AbstractMesh;
    if (system.getActiveCount() === 0) continue;
    if (avatar.weapons.includes(on)) shines.add(`weapon ${system.name}`);
    if (avatar.bodyMeshes.includes(on)) shines.add(`body ${system.name}`);
  }
  return [...shines].sort();
}

test("a hundred changes, and what shines is what should", async () => {
  const room = await openTestRoom(MAP);
  const { scene, players, view, pass } = room;
  cullParticles(scene, () => 100);
  scene.getAnimationRatio = () => 8; // makes particles live for only a few frames
  // Without a GPU, textures never become ready by themselves.
  for (const texture of scene.textures) texture.getInternalTexture()!.isReady = true;
  for (const id of IDS) players.set(id, newcomer(id));
  await pass(3);
  for (let step = 0; step < 100; step++) {
    const id = pick(IDS);
    const player = players.get(id);
    if (!player) players.set(id, newcomer(id));
    else if (random() < 0.1) players.delete(id);
    else pick(CHANGES)(player);
    await pass(3);
    expect(scene.textures.filter(({ name }) => name === "specialDot")).toHaveLength(1);
    for (const [other, state] of players) {
      const avatar = view.players.get(other)!.avatar as Avatar;
      if (!avatar.root.isEnabled()) continue;
      expect({ step, other, shines: seen(room, avatar) }).toEqual({ step, other, shines: wanted(state).sort() });
    }
  }
});

test("sparks fly all along the blade, wherever its bearer stands", async () => {
  vi.spyOn(Math, "random").mockImplementation(mulberry32(5));
  const { scene, players, view, pass } = await openTestRoom(MAP);
  for (const texture of scene.textures) texture.getInternalTexture()!.isReady = true;
  const gear = { weaponId: "sword_l90_m", weaponPlus: 9, armorId: "", cosFx: "|kor|||" };
  const place = { x: 40, z: -30 };
  players.set("me", { ...newcomer("me"), ...gear, ...place, cls: "warrior" } as PlayerState);
  (scene.activeCamera as ArcRotateCamera).target.set(place.x, 0, place.z);
  await pass(5);
  const [weapon] = (view.players.get("me")!.avatar as Avatar).weapons;
  const toWeapon = weapon!.getWorldMatrix().clone().invert();
  const systems = scene.particleSystems.filter(({ emitter }) => emitter === weapon);
  expect(systems.map(({ name }) => name).sort()).toEqual(["boughtWeapon", "mythicWeapon", "weaponSparks"]);
  const sparks = (systems as ParticleSystem[]).flatMap(({ particles }) => particles);
  const onWeapon = sparks.map(({ position }) => Vector3.TransformCoordinates(position, toWeapon));
  // The blade is a line along the y axis, from 0 (the hand) to 1.
  for (const { x, y, z } of onWeapon) expect(Math.hypot(x, Math.max(0, -y, y - 1), z)).toBeLessThan(0.6);
  for (const third of [0, 1, 2]) {
    const there = onWeapon.filter(({ y }) => Math.floor(y * 3) === third);
    expect(there.length / sparks.length, `share of the sparks on third ${third} of the blade`).toBeGreaterThan(0.05);
  }
});
