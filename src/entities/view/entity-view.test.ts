// @vitest-environment happy-dom
import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Scene } from "@babylonjs/core/scene";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { gameEvents } from "#control/game-events";
import { ModelCache } from "#entities/models/model-cache";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { MonsterDef } from "#shared/protocol/catalogue/monsters";
import type { DropState, MonsterState, PlayerState } from "#shared/protocol/room-state";
import { EntityView } from "./entity-view";

vi.mock("@babylonjs/core/Loading/sceneLoader", async (original) => ({
  ...(await original<object>()),
  LoadAssetContainerAsync: () => Promise.reject(new Error("no models here")),
}));

const def = (kind: MonsterDef["kind"], model: string): MonsterDef => ({
  name: model,
  level: 3,
  kind,
  model,
  hitRadius: 0.8,
});

const MAP = {
  items: { sword: { name: "Kılıç", model: "sword_l1", slot: "weapon", rareTier: "nadir" } },
  monsters: { wolf: def("normal", "wolf"), boss: def("boss", "old_claw"), stone: def("stone", "stone_ova") },
  classes: {},
  rules: {},
  cosmeticTitles: { usta: { title: "Usta", color: "#112233" } },
  titles: [{ minLevel: 1, title: "Yolcu", color: "#ffffff" }],
  teleporter: { x: 0, z: 0 },
} as unknown as MapInfo;

const players = new Map<string, PlayerState>();
const monsters = new Map<string, MonsterState>();
const drops = new Map<string, DropState>();
const events: string[] = [];
let off: (() => void)[] = [];
let scene: Scene;
let camera: ArcRotateCamera;
let view: EntityView;
let now = 0;

const player = (changes: Partial<PlayerState> = {}): PlayerState =>
  ({
    name: "Ali",
    cls: "warrior",
    level: 5,
    x: 0,
    z: 0,
    facing: 0,
    hp: 10,
    maxHp: 10,
    dead: false,
    mounted: false,
    vip: 0,
    guildBadge: 0,
    weaponPlus: 0,
    armorPlus: 0,
    inArena: false,
    weaponId: "",
    armorId: "",
    shieldId: "",
    costumeId: "",
    weaponLookId: "",
    cosFx: "",
    nameFrame: "",
    eventTitle: "",
    flag: "",
    guild: "",
    petSpecies: "",
    petName: "",
    mountCoat: "",
    ...changes,
  }) as PlayerState;
const monster = (type: string, changes: Partial<MonsterState> = {}): MonsterState => ({
  type,
  x: 0,
  z: 0,
  facing: 0,
  hp: 10,
  maxHp: 10,
  dead: false,
  elite: false,
  enraged: false,
  shielded: false,
  ...changes,
});

const lies: DropState = {
  x: 0,
  z: 0,
  itemId: "sword",
  plus: 0,
  rarity: "rare",
  gold: 0,
  isChest: false,
  ownerId: "",
  lockUntil: 0,
  sharedWith: "",
};

function pass(ms: number): void {
  for (const end = now + ms; now < end; ) {
    now += 100;
    view.sync({ players, monsters, drops }, now);
    view.update(now, 0.1, camera, null);
  }
}

beforeEach(() => {
  const pen = new Proxy({}, { get: () => () => pen, set: () => true });
  vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue(pen as never);
  vi.spyOn(console, "warn").mockImplementation(() => {});
  scene = new Scene(new NullEngine());
  camera = new ArcRotateCamera("camera", 0, 1, 10, Vector3.Zero(), scene);
  const shadows = new ShadowGenerator(64, new DirectionalLight("sun", Vector3.Down(), scene));
  document.body.replaceChildren();
  view = new EntityView(scene, new ModelCache(scene), shadows, MAP, document.body);
  view.selfId = "me";
  for (const map of [players, monsters, drops]) map.clear();
  now = 1000;
  events.length = 0;
  off = [
    gameEvents.on("bossSpawn", ({ id }) => events.push(`${view.monsters.has(id) ? "" : "unknown "}boss ${id}`)),
    gameEvents.on("stoneBreak", ({ id }) => events.push(`break ${id}`)),
    gameEvents.on("lootDrop", ({ id, fresh, tier }) => events.push(`drop ${id} ${fresh} ${tier}`)),
    gameEvents.on("lootGone", ({ id }) => events.push(`gone ${id}`)),
  ];
});

afterEach(() => {
  for (const remove of off) remove();
  view.dispose();
  expect(document.body.childElementCount).toBe(0);
});

const shown = (id: string): boolean => view.monsters.get(id)!.avatar.root.isEnabled();

