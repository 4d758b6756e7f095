import { afterAll, beforeAll, expect, test } from "vitest";
import { defaultAutoHuntSettings } from "#shared/character/auto-hunt-defaults";
import { DUNGEON_MAPS } from "../content/maps/dungeons";
import type { Player } from "../room/player";
import { ARENA_PLANS, arenaEvent } from "../simulation/arena-schedule";
import { strike } from "../simulation/damage";
import { raiseLevel } from "../simulation/experience";
import type { GameServer } from "../start-server";
import { newItem, putIntoBag } from "../store/bag";
import { enter, pass, startTestServer, type TestPlayer, until } from "../test-player";

let server: GameServer;

beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());

const hero = ({ name }: TestPlayer): Player => server.world.playerNamed(name)!;

test("a party forms by invitation, shows its members' health and ends with the last but one", async () => {
  const [leader, guest, other] = await Promise.all([
    enter(server, "Lider"),
    enter(server, "Misafir"),
    enter(server, "Oteki"),
  ]);
  leader.send("partyInvite", { name: "misafir" });
  await until(() => guest.last("partyEvent")?.kind === "invite");
  const { id } = guest.last("partyEvent") as { id: number };
  other.send("partyRespond", { id, accept: true });
  expect((await other.next("result")).ok).toBe(false);
  guest.send("partyRespond", { id, accept: true });
  await until(() => leader.last("party")?.members.length === 2);
  expect(leader.last("party")!.leaderId).toBe(hero(leader).character.id);
  await until(() => leader.last("partyVitals")?.some(({ id: member }) => member === hero(guest).character.id));

  leader.send("chat", { text: "/g buradayım" });
  expect(await guest.next("partyChat")).toEqual({ from: "Lider", text: "buradayım" });
  expect(other.heard.partyChat).toBeUndefined();
  leader.send("partyLeave", {});
  await until(() => guest.last("party")?.members.length === 0);
  const told = ({ heard }: TestPlayer, text: string) =>
    heard.partyEvent!.some((event) => "text" in event && event.text === text);
  await until(() => told(guest, "Lider gruptan ayrıldı") && told(leader, "Gruptan ayrıldın"));
  for (const player of [leader, guest, other]) await player.room.leave();
});

test("a chat line reaches the map with the speaker's own items only, a whisper one ear", async () => {
  const [speaker, friend, other] = await Promise.all([
    enter(server, "Konusan"),
    enter(server, "Kulak"),
    enter(server, "Sagir"),
  ]);
  const { uid } = hero(speaker).character.equipped.weapon!;
  const foreign = hero(friend).character.equipped.weapon!.uid;
  speaker.send("chat", { text: "bakın", links: [uid, foreign] });
  const line = await other.next("chat");
  expect(line).toMatchObject({ from: "Konusan", text: "bakın", links: [{ itemId: "sword_l1" }] });
  expect(line.links).toHaveLength(1);
  await pass(450);
  speaker.send("chat", { text: "/f Kulak gizli söz" });
  expect(await friend.next("whisper")).toEqual({ dir: "in", name: "Konusan", text: "gizli söz" });
  expect(other.heard.whisper).toBeUndefined();
  for (const player of [speaker, friend, other]) await player.room.leave();
});

test("the automatic hunt fights, drinks and gathers by itself until the player moves", async () => {
  const player = await enter(server, "Otomatik");
  const own = hero(player);
  server.world.change(player.name, (character) => raiseLevel(character, 8));
  const settings = defaultAutoHuntSettings();
  player.send("autoHuntStart", { settings });
  expect((await player.next("result")).message).toContain("kasabada");
  Object.assign(own.state, own.room.freePlace({ x: -42, z: 24 }));
  own.state.hp = Math.round(own.state.maxHp * 0.3);
  const gold = own.character.gold;
  player.send("autoHuntStart", { settings });
  await until(() => player.last("autoHunt")!.kills >= 2 && own.character.gold > gold, 40_000);
  expect(player.heard.autoHunt!.some(({ potion }) => potion === "hp")).toBe(true);
  player.send("move", { dx: 1, dz: 0, facing: 0 });
  await until(() => player.last("autoHunt")!.stopped);
  await player.room.leave();
});

