// @vitest-environment happy-dom
/**
 * Finds what is connected to nothing: messages that nobody handles, buttons and keys without an effect, options that
 * change nothing. The tests go through all of them without naming any, so they also cover those that are added later.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { LootView } from "#entities/loot/loot-view";
import type { SettingsState } from "#platform/settings/settings-store";
import type { RunningSession } from "#session/session-state";
import type { UiContext } from "#session/ui-controller/ui-context";
import { actionOf } from "#shared/protocol/action-of";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { ServerMessages } from "#shared/protocol/messages";
import { handlers } from "../server/room/messages";
import type { Player } from "../server/room/player";
import { grantXp } from "../server/simulation/experience";
import { dropItem } from "../server/simulation/loot";
import type { GameServer } from "../server/start-server";
import { newItem } from "../server/store/bag";
import { startTestServer } from "../server/test-player";
import { holdKey, isSeen, pressKey, releaseKey } from "./page-hands";
import { pass, until } from "./virtual-time";
import { newcomer, playWholeClient } from "./whole-client";

let server: GameServer;
let session: RunningSession;
let hero: Player;
const bosses: string[] = [];
beforeAll(async () => {
  server = await startTestServer();
  const { gameEvents } = await import("#control/game-events");
  gameEvents.on("bossSpawn", ({ id }) => bosses.push(id));
  const { character, token } = await newcomer(server, "Ayla", "mage");
  Object.assign(character, { level: 12, gold: 5_000 });
  ({ session } = await playWholeClient(server.url, token));
  hero = server.world.playerNamed("Ayla")!;
  hero.protected = true;
  await pass(1_000);
});
afterAll(() => server.stop());

test("why something is refused can always be read", async () => {
  const silent: string[] = [];
  for (const action of new Set([...handlers.keys()].map(actionOf))) {
    hero.send("result", { action, ok: false, message: `Olmaz ${action}.` });
    await pass(50);
    if (!isSeen("#ui", `Olmaz ${action}.`)) silent.push(action);
  }
  expect(silent).toEqual([]);
});

const notice = (text: string) => ({ kind: "notice", text }) as const;
const NEWS: { [Type in keyof ServerMessages]?: (text: string) => ServerMessages[Type] } = {
  ...{ socialEvent: notice, partyEvent: notice, guildEvent: notice, guildWarEvent: notice },
  ...{ tradeEvent: notice, duelEvent: notice },
  announce: (text) => ({ text, kind: "quest", tier: "big" }),
  playerAnnounce: (text) => ({ text, name: "Can", vip: 0, seconds: 5 }),
  whisper: (text) => ({ text, dir: "in", name: "Can" }),
  partyChat: (text) => ({ text, from: "Can" }),
  guildChat: (text) => ({ text, from: "Can", flag: "" }),
  marketEvent: (text) => ({ text, box: 0 }),
  mailNotice: (text) => ({ text, unread: 1 }),
  progressNotice: (text) => ({ text }),
  travelCast: (reason) => ({ reason, kind: "cancel" }),
  channelCast: (reason) => ({ reason, kind: "end" }),
};
test("what the server says in words can be read", async () => {
  const silent: string[] = [];
  for (const [type, say] of Object.entries(NEWS)) {
    hero.send(type as "progressNotice", say(`Haber ${type}.`) as { text: string });
    await pass(50);
    if (!isSeen("#ui", `Haber ${type}.`)) silent.push(type);
  }
  expect(silent).toEqual([]);
});

test("whatever the server tells of a fight is drawn", async () => {
  const { fightFx } = session.parts;
  const told = { playerId: hero.id, sourceId: hero.id, targetId: hero.id, skillId: "fireball", x: 0, z: 0, ms: 100 };
  const more = { amount: 1, crit: false, level: 1, kind: "slow", targets: [] } as const;
  const unseen: string[] = [];
  const drawn = Object.keys(fightFx).filter((name) => name.startsWith("on")) as "onDamage"[];
  for (const name of drawn) {
    const draw = vi.spyOn(fightFx, name);
    hero.send(name.slice(2).toLowerCase() as "damage", { ...told, ...more });
    await pass(50);
    if (draw.mock.calls.length === 0) unseen.push(name);
  }
  expect([drawn.length > 3, unseen]).toEqual([true, []]);
});

test("whoever listens to a fight learns who did what to whom", async () => {
  const { gameEvents } = await import("#control/game-events");
  const heard: object[] = [];
  for (const event of ["hit", "dash", "buff"] as const) gameEvents.on(event, (told) => heard.push({ ...told }));
  const blow = { sourceId: "wolf", targetId: hero.id, skillId: "fireball", crit: true };
  const leap = { sourceId: "wolf", skillId: "rush" };
  const shield = { playerId: hero.id, skillId: "ice_armor" };
  hero.send("damage", { ...blow, amount: 1 });
  hero.send("cast", { ...leap, dash: { fromX: 0, fromZ: 0, toX: 1, toZ: 0 } });
  hero.send("buff", { ...shield, ms: 100, level: 1 });
  await pass(50);
  expect(heard).toEqual([
    { ...blow, dot: false, self: true },
    { ...leap, self: false },
    { ...shield, self: true },
  ]);
});

test("no blow is heard of a skill that the server refuses", async () => {
  const cancelled = vi.spyOn(session.world.sound, "cancel");
  session.parts.combat.useSkill(0, performance.now());
  await pass(200);
  expect([isSeen("#ui", "Menzilde hedef yok"), cancelled.mock.calls]).toEqual([true, [[["cast.mage_fire"]]]]);
});

test("whoever arrives hears of the boss that already lives there", async () => {
  const { monsters, info } = hero.room;
  const living = [...monsters].filter(([, { state }]) => info.monsters[state.type]?.kind === "boss");
  expect([living.length > 0, bosses]).toEqual([true, living.map(([id]) => id)]);
});

test("what is great in a player's life is seen", async () => {
  const { gameEvents } = await import("#control/game-events");
  const { scheduler, events } = session.parts.fightFx;
  const short = vi.spyOn(scheduler, "playAt");
  const long = (["levelUp", "upgradeOk", "upgradeFail", "bossSpawn", "stoneBreak"] as const).map((moment) =>
    vi.spyOn(events, moment),
  );
  const spot = { id: "here", x: hero.state.x, z: hero.state.z };
  gameEvents.emit("levelUp", { level: 2 });
  for (const ok of [true, false]) gameEvents.emit("upgrade", { ok, plus: 8 });
  for (const event of ["bossSpawn", "stoneBreak"] as const) gameEvents.emit(event, spot);
  for (const event of ["teleportOut", "teleportIn"] as const) gameEvents.emit(event, EMPTY_PAYLOAD);
  expect([short, ...long].map(({ mock }) => mock.calls.length)).toEqual([7, 1, 1, 1, 1, 1]);
});

/** Spies on these methods in every part of the session that has them. */
function callsOf(...methods: string[]): { name: string; calls: unknown[] }[] {
  const { world, parts } = session;
  const all = { ...world, ...parts, banner: parts.ui.banner, effects: parts.fightFx.scheduler };
  return Object.entries(all as unknown as Record<string, Record<string, () => void>>).flatMap(([name, part]) =>
    methods
      .filter((method) => typeof part?.[method] === "function")
      .map((method) => ({ name: `${name}.${method}`, calls: vi.spyOn(part, method).mock.calls })),
  );
}
const unheard = (told: ReturnType<typeof callsOf>) =>
  told.filter(({ calls }) => calls.length === 0).map(({ name }) => name);

