import { afterAll, beforeAll, expect, test, vi } from "vitest";
import type { ItemRef } from "#shared/protocol/items";
import { ITEMS } from "../content/items/catalogue";
import type { Player } from "../room/player";
import { raiseLevel } from "../simulation/experience";
import type { GameServer } from "../start-server";
import { newItem } from "../store/bag";
import { enter, startTestServer, type TestPlayer, until } from "../test-player";

let server: GameServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());

const hero = ({ name }: TestPlayer): Player => server.world.playerNamed(name)!;

test("stacks are split, merged and sorted, and nothing gets lost", async () => {
  const player = await enter(server, "Torba");
  const { bag } = hero(player).character;
  const total = () => bag.reduce((sum, item) => sum + (item?.itemId === "hp_s" ? item.qty : 0), 0);
  expect(total()).toBe(10);
  const { uid } = await player.ask("splitStack", { invIndex: 0, qty: 4 });
  const made = player.last("self")!.inventory.findIndex((item) => item?.uid === uid);
  expect(player.last("self")!.inventory[made]?.qty).toBe(4);
  expect((await player.ask("splitStack", { invIndex: 0, qty: 6 })).ok).toBe(false);
  const to: ItemRef = { invIndex: 20 };
  await player.ask("moveItem", { from: { invIndex: 0 }, to, qty: 2 });
  await player.ask("moveItem", { from: { invIndex: made }, to });
  expect(bag[20]?.qty).toBe(6);
  expect((await player.ask("moveItem", { from: to, to: { invIndex: 90 } })).ok).toBe(false);
  bag[9] = newItem("sword_l10");
  await player.ask("bagSort", {});
  expect(bag[0]?.itemId).toBe("sword_l10");
  expect(bag.filter((item) => item?.itemId === "hp_s")).toHaveLength(1);
  expect(total()).toBe(10);
  await player.room.leave();
});

test("gear goes on and off by its rules, also when dragged", async () => {
  const player = await enter(server, "Zirhli");
  const { character } = hero(player);
  character.bag[5] = newItem("sword_l10");
  character.bag[6] = newItem("staff_l1");
  expect((await player.ask("equip", { invIndex: 5 })).ok).toBe(false);
  raiseLevel(character, 10);
  expect((await player.ask("equip", { invIndex: 6 })).ok).toBe(false);
  expect((await player.ask("moveItem", { from: { invIndex: 5 }, to: { slot: "armor" } })).ok).toBe(false);
  const before = player.last("self")!.stats.attack;
  expect((await player.ask("moveItem", { from: { invIndex: 5 }, to: { slot: "weapon" } })).ok).toBe(true);
  expect(player.last("self")!.stats.attack).toBeGreaterThan(before);
  expect(character.bag[5]?.itemId).toBe("sword_l1");
  await player.ask("unequip", { slot: "weapon" });
  expect(player.last("self")!.equipped.weapon).toBeUndefined();
  await player.room.leave();
});

test("locked, wanted and dear things are not destroyed by a slip", async () => {
  const player = await enter(server, "Temiz");
  const { bag } = hero(player).character;
  const dear = newItem("ring_l1", 1, { plus: 3 });
  bag[5] = dear;
  bag[6] = newItem("wolf_pelt", 3);
  expect((await player.ask("destroyItem", { uid: dear.uid })).ok).toBe(false);
  await player.ask("lockItem", { uid: dear.uid, locked: true });
  expect((await player.ask("destroyItem", { uid: dear.uid, confirm: true })).ok).toBe(false);
  await player.ask("lockItem", { uid: dear.uid, locked: false });
  expect((await player.ask("bulkDestroy", { uids: [dear.uid, dear.uid], confirm: true })).ok).toBe(true);
  expect(bag[5]).toBeNull();
  await player.room.leave();
});