test("a monster that dies is seen falling and dissolving, then it is gone; alive again it stands there", () => {
  monsters.set("w", monster("wolf"));
  pass(300);
  monsters.get("w")!.dead = true;
  pass(2000);
  expect(shown("w")).toBe(true);
  pass(600);
  expect(shown("w")).toBe(false);
  monsters.get("w")!.dead = false;
  pass(100);
  expect(shown("w")).toBe(true);
  expect(view.monsters.get("w")!.avatar.root.scaling.y).toBe(1);
});

test("whoever was dead before is not seen dying, but a broken stone lies there for a while", () => {
  monsters.set("w", monster("wolf", { dead: true }));
  monsters.set("s", monster("stone", { dead: true }));
  pass(100);
  expect([shown("w"), shown("s")]).toEqual([false, true]);
  pass(3000);
  expect(shown("s")).toBe(false);
  expect(events).toEqual([]);
});

test("tells of bosses that stand up, of stones that break and of what falls", () => {
  monsters.set("b", monster("boss"));
  monsters.set("s", monster("stone"));
  drops.set("old", lies);
  pass(200);
  view.announceBosses();
  monsters.get("b")!.dead = monsters.get("s")!.dead = true;
  drops.set("gold", { ...lies, gold: 20 });
  pass(200);
  monsters.get("b")!.dead = false;
  drops.delete("old");
  pass(200);
  monsters.set("new", monster("boss"));
  pass(200);
  expect(events).toEqual([
    "drop old false nadir",
    "boss b",
    "drop gold true null",
    "break s",
    "gone old",
    "boss b",
    "boss new",
  ]);
});

test("an opened chest shines until it has burst, though the room has lost it", () => {
  drops.set("chest", { ...lies, isChest: true });
  pass(100);
  view.startChestShake("chest");
  drops.delete("chest");
  pass(100);
  expect(events).toEqual(["drop chest false null"]);
  view.endChestShake("#ffffff", true);
  expect(events[1]).toBe("gone chest");
});

test("somebody of whom the room tells the kind and the place late", () => {
  const missing = undefined as never;
  players.set("a", player({ cls: missing, facing: missing }));
  monsters.set("w", monster(missing, { x: missing }));
  pass(100);
  Object.assign(players.get("a")!, { cls: "mage", facing: 1 });
  Object.assign(monsters.get("w")!, { type: "wolf", x: 4 });
  pass(1000);
  expect(view.players.get("a")!.avatar).toMatchObject({ attackKind: "mage", facing: expect.closeTo(1) });
  expect(view.monsters.get("w")!.avatar).toMatchObject({ x: 4, speed: expect.closeTo(0, 0) });
  expect(document.querySelector(".monster")?.textContent).toBe("wolf  Sv.3");
});

test.each([
  { type: "wolf", at: 28, tag: true, visible: true },
  { type: "wolf", at: 28.1, tag: false, visible: true },
  { type: "boss", at: 45, tag: true, visible: true },
  { type: "boss", at: 114, tag: false, visible: true },
  { type: "boss", at: 115, tag: false, visible: false },
])("a $type $at m away", ({ type, at, tag, visible }) => {
  monsters.set("m", monster(type, { x: at }));
  pass(100);
  expect(shown("m")).toBe(visible);
  expect((view.monsters.get("m")!.avatar as unknown as { tag: { wanted: boolean } }).tag.wanted).toBe(tag);
});

test("names stand over heads", () => {
  players.set("a", player({ x: 2, z: 1 }));
  pass(100);
  scene.render();
  view.placeLabels();
  const head = { x: 0, y: 0 };
  view.project(2, 1.7 + 0.45, 1, head);
  expect(view.playerByName(head.x + 5, head.y)).toBe("a");
  expect(view.playerByName(head.x, head.y + 8)).toBeNull();
});

test("of two names close together, the one that is touched counts", () => {
  players
    .set("a", player())
    .set("b", player({ x: 0.05 }))
    .set("over b", player({ x: 0.05 }));
  pass(100);
  scene.render();
  view.placeLabels();
  const name = { x: 0, y: 0 };
  const touched = [0, 0.05].map((x) => {
    view.project(x, 1.7 + 0.45, 0, name);
    return view.playerByName(Math.round(name.x), Math.round(name.y));
  });
  expect(touched).toEqual(["a", "over b"]);
});

test("whoever is too far away to be drawn cannot be clicked", () => {
  view.addNpc(-80, 0, 0);
  const pick = () => {
    pass(100);
    scene.render();
    const { x, y } = view.bodyScreen("npc")!;
    return view.pickAtScreen(x, y);
  };
  expect(pick()).toBe("npc");
  view.viewRange = 70;
  expect(pick()).toBeNull();
});

