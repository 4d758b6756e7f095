// @vitest-environment happy-dom
/** A player's day in the whole client: tests how its parts work together. */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import type { ScreenPoint } from "#control/camera/screen-point";
import type { RunningSession } from "#session/session-state";
import type { Point } from "#shared/protocol/words";
import { ClientErrors } from "../server/http/client-errors";
import type { Player } from "../server/room/player";
import { killMonster, killPlayer } from "../server/simulation/death";
import { Monster } from "../server/simulation/monster";
import type { GameServer } from "../server/start-server";
import { newItem, putIntoBag } from "../server/store/bag";
import { Market } from "../server/store/market";
import { startTestServer, TestPlayer } from "../server/test-player";
import { BadLine } from "./bad-line";
import { fill, holdKey, isSeen, press, pressKey, releaseKey, seen } from "./page-hands";
import { pass, until } from "./virtual-time";
import { newcomer, playWholeClient } from "./whole-client";

const [HERO, FRIEND, OTHER] = ["Ayla", "Burak", "Ceren"] as const;

let server: GameServer;
let session: RunningSession;
let hero: Player;
let friend: TestPlayer;
let other: TestPlayer;
beforeAll(async () => {
  server = await startTestServer();
  const join = async (name: string) => {
    const { token } = await newcomer(server, name);
    const player = new TestPlayer({ ...server, url: BadLine.to(server).url }, name, token);
    await player.join();
    return player;
  };
  friend = await join(FRIEND);
  other = await join(OTHER);
  const { character, token } = await newcomer(server, HERO, "mage");
  Object.assign(character, { level: 12, gold: 5_000 });
  ({ session } = await playWholeClient(BadLine.to(server).url, token));
  hero = server.world.playerNamed(HERO)!;
  for (const name of [HERO, FRIEND, OTHER]) server.world.playerNamed(name)!.protected = true;
  await goTo(hero.room.info.questNpc!);
});
afterAll(async () => {
  const { reports } = server.world.part(ClientErrors);
  const stopped = server.stop();
  await pass(60_000, 1_000); // the server waits for players whose line broke
  await stopped;
  expect(reports).toEqual([]);
});

/** Puts all three players there. */
async function goTo({ x, z }: Point): Promise<void> {
  for (const name of [HERO, FRIEND, OTHER])
    Object.assign(server.world.playerNamed(name)!.state, { x: x + 1, z: z + 1 });
  await pass(500);
}

test("somebody in town has a quest, and the tracker leads there", async () => {
  pressKey("KeyE");
  press(".qd-pick");
  press(".qd-button", "Kabul");
  await until(() => isSeen(".qt-line"));
  pressKey("Escape");
  press(".qt-line");
  await until(() => session.parts.autopilot.state === "travelling");
  pressKey("Escape");
});