test("a chest tells what is inside before the bag shows it, and is opened once", async () => {
  const player = await enter(server, "Sandikci");
  const { character } = hero(player);
  const chest = newItem("chest_old_claw");
  character.bag[5] = chest;
  const { gold } = character;
  const order: string[] = [];
  player.room.onMessage("*", (type) => order.push(String(type)));
  player.send("openChest", { uid: chest.uid });
  player.send("openChest", { uid: chest.uid });
  const result = await player.next("result");
  expect(result).toMatchObject({ action: "openChest", ok: true });
  expect(result.items!.length).toBeGreaterThan(0);
  expect(character.gold).toBe(gold + result.gold!);
  await until(() => order.includes("self"));
  expect(order.indexOf("result")).toBeLessThan(order.indexOf("self"));
  await until(() => player.heard.result?.length === 2);
  expect(player.heard.result![1]!.ok).toBe(false);
  await player.room.leave();
});

test("a chest that finds no room keeps what is inside", async () => {
  const player = await enter(server, "Dolu");
  const { bag } = hero(player).character;
  const chest = newItem("chest_old_claw", 2);
  bag.fill(newItem("ring_l1"));
  bag[0] = chest;
  const luck = vi.spyOn(Math, "random").mockReturnValue(0); // finds everything that can be inside
  expect((await player.ask("openChest", { uid: chest.uid })).ok).toBe(false);
  luck.mockReturnValue(0.999);
  bag.fill(null, 3);
  const { ok, items } = await player.ask("openChest", { uid: chest.uid });
  luck.mockRestore();
  expect([ok, items!.length]).toEqual([true, ITEMS.chest_old_claw!.chest!.drops.length]);
  expect((await player.ask("openChest", { uid: chest.uid })).items!.length).toBeLessThan(items!.length);
  await player.room.leave();
});

test("a spot is searched only with room for whatever may be there", async () => {
  const player = await enter(server, "Arayan");
  const { character, state, room } = hero(player);
  const { bag } = character;
  Object.assign(state, room.map.hidden[0]);
  bag.fill(newItem("ring_l1"));
  bag[0] = newItem("healing_herb");
  const luck = vi.spyOn(Math, "random").mockReturnValue(0.999); // an herb, for which there would be room
  const search = () => player.ask("searchStart", { spotId: `${room.map.id}_spot_0` });
  expect(await search()).toMatchObject({ action: "search", ok: false, message: "Çantan dolu" });
  bag[1] = null;
  expect((await search()).ok).toBe(true);
  luck.mockRestore();
  expect(bag[0].qty).toBe(2);
  await player.room.leave();
});

test("a stone box that lies in a row of VIP time that is over waits for room", async () => {
  const player = await enter(server, "Kutucu");
  const { bag } = hero(player).character;
  for (let slot = 0; slot < 80; slot++) bag[slot] = newItem("ring_l1");
  const box = newItem("stone_box");
  bag[100] = box;
  expect((await player.ask("useItem", { uid: box.uid })).ok).toBe(false);
  expect(bag[100]).toMatchObject({ itemId: "stone_box", qty: 1 });
  bag[7] = null;
  expect((await player.ask("useItem", { uid: box.uid })).ok).toBe(true);
  expect([bag.at(7)?.itemId.startsWith("rs_"), bag.at(100)]).toEqual([true, null]);
  await player.room.leave();
});

test("what was used goes on working on the next map, under the name that its icon is found by", async () => {
  const player = await enter(server, "Yolcu");
  for (const itemId of ["xp_scroll", "tonic_wolf"]) {
    const item = newItem(itemId);
    hero(player).character.bag[5] = item;
    expect((await player.ask("useItem", { uid: item.uid })).ok).toBe(true);
  }
  await player.room.leave();
  await player.join();
  player.send("hintsView", {});
  const own = () => player.heard.buff?.filter(({ playerId }) => playerId === player.room.sessionId) ?? [];
  await until(() => own().length === 2);
  expect(own().map(({ skillId }) => skillId)).toEqual(["xp_scroll", "item:tonic_wolf"]);
  await player.room.leave();
});
