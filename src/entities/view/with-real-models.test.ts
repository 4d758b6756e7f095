// @vitest-environment happy-dom
import "#testing/models-from-disk"; // has to be imported before all modules that load models
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { gameEvents } from "#control/game-events";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { MonsterState, PlayerState } from "#shared/protocol/room-state";
import { openTestRoom, type TestRoom } from "#testing/test-room";
import { setGroundHeightSource } from "#world/ground/ground-height";

const item = (model: string, slot: string) => ({ name: model, model, slot });
const MAP = {
  items: {
    dagger: item("dagger_l1", "weapon"),
    cloak: item("cloak_l20", "armor"),
    sword: item("sword_l10", "weapon"),
    shield: item("shield_l10", "shield"),
  },
  monsters: {
    wolf: { name: "Kurt", level: 1, kind: "normal", model: "wolf", hitRadius: 1 },
    bandit: { name: "Haydut", level: 1, kind: "normal", model: "forest_bandit", hitRadius: 1 },
    claw: { name: "Pençe", level: 1, kind: "boss", model: "old_claw", hitRadius: 1 },
    stone: { name: "Taş", level: 1, kind: "stone", model: "stone_ova", hitRadius: 1 },
  },
  teleporter: { x: 0, z: 0 },
  classes: {},
  pets: { species: { kedi: { name: "Kedi" } } },
  rules: {},
} as unknown as MapInfo;

const player = (changes: Partial<PlayerState>): PlayerState =>
  ({ name: "Ali", cls: "warrior", level: 5, x: 0, z: 0, facing: 0, hp: 10, maxHp: 10, cosFx: "", ...changes }) as never;

let room: TestRoom;

beforeAll(async () => {
  room = await openTestRoom(MAP);
});

beforeEach(async () => {
  for (const all of [room.players, room.monsters]) all.clear();
  await room.pass(0.5);
});

const meshesOf = (id: string): AbstractMesh[] =>
  (room.view.players.get(id) ?? room.view.monsters.get(id))!.avatar.root.getChildMeshes(false);

test("every wolf runs, the first one too", async () => {
  const wolf = (z: number): MonsterState =>
    ({ type: "wolf", x: 0, z, facing: 0, hp: 5, maxHp: 5, dead: false }) as never;
  room.monsters.set("first", wolf(0));
  room.monsters.set("second", wolf(3));
  await room.pass(1); // the models load
  const bent = (id: string): number[] => {
    const skinned = meshesOf(id).find(({ skeleton }) => skeleton)!;
    const matrices = [...skinned.skeleton!.getTransformMatrices(skinned)];
    return matrices.filter((_, i) => i % 16 < 12); // only rotation and scale, without the position
  };
  const run = async (): Promise<void> => {
    for (let step = 0; step < 20; step++) {
      for (const monster of room.monsters.values()) monster.x += 0.1;
      await room.pass(0.016, 16);
    }
  };
  await run();
  const before = [bent("first"), bent("second")];
  await run();
  expect(bent("first")).not.toEqual(before[0]);
  expect(bent("second")).not.toEqual(before[1]);
});

test("whoever had no body at first gets one, with what he holds, as soon as his clothes have come", async () => {
  const late = await openTestRoom(MAP, []);
  late.players.set("late", player({ cls: "assassin", armorId: "cloak", weaponId: "plain", weaponLookId: "dagger" }));
  await late.pass(1);
  const meshes = late.view.players.get("late")!.avatar.root.getChildMeshes(false);
  expect(meshes.filter(({ skeleton }) => skeleton)).not.toHaveLength(0);
  expect(meshes.filter(({ name }) => name.includes("knife"))).toHaveLength(2);
  expect(meshes.filter(({ name }) => name.startsWith("standIn"))).toHaveLength(0);
});

test("whoever is struck stays red in new gear, all but the shield", async () => {
  const struck = player({ weaponId: "dagger", shieldId: "shield" });
  room.players.set("struck", struck);
  await room.pass(1);
  room.view.flash("struck", true);
  struck.weaponId = "sword";
  await room.pass(1);
  const dark = meshesOf("struck").filter((mesh) => mesh.getTotalVertices() > 0 && !mesh.renderOverlay);
  expect(dark.map(({ name }) => name)).toEqual(["painted"]);
});

test("monsters, stones and townsfolk get what could not be loaded once the line is back", async () => {
  const wait = globalThis.setTimeout;
  const soon = (act: () => void, ms = 0) => wait(act, ms > 1000 ? 10 : ms);
  const clock = vi.spyOn(globalThis, "setTimeout").mockImplementation(soon as typeof setTimeout);
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  vi.stubEnv("ASSETS_DIR", "gone");
  const { view, players, monsters, drops, pass, scene } = await openTestRoom(MAP, []);
  for (const [id, isChest] of Object.entries({ sword: false, chest: true }))
    drops.set(id, {
      x: 3,
      z: 0,
      itemId: id,
      isChest,
      gold: 0,
      plus: 0,
      rarity: "",
      ownerId: "",
      lockUntil: 0,
      sharedWith: "",
    });
  const monster = (type: string) => ({ type, x: 0, z: 0, facing: 0, hp: 5, maxHp: 5, dead: false }) as MonsterState;
  monsters.set("bandit", monster("bandit"));
  monsters.set("stone", monster("stone"));
  players.set("friend", player({ petSpecies: "kedi", armorId: "cloak" }));
  view.addNpc(2, 2, 0, { model: "npcSmith" });
  view.setNpcMarker("npc", "ready");
  const standIns = () => scene.meshes.filter(({ name }) => /^(standIn|crystal)/.test(name)).length;
  await pass(10);
  expect(standIns()).toBe(8);
  const told = warn.mock.calls.map((words) => words.slice(0, 2).join(" "));
  expect(new Set(told).size, "one warning a file").toBe(told.length);
  vi.unstubAllEnvs();
  while (standIns() > 0) {
    await pass(0.1);
    expect(view.monsters.has("bandit"), "a player who fights him would lose his target").toBe(true);
  }
  for (const kind of ["gear_", "char_pet_", "lootWeapon", "gear_fantasy-props/chest"])
    while (!scene.transformNodes.some(({ name }) => name.startsWith(kind))) await pass(0.1);
  expect(view.npcMarker("npc")).toBe("ready");
  clock.mockRestore();
  warn.mockRestore();
});