test("a spell hits whom was chosen last, neither the nearest nor a dead one, and the own wounds are seen", async () => {
  const { room, state } = hero;
  await goTo(room.freePlace({ x: 0, z: -60 }));
  const [, near, chosen] = [2, 6, 10].map((gap) => {
    const place = room.freePlace({ x: state.x + gap, z: state.z });
    const stone = new Monster("stone_ova", { ...place, radius: 1 }, place);
    room.addMonster(stone);
    if (gap === 2) killMonster(room, stone);
    return stone.state;
  });
  await pass(500);
  pressKey("Tab");
  session.parts.autopilot.start(session.parts.target.targetId!, performance.now());
  pressKey("Tab");
  expect(session.parts.autopilot.state, "the fight goes on").not.toBe("idle");
  pressKey("Digit1");
  await until(() => session.parts.entities.targetRingShown);
  await until(() => near!.hp + chosen!.hp < near!.maxHp + chosen!.maxHp);
  expect([near!.hp === near!.maxHp, chosen!.hp < chosen!.maxHp]).toEqual([true, true]);

  await until(() => isSeen(".dmg"));

  hero.send("heal", { targetId: hero.id, amount: 12 });
  await until(() => isSeen(".dmg.heal", "+12"));
  state.hp = 30;
  await pass(100);
  expect(seen(".frame .hp .text").textContent).toMatch(/^3\d \//);
});

test("monsters are heard, and what their strikes leave behind is read", async () => {
  const play = vi.spyOn(session.world.sound, "play").mockClear();
  const place = hero.room.freePlace({ x: hero.state.x + 4, z: hero.state.z });
  const wolf = new Monster("wolf", { ...place, radius: 1 }, place);
  hero.room.addMonster(wolf);
  await pass(500);
  hero.send("damage", { sourceId: wolf.id, targetId: hero.id, amount: 1, crit: false });
  hero.send("status", { sourceId: wolf.id, targetId: hero.id, kind: "poison", ms: 2_000 });
  hero.send("bossShield", { bossId: wolf.id, name: "Kalkan", ms: 2_000 });
  await until(() => isSeen(".dmg", "Zehir") && isSeen(".dmg", "KALKAN!"));
  killMonster(hero.room, wolf);
  await pass(200);
  const pitches = play.mock.calls.map(([key, , rate]) => `${key} ${rate}`);
  expect(pitches).toEqual(expect.arrayContaining(["mon.beast.attack 1", "mon.beast.death 1"]));
});

test("who dies reads what it has cost, and lives on after a while", async () => {
  const { character, room } = hero;
  const change = (xp: number) => {
    character.xp += xp;
    hero.refresh();
  };
  change(500);
  await until(() => isSeen(".dmg.xp", "+500"));
  killPlayer(room, hero, hero);
  change(-70);
  await until(() => isSeen(".death", "Öldün") && isSeen(".death-xp", "70 XP"));
  await until(() => !isSeen(".death"));
  await goTo(room.freePlace({ x: 0, z: -60 }));
});

test("whoever holds the attack fights on when the automatic hunt ends", async () => {
  const { autoHunt } = session.parts;
  holdKey("Space");
  for (const on of [true, false]) {
    pressKey("KeyH");
    await until(() => autoHunt.on === on);
  }
  await until(() => hero.attackHeld);
  releaseKey("Space");
  await until(() => !hero.attackHeld);
});

test("steps are heard of who walks, and each place has its music", async () => {
  const { sound, music } = session.world;
  const play = vi.spyOn(sound, "play");
  const setTrack = vi.spyOn(music, "setTrack");
  const steps = () => play.mock.calls.filter(([key]) => key.startsWith("step.")).length;
  await pass(2_000);
  expect(steps()).toBe(0);
  holdKey("KeyW");
  await pass(2_000);
  releaseKey("KeyW");
  expect(steps()).toBeGreaterThan(3);
  const outside = setTrack.mock.lastCall;
  await goTo(hero.room.info.merchant);
  expect([outside, setTrack.mock.lastCall]).toEqual([["meadow"], ["town"]]);
});

test("who runs by itself stops when the player looks away", async () => {
  const isWalking = () => Math.hypot(hero.direction.x, hero.direction.z) > 0;
  session.parts.movement.setAutoRun(true);
  await until(isWalking);
  window.dispatchEvent(new Event("blur"));
  await until(() => !isWalking(), 1_000);
});

test("whoever runs aslant can let go of the keys one after the other, and the character still goes where it was sent", () => {
  const { autopilot, travel } = session.parts;
  const { x, z } = session.position!;
  for (const key of ["KeyW", "KeyD"]) holdKey(key);
  travel({ kind: "ground", ref: "", x: x + 9, z });
  for (const key of ["KeyW", "KeyD"]) releaseKey(key);
  expect(autopilot.state).toBe("travelling");
  pressKey("KeyS");
  expect(autopilot.state).toBe("idle");
});

test("what the merchant sells lies in the bag, and is heard", async () => {
  const play = vi.spyOn(session.world.sound, "play").mockClear();
  pressKey("KeyE");
  press(".shop-row[data-item=hp_s] .shop-buy");
  await until(() => hero.character.gold < 5_000 && isSeen(".inv-grid .item-slot.filled"));
  expect(isSeen(".inv-gold", hero.character.gold.toLocaleString("tr"))).toBe(true);
  expect(play.mock.calls.map(([key]) => key)).toContain("ui.coins");
  pressKey("Escape");
});

test("what was bought in the market is offered no more", async () => {
  const { id } = server.world.characters.byName(FRIEND)!;
  server.world.part(Market).add(id, FRIEND, newItem("sword_l1"), 77);
  await goTo(hero.room.info.market!);
  pressKey("KeyE");
  await until(() => isSeen(".market .mk-row", "77 altın"));
  press(".market .mk-act");
  press(".dialog-yes");
  await until(() => !isSeen(".market .mk-row", "77 altın"));
  pressKey("Escape");
});

test("who stands at a hidden spot is told once", async () => {
  const { x, z } = hero.state;
  hero.send("hiddenSpot", { now: Date.now(), spot: { id: "spot", x, z, readyAt: 0 } });
  await until(() => isSeen(".notice", "parlıyor"));
  await until(() => !isSeen(".notice", "parlıyor"), 5_000);
  hero.send("hiddenSpot", { now: Date.now(), spot: null });
});

test("who wants to see less far sees less far at once", () => {
  const { settings, camera } = session.world;
  settings.set({ viewDistance: "near" });
  expect(camera.camera.maxZ).toBe(100);
});

test("a party hears its own words", async () => {
  friend.send("partyInvite", { name: HERO });
  await until(() => isSeen(".party-invite"));
  press(".party-invite .primary");
  await until(() => isSeen(`.pt-frame[data-name="${FRIEND}"]`));
  friend.send("chat", { text: "/g Sana da" });
  await until(() => isSeen(".chat-line.party", "Sana da"));
  expect(isSeen(".nametag.party", FRIEND)).toBe(true);
});

test("gold changes hands when both agree", async () => {
  const { gold } = hero.character;
  server.world.change(FRIEND, (character) => {
    character.gold = 500;
  });
  friend.send("tradeRequest", { name: HERO });
  await until(() => isSeen(".trade-request"));
  press(".trade-request .primary");
  await until(() => isSeen(".trade"));
  friend.send("tradeGold", { gold: 70 });
  await until(() => isSeen(".trade-gold-theirs", "70 altın"));
  await pass(4_000); // page and server check only every few seconds
  friend.send("tradeConfirm", { rev: friend.last("trade")!.view!.rev });
  press(".trade-confirm");
  await until(() => hero.character.gold === gold + 70);
  await until(() => isSeen(".frame-gold", hero.character.gold.toLocaleString("tr")));
  await until(() => !isSeen(".inv-banner"), 2_000);
});

test("a duel marks the opponent, and begins with every skill at hand and no other target", async () => {
  const { combat, target } = session.parts;
  const { cooldowns } = combat;
  const wolf = new Monster("wolf", { ...hero.state, radius: 1 }, hero.state);
  hero.room.addMonster(wolf);
  await until(() => session.world.entities.monsters.has(wolf.id));
  target.select(wolf.id);
  cooldowns.start("fireball", performance.now(), 600_000);
  friend.send("duelRequest", { name: HERO });
  await until(() => isSeen(".duel-request"));
  press(".duel-request .primary");
  await until(() => isSeen(".nametag.duel", FRIEND));
  expect([cooldowns.isCooling("fireball", performance.now()), target.targetId]).toEqual([false, null]);
  hero.room.removeMonster(wolf);
  friend.send("chat", { text: "/teslim" });
  await until(() => !isSeen(".nametag.duel"));
});

test("a name in the chat leads to whoever has spoken, and to what can be done with him", async () => {
  const send = vi.spyOn(session.room, "send");
  press(`.chat-line [data-name="${FRIEND}"]`);
  for (const act of ["inspect", "trade", "duel"]) press(`.player-frame [data-act=${act}]`);
  expect(send.mock.calls.map(([type]) => type)).toEqual(["inspect", "tradeRequest", "duelRequest"]);
  await until(() => isSeen(".inspect", `${FRIEND} · `));
  pressKey("Escape");
});

/** Clicks on the world. */
async function click({ x: clientX, y: clientY }: ScreenPoint): Promise<void> {
  const canvas = document.querySelector("canvas")!;
  vi.spyOn(session.world.engine, "getRenderingCanvas").mockReturnValue(canvas);
  const press = { button: 0, buttons: 1, clientX, clientY, pointerType: "mouse", bubbles: true };
  canvas.dispatchEvent(new PointerEvent("pointerdown", press));
  window.dispatchEvent(new PointerEvent("pointerup", { ...press, buttons: 0 }));
  await pass(500);
}

test("a click goes to whoever stands in front: not to the gate behind a friend, nor to the friend behind a wolf", async () => {
  const { parts } = session;
  const { x, z } = hero.room.info.gates[0]!;
  const mate = server.world.playerNamed(FRIEND)!;
  Object.assign(hero.state, { x, z: z - 3 });
  Object.assign(mate.state, { x, z: z - 0.5 });
  await pass(1_500);
  await click(parts.entities.bodyScreen(mate.id)!);
  expect([isSeen(".player-frame", FRIEND), session.ended]).toEqual([true, false]);

  const place = { x, z: z - 1.2 };
  const wolf = new Monster("wolf", { ...place, radius: 1 }, place);
  hero.room.addMonster(wolf);
  await pass(100);
  await click(parts.entities.monsterScreen(wolf.id)!);
  expect([isSeen(".player-frame", FRIEND), parts.target.targetId]).toEqual([false, wolf.id]);
  killMonster(hero.room, wolf);
});

test("ore is dug by a click on its rock, as the pickaxe says, and the key meanwhile talks of no loot", async () => {
  const { world, parts } = session;
  putIntoBag(hero.character, newItem("pickaxe"));
  const vein = world.veins.nearest(0, 0, 1_000, performance.now())!;
  Object.assign(hero.state, { x: vein.x + 2, z: vein.z });
  await pass(1_500);
  const rock = { x: 0, y: 0 };
  parts.entities.project(vein.x, 0.5, vein.z, rock);
  await click(rock);
  pressKey("KeyE");
  expect([parts.travelCast.casting, isSeen(".notice", "ganimet yok")]).toEqual([true, false]);
});

test("a click that misses its monster turns nobody round who walks by keys", async () => {
  const { position, direction, parts } = session;
  const ground = { x: 0, y: 0 };
  for (const [key, goesThere] of [
    ["KeyS", false],
    ["", true],
  ] as const) {
    if (key) holdKey(key);
    const way = { ...direction };
    parts.entities.project(position!.x + 4, 0, position!.z, ground);
    await click(ground);
    expect(parts.autopilot.state === "travelling").toBe(goesThere);
    if (key) expect(direction).toEqual(way);
    if (key) releaseKey(key);
  }
  pressKey("Escape");
});

test("three found a guild, talk there and fill its bank", async () => {
  pressKey("KeyG");
  fill('.guild-win input[placeholder^="Lonca"]', "Kurtlar");
  press(".guild-win button", "Kur (");
  await until(() => isSeen(".gd-title", "Kurtlar"));
  for (const mate of [friend, other]) {
    fill(".guild-win .gd-page input", mate.name);
    press(".guild-win button", "Davet Et");
    const invite = await until(() => mate.last("guildEvent"));
    if (invite.kind !== "invite") throw new Error(invite.kind);
    mate.send("guildRespond", { guildId: invite.guildId, accept: true });
    await until(() => isSeen(".gd-member", mate.name));
  }
  other.send("chat", { text: "/l Kurtlar burada" });
  await until(() => isSeen(".chat-line.guild", "Kurtlar burada"));
  press(".guild-win .gw-tab", "Kasa");
  fill(".guild-win .gd-gold", "300");
  press(".guild-win button", "Yatır");
  await until(() => isSeen(".gd-bank-gold", "300 altın"));
});