test("whatever moves gets each frame", async () => {
  const told = callsOf(
    "frame",
    "update",
    "tick",
    "frameUpdate",
    "follow",
    "updateStuns",
    "updateStatuses",
    "placeLabels",
  );
  await pass(200);
  // Called by a timer, or only in a duel.
  expect(unheard(told)).toEqual(["music.tick", "ambience.tick", "duelRing.update"]);
});

test("whatever windows and keys have to tell is heard", () => {
  const { windows } = session.parts.ui as unknown as { windows: object };
  const tellers = { ...windows, skillBar: session.parts.combat.skillBar, input: session.world.input };
  const hooks = Object.entries(tellers).flatMap(([name, teller]) =>
    Object.entries(teller)
      .filter(([hook]) => /^on(?!OpenChange)[A-Z]/.test(hook))
      .map(([hook, listener]) => ({ name: `${name}.${hook}`, listener })),
  );
  const idle = hooks.filter(({ listener }) => !listener || String(listener).endsWith("=> {}"));
  expect(idle.map(({ name }) => name)).toEqual(["questDialog.onBack"]); // set only while a speech has a way back
});

/** Whether `act` sends a message or changes the page. Compares at once, so that nothing else can have changed it. */
function doesSomething(act: () => void): boolean {
  const send = vi.spyOn(session.room, "send").mockClear();
  const before = document.body.innerHTML;
  act();
  return document.body.innerHTML !== before || send.mock.calls.length > 0;
}
const closeAll = () => {
  while (session.parts.ui.escape());
};

test("each key does something", async () => {
  const { DEFAULT_KEY_BINDINGS } = await import("#control/input/key-bindings");
  const idle: string[] = [];
  for (const { id, held, defaults } of DEFAULT_KEY_BINDINGS) {
    if (held || /^(quick|skill[234])/.test(id)) continue; // these slots are still empty
    if (!doesSomething(() => pressKey(defaults[0]!))) idle.push(id);
    closeAll();
    await pass(50);
  }
  expect(idle).toEqual([]);
});