test("names follow a page that is zoomed, though the canvas keeps its pixels", () => {
  const canvas = { clientWidth: 1280, clientHeight: 720 } as HTMLCanvasElement;
  vi.spyOn(scene.getEngine(), "getRenderingCanvas").mockReturnValue(canvas);
  pass(100);
  scene.render();
  const [before, after] = [
    { x: 0, y: 0 },
    { x: 0, y: 0 },
  ];
  view.project(2, 1, 1, before);
  Object.assign(canvas, { clientWidth: 640, clientHeight: 360 });
  window.dispatchEvent(new Event("resize"));
  view.project(2, 1, 1, after);
  expect(after).toEqual({ x: before.x / 2, y: before.y / 2 });
});

test("seen from above, bodies at the side of the screen can be clicked from the feet to the head", () => {
  Object.assign(camera, { alpha: -Math.PI / 2, beta: 0.5, radius: 10 });
  monsters.set("w", monster("wolf", { x: 5 }));
  pass(100);
  scene.render();
  const at = { x: 0, y: 0 };
  const clicked = [0, 0.5, 1].map((share) => {
    view.project(5, share * view.monsters.get("w")!.avatar.height, 0, at);
    return view.monsterAtScreen(at.x, at.y);
  });
  expect(clicked).toEqual(["w", "w", "w"]);
});

test.each([
  { beta: 1, x: 1, z: 0 },
  { beta: 0.3, x: 0, z: 1 },
])("a monster can be clicked as far as its body reaches, from head to tail (tilt $beta)", ({ beta, x, z }) => {
  Object.assign(camera, { alpha: -Math.PI / 2, beta });
  monsters.set("w", monster("wolf"));
  pass(100);
  scene.render();
  const at = { x: 0, y: 0 };
  const clicked = [-0.6, 0, 0.6, 1.5].map((metres) => {
    view.project(metres * x, 0.5, metres * z, at);
    return view.monsterAtScreen(at.x, at.y);
  });
  expect(clicked).toEqual(["w", "w", "w", null]);
});

test("titles: of an event before a bought one before the level's", () => {
  players.set("a", player({ eventTitle: "Şampiyon", cosFx: "||||usta" }));
  players.set("b", player({ cosFx: "||||usta" }));
  players.set("c", player({ cosFx: "||||constructor" }));
  pass(100);
  expect([...document.querySelectorAll(".nametag-title")].map((title) => title.textContent)).toEqual([
    "Şampiyon",
    "Usta",
    "Yolcu",
  ]);
});

test("aims at monsters, in the arena also at players, and at the enemy in a war", () => {
  players.set("me", player());
  players.set("foe", player({ x: 1, guild: "Kurt", inArena: true, vip: 2 }));
  players.set("friend", player({ x: 2, vip: 2 }));
  monsters.set("w", monster("wolf", { x: 3, elite: true }));
  monsters.set("d", monster("wolf", { x: 4, dead: true }));
  pass(100);
  const targets = (inArena: boolean): number[] => view.aimTargets(inArena).map(({ x }) => x);
  expect(view.aimTargets(false)).toEqual([{ x: 3, z: 0, r: 1 }]);
  expect(targets(true)).toEqual([3, 1]);
  view.setDuelOpponent("friend");
  expect(targets(true)).toEqual([3, 2]);
  view.setWarEnemy("Kurt");
  expect(targets(false)).toEqual([3, 1, 2]);
  expect(view.isWarEnemy("foe")).toBe(true);
  players.set("late foe", player({ guild: "Kurt" }));
  pass(100);
  const marked = () => document.querySelectorAll(".duel").length;
  expect(marked()).toBe(3);
  view.setDuelOpponent(null);
  expect(marked()).toBe(2);
  pass(100);
  const gold = [...document.querySelectorAll(".vip-name")];
  expect(
    gold.map((tag) => tag.classList.contains("duel")),
    "gold is for friends",
  ).toEqual([false]);
});

test("a monster whose poison goes on working does not strike meanwhile", () => {
  players.set("me", player());
  monsters.set("snake", monster("wolf", { x: 40 }));
  pass(300);
  const { avatar } = view.monsters.get("snake")!;
  const looksBack = (dot?: "poison") => {
    view.onDamage({ sourceId: "snake", targetId: "me", amount: 3, crit: false, dot }, now);
    pass(100);
    return Math.abs(avatar.facing) > 3;
  };
  expect([looksBack("poison"), looksBack()]).toEqual([false, true]);
});