test("an arena takes players in, ranks their damage, pays them and sends them home", async () => {
  const plan = ARENA_PLANS[0]!;
  plan.minute = new Date().getUTCMinutes() - 4; // so its fight has begun
  const player = await enter(server, "Gladyator");
  Object.assign(hero(player).state, hero(player).room.info.teleporter);
  const there = await player.change(() => player.send("arenaEnter", { kind: plan.kind }));
  expect(there.mapId).toBe("arena");
  const own = hero(player);
  await until(() => player.last("arena")?.phase === "fight" && [...own.room.monsters.values()][0]?.frozenUntil === 0);
  const boss = [...own.room.monsters.values()][0]!;
  strike(own.room, own, boss, { amount: boss.state.hp });
  await until(() => player.last("arena")!.result);
  expect(player.last("arena")!.result).toMatchObject({ outcome: "won", claimed: true, me: { rank: 1, pct: 100 } });
  await until(() => player.last("self")!.inventory.some((item) => item?.itemId === "chest_gold_dragon"));
  expect((await player.change(() => player.send("dungeonLeave", {}))).mapId).toBe("ova");
  Object.assign(hero(player).state, hero(player).room.info.teleporter);
  expect((await player.ask("arenaEnter", { kind: plan.kind })).message).toContain("zaten aldın");

  const late = await enter(server, "Geciken");
  expect(late.last("arenaEvents")!.events[0]).toMatchObject({ phase: "over", open: false });
  Object.assign(hero(late).state, hero(late).room.info.teleporter);
  expect((await late.ask("arenaEnter", { kind: plan.kind })).message).toContain("kapalı");
  server.world.change(late.name, (character) => {
    // As if the page was still loading the arena when the boss died.
    character.place = { ...there, channel: 0, x: 0, z: -44 };
  });
  hero(late).leaving = true;
  await late.room.leave();
  await late.join();
  await until(() => late.last("arena")?.phase === "won");
  Object.assign(hero(late).state, hero(late).room.info.teleporter);
  expect((await late.ask("teleport", { mapId: DUNGEON_MAPS[0]!.id })).message).toBe("Oraya ışınlanılmaz");
  expect((await late.change(() => late.send("teleport", { mapId: "ova" }))).mapId).toBe("ova");
  for (const each of [player, late]) await each.room.leave();
});

test("whoever leaves an arena and comes back goes on with the damage done, and no more", async () => {
  await pass(70_000, 1_000); // until the previous test's arena has closed
  const plan = ARENA_PLANS[1]!;
  plan.minute = new Date().getUTCMinutes() - 4;
  const player = await enter(server, "Donen");
  const visit = async () => {
    Object.assign(hero(player).state, hero(player).room.info.teleporter);
    await player.change(() => player.send("arenaEnter", { kind: plan.kind }));
    await until(() => player.last("arena"));
    return hero(player);
  };
  const strikeOnce = ({ room }: Player) => {
    const boss = [...room.monsters.values()].find(({ type }) => type === plan.boss)!;
    boss.frozenUntil = Number.POSITIVE_INFINITY; // else it would calm down
    strike(room, hero(player), boss, { amount: 1_000 });
  };
  strikeOnce(await visit());
  await until(() => player.last("arena")!.me.damage > 0);
  const { damage } = player.last("arena")!.me;
  const guard = hero(player).room;
  guard.autoDispose = false;
  await player.change(() => player.send("dungeonLeave", {}));
  strikeOnce(await visit());
  await pass(4_000);
  expect(hero(player).room).toBe(guard);
  expect(player.last("arena")!.me.damage).toBe(2 * damage);
  guard.autoDispose = true;
  await player.room.leave();
});

test.each([
  { at: "10:19:59", phase: "closed", startsAt: "10:23" },
  { at: "10:20:00", phase: "gathering", startsAt: "10:23" },
  { at: "10:34:59", phase: "fight", startsAt: "10:23" },
  { at: "10:35:00", phase: "closed", startsAt: "11:23" },
])("at $at an arena that opens at twenty past is $phase", ({ at, phase, startsAt }) => {
  const event = arenaEvent({ ...ARENA_PLANS[1]!, minute: 20 }, Date.parse(`2027-01-01T${at}Z`));
  expect(event).toMatchObject({ phase, startsAt: Date.parse(`2027-01-01T${startsAt}Z`) });
});

test("ore takes a pickaxe and peace, and then the vein rests", async () => {
  const player = await enter(server, "Madenci");
  const own = hero(player);
  const vein = player.last("veins")!.list[0]!;
  Object.assign(own.state, own.room.freePlace(vein));
  player.send("mineStart", { veinId: vein.id });
  expect((await player.next("result")).message).toContain("Kazma");
  putIntoBag(own.character, newItem("pickaxe"));
  for (const disturb of [
    () => player.send("move", { dx: 0.1, dz: 0, facing: 0 }),
    () => strike(own.room, [...own.room.monsters.values()][0]!, own, { amount: 1 }),
  ]) {
    player.send("mineStart", { veinId: vein.id });
    await until(() => player.last("travelCast")?.kind === "start");
    disturb();
    await until(() => player.last("travelCast")?.kind === "cancel");
    player.send("move", { dx: 0, dz: 0, facing: 0 });
  }
  player.send("mineStart", { veinId: vein.id });
  await until(() => player.last("self")!.inventory.some((item) => item?.itemId === "iron_ore"), 15_000);
  expect(player.last("veins")!.list[0]!.readyAt).toBeGreaterThan(Date.now());
  await player.room.leave();
});