test("whatever an item's menu offers happens", async () => {
  const { itemActions } = (session.parts.ui as unknown as { ui: UiContext }).ui;
  const tried = new Set<string>();
  const idle: string[] = [];
  for (const itemId of ["hp_s", "sword_l1", "xp_scroll"]) {
    for (;;) {
      hero.character.bag.fill(null);
      hero.character.bag[0] = newItem(itemId, itemId === "sword_l1" ? 1 : 3);
      hero.refresh();
      await pass(1_000);
      const entry = itemActions.touchMenu({ invIndex: 0 })?.find(({ label }) => !tried.has(label));
      if (!entry) break;
      tried.add(entry.label);
      if (!doesSomething(entry.run)) idle.push(entry.label);
      closeAll();
      document.querySelector<HTMLElement>(".dialog-no")?.click();
    }
  }
  expect([tried.size > 3, idle]).toEqual([true, []]);
});

test("a new level is read and heard, and what cripples is seen", async () => {
  const play = vi.spyOn(session.world.sound, "play");
  grantXp(hero, 500_000);
  await until(() => isSeen("#ui", "Seviye atladın") && isSeen("#ui", "Yeni unvan"));
  expect(play.mock.calls.map(([key]) => key)).toContain("levelUp");
  for (const id of ["calendar", "achievements"]) await until(() => isSeen(`[data-btn=${id}][data-badge]`));
  hero.send("stun", { playerId: hero.id, ms: 2_000 });
  hero.send("status", { sourceId: hero.id, targetId: hero.id, kind: "slow", ms: 2_000 });
  await until(() => isSeen("#ui", "Sersemledin! (2 sn)") && isSeen(".buff-bar > *"));
});

test("who calls a horse hears it come, and rides", async () => {
  hero.character.mount.owned = true;
  hero.changed();
  await until(() => isSeen("#ui", "Yeni binek"));
  await pass(3_000);
  const play = vi.spyOn(session.world.sound, "play").mockClear();
  pressKey("KeyZ");
  await until(() => isSeen(".hud-btn[data-btn=mount].active"));
  holdKey("KeyW");
  await pass(1_500);
  releaseKey("KeyW");
  const heard = play.mock.calls.map(([key]) => key);
  expect(heard).toContain("horse.whistle");
  expect(new Set(heard.map((key) => key.split(".")[0]))).toEqual(new Set(["horse", "mount", "hoof"]));
});

test("a find flies to whoever has picked it up, not to whoever stands there when its time is up", async () => {
  const flying = vi.spyOn(LootView.prototype, "pickup");
  const finds = ["iron_ore", "iron_ore"].map((itemId) => dropItem(hero.room, hero.state, newItem(itemId), hero));
  await pass(200);
  session.parts.combat.loot.pickup();
  await until(() => flying.mock.calls.length > 0);
  for (const find of finds) hero.room.removeDrop(find);
  await until(() => finds.every(({ id }) => !session.room.state.drops.has(id)));
  expect(flying).toHaveBeenCalledTimes(1);
});

test("each option of the display holds at once", () => {
  const { world, parts } = session;
  const { camera, shake } = world.camera;
  const effects: { [Option in keyof SettingsState]?: () => unknown } = {
    uiScale: () => document.documentElement.style.getPropertyValue("--ui-scale"),
    camSens: () => camera.angularSensibilityX,
    invertY: () => camera.angularSensibilityY > 0,
    maxZoom: () => camera.upperRadiusLimit,
    showFps: () => isSeen(".fps-meter"),
    showNames: () => document.querySelector(".hide-names"),
    showDamage: () => parts.numbers.showHits,
    showRings: () => parts.entities.cosRings.enabled,
    hideAnnounce: () => parts.announce.hidden,
    shake: () => shake.enabled,
  };
  const idle = Object.entries(effects).filter(([option, effect]) => {
    const before = effect();
    const value = world.settings.state[option as keyof SettingsState];
    world.settings.set({ [option]: typeof value === "number" ? value * 1.2 : !value });
    const after = effect();
    world.settings.set({ [option]: value });
    return after === before || effect() !== before;
  });
  expect(idle.map(([option]) => option)).toEqual([]);
});

// The last three tests come last because they change the picture.
test("whoever can draw simpler hears of the option at once", () => {
  const told = callsOf("setQuality", "applyQuality");
  session.world.settings.set({ quality: "high" });
  expect(told.length).toBeGreaterThan(3);
  expect(unheard(told)).toEqual([]);
});

test("rare finds sparkle until they are picked up, all with one press", async () => {
  const motes = session.world.scene.particleSystems.find(({ name }) => name === "lootSparkle")!;
  for (const _ of [1, 2]) dropItem(hero.room, hero.state, { ...newItem("sword_l1"), rarity: "epic" }, hero);
  await until(() => motes.emitRate > 0);
  holdKey("KeyE");
  await until(() => motes.emitRate === 0);
  releaseKey("KeyE");
});

test("a new quality is not drawn before its shaders are there", async () => {
  const { scene, engine, settings } = session.world;
  const areReady = vi.spyOn(engine, "areAllEffectsReady").mockReturnValue(false);
  const render = vi.spyOn(scene, "render");
  settings.set({ quality: "low" });
  await pass(500);
  expect(render).not.toHaveBeenCalled();
  areReady.mockReturnValue(true);
  await until(() => render.mock.calls.length > 0);
});