test("the fallen lie along the slope", async () => {
  setGroundHeightSource((x) => 0.3 * x, null);
  const fallen = player({ x: 2, dead: true });
  room.players.set("fallen", fallen);
  await room.pass(2, 16);
  const [head] = room.view.players
    .get("fallen")!
    .avatar.root.getChildTransformNodes(false, ({ name }) => name === "Head");
  const { x, y } = head!.getAbsolutePosition();
  expect(x).toBeGreaterThan(2.5);
  expect(y - 0.3 * x).toBeGreaterThan(0.1);
  expect(y - 0.3 * x).toBeLessThan(0.3);
  setGroundHeightSource(() => 0, null);
});

test("a boss that was there before the player is announced when the player comes, and again with its own body", async () => {
  const told: string[] = [];
  const off = gameEvents.on("bossSpawn", ({ id }) => told.push(id));
  const { view, monsters, pass } = await openTestRoom(MAP, []);
  monsters.set("claw", { type: "claw", x: 0, z: 0, facing: 0, hp: 5, maxHp: 5, dead: false } as never);
  const firstFrame = pass(0.1);
  expect(told).toEqual([]);
  view.announceBosses();
  expect(told).toEqual(["claw"]);
  await firstFrame;
  while (!view.monsterView("claw")?.loaded) await pass(0.1);
  expect(told).toEqual(["claw", "claw"]);
  off();
});

test("monsters line up in rows and show what they are told to", async () => {
  const looks = Array.from({ length: 7 }, () => ({ look: "wolf" }));
  const shown = await room.view.preview(looks, "dead", { x: 0, z: 0 }, { x: 9, z: 0 });
  expect(shown).toHaveLength(7);
  expect(shown[0]).toEqual({ model: "cHound", clip: "Death" });
  const places = () =>
    room.scene.rootNodes.filter(({ name }) => name === "avatar").map((node) => node as TransformNode);
  expect(places().map(({ position }) => [position.x, position.z])).toEqual([
    ...[-10, -6, -2, 2, 6, 10].map((z) => [expect.closeTo(0), expect.closeTo(z)]),
    [expect.closeTo(-5), expect.closeTo(0)],
  ]);
  room.view.clearPreview();
  expect(places()).toEqual([]);
});

test("a horse that is dyed under its rider wears the new coat at once", async () => {
  const rider = player({ mounted: true, mountCoat: "black" });
  room.players.set("rider", rider);
  await room.pass(1);
  const coats = () => new Set(meshesOf("rider").flatMap(({ material }) => material?.name.match(/^horseLook_.*/) ?? []));
  const [black] = coats();
  rider.mountCoat = "red";
  await room.pass(0.1);
  expect([...coats()]).toEqual([expect.not.stringMatching(black!)]);
});

test("a thrown dagger does not stay in the air when its rider goes out of sight", async () => {
  const rider = player({ cls: "assassin", weaponId: "dagger", mounted: true, mountCoat: "brown" });
  room.players.set("rider", rider);
  room.players.set("target", player({ x: 8 }));
  await room.pass(1);
  room.view.onCast({ sourceId: "rider", ride: { targetId: "target", flyMs: 60_000 } }, performance.now());
  const flying = () => room.scene.rootNodes.filter(({ name }) => name.startsWith("gear_"));
  while (flying().length === 0) await room.pass(0.1);
  rider.x = 300;
  await room.pass(0.5);
  expect(flying()).toEqual([]);
});

test("both daggers of an assassin glow, in new clothes too, and neither does afterwards", async () => {
  const assassin = player({ cls: "assassin", weaponId: "dagger", cosFx: "|kor|||" });
  room.players.set("assassin", assassin);
  await room.pass(1);
  assassin.armorId = "cloak";
  await room.pass(1);
  const blades = () => room.view.weaponInfo("assassin")!.meshes.map(({ material }) => material);
  const [first, second] = blades();
  expect(first).toMatch(/_tint$/);
  expect(second).toBe(first);
  assassin.cosFx = "";
  await room.pass(0.1);
  expect(blades()).toEqual([first!.replace("_tint", ""), first!.replace("_tint", "")]);
});

test("the own player sees the particles of the glow that he has bought, however many others have one", async () => {
  for (let k = 0; k < 9; k++) room.players.set(`other${k}`, player({ cosFx: "||kor||" }));
  room.players.set("me", player({ cosFx: "||kor||" }));
  room.view.setLootQuality("low");
  await room.pass(1);
  const own = room.view.players.get("me")!.avatar.root;
  const particles = room.scene.particleSystems.filter(({ name }) => name === "boughtArmor");
  expect(particles.filter(({ emitter }) => (emitter as AbstractMesh).isDescendantOf(own))).toHaveLength(1);
  expect(particles).toHaveLength(5);
  room.view.setLootQuality("high");
});
