import { afterAll, beforeAll, expect, test, vi } from "vitest";
import type { MarketQuery } from "#shared/protocol/economy/market";
import { happened } from "../room/events";
import type { Player } from "../room/player";
import type { GameServer } from "../start-server";
import { newItem } from "../store/bag";
import type { Character } from "../store/character";
import { Mails } from "../store/mails";
import { Market } from "../store/market";
import { enter, pass, post, startTestServer, TestPlayer, until } from "../test-player";

let server: GameServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());

const hero = ({ name }: TestPlayer): Player => server.world.playerNamed(name)!;

/** An empty bag and 10,000 gold, away from all services. */
async function trader(name: string): Promise<[player: TestPlayer, character: Character]> {
  const player = await enter(server, name);
  const own = hero(player);
  own.character.bag.fill(null);
  own.character.gold = 10_000;
  Object.assign(own.state, { x: 22, z: 22 });
  return [player, own.character];
}

/** Another character of the account, in a page of its own. */
async function enterBeside(username: string, name: string): Promise<TestPlayer> {
  const { token } = await post(server, "/api/login", { username, password: "parola123" });
  await post(server, "/api/character", { token, name, cls: "mage" });
  const player = new TestPlayer(server, name, token);
  await player.join();
  return player;
}

function standBy(player: TestPlayer, place: "market" | "storage" | "mailbox" | "questNpc"): void {
  const own = hero(player);
  Object.assign(own.state, own.room.info[place]);
}

const EVERYTHING: MarketQuery = {
  text: "",
  category: "",
  cls: "",
  minLevel: 1,
  maxLevel: 999,
  sort: "newest",
  page: 0,
};

test("a market sale moves item and gold once, less fee and tax", async () => {
  const [seller, sold] = await trader("Satan");
  const [buyer, bought] = await trader("Alan");
  sold.bag[0] = newItem("wolf_pelt", 7);
  sold.bag[1] = newItem("ring_l1", 1, { bound: true });
  const { uid } = sold.bag[0];
  expect((await seller.ask("marketList", { uid, price: 2_000 })).ok).toBe(false);
  for (const player of [seller, buyer]) standBy(player, "market");
  expect((await seller.ask("marketList", { uid: sold.bag[1].uid, price: 5 })).ok).toBe(false);
  expect((await seller.ask("marketList", { uid, price: 0 })).ok).toBe(false);
  expect((await seller.ask("marketList", { uid, price: 2_000 })).ok).toBe(true);
  expect((await seller.ask("marketList", { uid, price: 2_000 })).ok).toBe(false);
  expect([sold.bag[0], sold.gold]).toEqual([null, 9_980]);

  const found = buyer.next("market");
  buyer.send("marketSearch", { ...EVERYTHING, text: "YABAN POSTU" });
  const offer = (await found).rows.find((row) => row.seller === "Satan")!;
  expect((await seller.ask("marketBuy", { id: offer.id })).ok).toBe(false);
  const news = seller.next("marketEvent");
  buyer.send("marketBuy", { id: offer.id });
  buyer.send("marketBuy", { id: offer.id });
  await until(() => buyer.heard.result?.length === 2);
  expect(buyer.heard.result!.map(({ ok }) => ok)).toEqual([true, false]);
  expect([bought.bag[0]?.qty, bought.gold]).toEqual([7, 8_000]);
  expect((await news).box).toBe(1);
  expect((await seller.ask("marketCollect", {})).ok).toBe(true);
  expect((await seller.ask("marketCollect", {})).ok).toBe(false);
  expect(sold.gold).toBe(9_980 + 1_900);
  for (const player of [seller, buyer]) await player.room.leave();
});

test("what nobody buys comes back, also when the bag is full", async () => {
  const [player, character] = await trader("Bekleyen");
  const market = server.world.part(Market);
  standBy(player, "market");
  market.add(character.id, character.name, newItem("sword_l1"), 100);
  market.of(character.id)[0]!.endsAt = 0;
  await until(() => market.boxOf(character.id).length === 1, 15_000);
  character.bag.fill(newItem("sword_l1"));
  expect((await player.ask("marketCollect", {})).ok).toBe(false);
  character.bag[3] = null;
  expect((await player.ask("marketCollect", {})).ok).toBe(true);
  expect(market.boxOf(character.id)).toEqual([]);
  await player.room.leave();
});

test("the depot keeps what is put in, and nothing that will expire", async () => {
  const [player, character] = await trader("Depocu");
  character.bag[0] = newItem("hp_s", 9);
  character.bag[1] = newItem("ring_fire", 1, { expiresAt: Date.now() + 60_000 });
  const view = async (act: () => void) => {
    const next = player.next("storage");
    act();
    return next;
  };
  expect((await player.ask("storagePut", { invIndex: 0 })).ok).toBe(false);
  standBy(player, "storage");
  expect((await player.ask("storagePut", { invIndex: 1 })).ok).toBe(false);
  expect((await player.ask("storagePut", { invIndex: 0, slot: 90 })).ok).toBe(false);
  let depot = await view(() => player.send("storagePut", { invIndex: 0, slot: 3, qty: 4 }));
  depot = await view(() => player.send("storagePut", { invIndex: 0 }));
  expect(depot.items).toMatchObject([{ slot: 3, item: { qty: 9 } }]);
  expect((await player.ask("storageTake", { slot: 3, invIndex: 1 })).ok).toBe(false);
  depot = await view(() => player.send("storageTake", { slot: 3 }));
  expect([depot.items, character.bag[0]?.qty]).toEqual([[], 9]);

  depot = await view(() => player.send("storageGold", { deposit: 4_000 }));
  expect([depot.gold, character.gold]).toEqual([4_000, 6_000]);
  expect((await player.ask("storageGold", { withdraw: 4_001 })).ok).toBe(false);
  expect((await player.ask("storageBuyPage", {})).ok).toBe(false);
  character.gold = 25_000;
  expect((await player.ask("storageBuyPage", {})).ok).toBe(true);
  expect([player.last("storage")!.pages, character.gold]).toEqual([3, 0]);
  await player.room.leave();
});

test("nobody pays more for a page of the depot than he has read, though another character buys one", async () => {
  const [first, rich] = await trader("Birinci");
  const second = await enterBeside("Birinci", "Ikinci");
  for (const player of [first, second]) standBy(player, "storage");
  rich.gold = hero(second).character.gold = 500_000;
  second.send("storageOpen", {});
  await until(() => second.last("storage")?.nextPagePrice === 25_000);
  expect((await first.ask("storageBuyPage", {})).ok).toBe(true);
  expect((await second.ask("storageBuyPage", {})).ok).toBe(false);
  expect([second.last("storage")!.nextPagePrice, hero(second).character.gold]).toEqual([100_000, 500_000]);
  for (const player of [first, second]) await player.room.leave();
});

test("a letter carries its gifts once, and brings them home when nobody wants them", async () => {
  const [sender, from] = await trader("Yazan");
  const [reader, to] = await trader("Okuyan");
  from.bag[0] = newItem("sword_l10", 1, { plus: 4 });
  from.bag[1] = newItem("hp_s", 2, { bound: true });
  const letter = { to: "okuyan", subject: "Selam", body: "", gold: 500, items: [from.bag[0].uid] };
  expect((await sender.ask("mailSend", letter)).ok).toBe(false);
  for (const player of [sender, reader]) standBy(player, "mailbox");
  expect((await sender.ask("mailSend", { ...letter, items: [from.bag[1].uid] })).ok).toBe(false);
  expect((await sender.ask("mailSend", { ...letter, gold: 9_950 })).ok).toBe(false);
  await reader.ask("mailOpen", {});
  const box = reader.next("mail");
  expect((await sender.ask("mailSend", letter)).ok).toBe(true);
  expect([from.bag[0], from.gold]).toEqual([null, 9_430]);

  const { id } = (await box).mails.find(({ from: name }) => name === "Yazan")!;
  expect((await sender.ask("mailTake", { id })).ok).toBe(false);
  expect((await reader.ask("mailDelete", { id })).ok).toBe(false);
  await reader.ask("mailTake", { id, index: 0 });
  expect((await reader.ask("mailTake", { id, index: 0 })).ok).toBe(false);
  expect([to.bag[0]?.plus, to.gold]).toEqual([4, 10_000]);
  expect((await reader.ask("mailReturn", { id })).ok).toBe(true);
  const [returned] = server.world.part(Mails).of(from.id);
  expect(returned).toMatchObject({ kind: "returned", gold: 500, items: [] });
  await sender.ask("mailTake", { id: returned!.id });
  expect(from.gold).toBe(9_930);

  const items = Array.from({ length: 26 }, () => newItem("sword_l1")); // a season's rewards
  server.world
    .part(Mails)
    .put(to.id, { kind: "system", from: "", senderId: null, subject: "", body: "", gold: 0, items });
  const [parcel] = server.world.part(Mails).of(to.id);
  expect((await reader.ask("mailTake", { id: parcel!.id, index: 25 })).ok).toBe(true);
  for (const player of [sender, reader]) await player.room.leave();
});

test("the shop takes Ejder Parası once; with a full bag the goods come by mail", async () => {
  const [player, character] = await trader("Zengin");
  const { account } = character;
  expect((await player.ask("premiumBuy", { productId: "yok" })).ok).toBe(false);
  character.bag.fill(newItem("sword_l1"));
  expect((await player.ask("premiumBuy", { productId: "ring_fire" })).ok).toBe(true);
  expect(server.world.part(Mails).of(character.id)[0]!.items[0]).toMatchObject({ itemId: "ring_fire", bound: true });
  expect(account.premium).toBe(4_100);
  expect((await player.ask("premiumBuy", { productId: "premium_pass" })).ok).toBe(true);
  expect((await player.ask("premiumBuy", { productId: "premium_pass" })).ok).toBe(false);
  expect(account.premium).toBe(2_900);
  expect(player.last("season")!.premium).toBe(true);
  await player.ask("premiumBuy", { productId: "vip_30" });
  expect((await player.ask("premiumBuy", { productId: "vip_30" })).ok).toBe(false);
  expect(player.last("self")!.vip).toMatchObject({ active: true, level: 1 });
  await player.room.leave();
});

test("a character sees what another one of the account has spent", async () => {
  const [spender] = await trader("Eliacik");
  const other = await enterBeside("Eliacik", "Kardesi");
  await spender.ask("premiumBuy", { productId: "ring_fire" });
  await until(() => other.last("self")!.premium === 4_100);
  for (const player of [spender, other]) await player.room.leave();
});

test("deeds count for tasks, season and achievements, and each reward is paid once", async () => {
  const [player, character] = await trader("Gayretli");
  const own = hero(player);
  expect((await player.ask("seasonClaim", { level: 1, track: "free" })).ok).toBe(false);
  for (let kill = 0; kill < 600; kill++) happened("did", own, "kill");
  for (let boss = 0; boss < 5; boss++) happened("did", own, "boss");
  await until(() => player.last("season")!.level === 1);
  expect(player.last("season")!.play).toBe(500);
  expect((await player.ask("seasonClaim", { level: 1, track: "free" })).ok).toBe(true);
  expect((await player.ask("seasonClaimAll", {})).ok).toBe(false);
  expect(character.bag[0]).toMatchObject({ itemId: "hp_m", qty: 20, bound: true });

  const claim = (type: "achievementClaim" | "dailyClaim", payload: { id: string } | { index: number }) => {
    const answer = player.next("progressResult");
    player.send(type, payload as never);
    return answer.then(({ ok }) => ok);
  };
  const gold = character.gold;
  expect(await claim("achievementClaim", { id: "ilk_kan" })).toBe(true);
  expect(await claim("achievementClaim", { id: "ilk_kan" })).toBe(false);
  expect(await claim("achievementClaim", { id: "kirim" })).toBe(false);
  expect(character.gold).toBe(gold + 200);

  standBy(player, "questNpc");
  const weekly = { index: 5 };
  expect(await claim("dailyClaim", weekly)).toBe(true);
  expect(await claim("dailyClaim", weekly)).toBe(false);
  await player.room.leave();
});

test("what was finished and not fetched is paid when the day changes, a week's task when the week does", async () => {
  const [player, character] = await trader("Unutkan");
  vi.setSystemTime(new Date("2027-02-03T12:00:00Z")); // a Wednesday
  const finish = (): void => {
    for (let kill = 0; kill < 80; kill++) happened("did", hero(player), "kill");
    for (const deed of ["boss", "boss", "boss", "stone", "quest", "ore", "ore", "ore"] as const)
      happened("did", hero(player), deed);
  };
  const paidOn = async (day: string): Promise<string[]> => {
    player.heard.progressNotice = [];
    vi.setSystemTime(new Date(`2027-02-${day}T12:00:00Z`));
    player.send("dailyView", {});
    await player.next("daily");
    return player.heard.progressNotice
      .map(({ text }) => text)
      .filter((text) => text.startsWith("Almadığın görev ödülü"));
  };
  finish();
  const { gold } = character;
  const paid = await paidOn("04");
  expect(paid.length).toBeGreaterThan(0);
  expect(paid.join()).not.toContain("boss");
  expect(character.gold).toBeGreaterThan(gold);
  expect(await paidOn("04")).toEqual([]);
  expect((await paidOn("08")).join()).toContain("3 boss kes");
  await player.room.leave();
});

test("the question about the rest waits until the player is home, and is not repeated on each map", async () => {
  const [player, character] = await trader("Yorgun");
  await player.room.leave();
  await until(() => !server.world.online.has(character.id));
  vi.setSystemTime(Date.now() + 3_600_000);
  character.returnTo = character.place;
  character.place = { mapId: "arena", channel: 0, x: 0, z: -44 };
  await player.join();
  await pass(200);
  expect(player.last("rest")).toBeUndefined();
  await player.change(() => hero(player).goHome());
  await until(() => player.last("rest"));
  await player.change(() => hero(player).travel({ mapId: "sonbahar", channel: 1, x: 0, z: 0 }));
  await pass(200);
  expect(player.last("rest")).toBeUndefined();
  await player.room.leave();
});

test("the market finds words as people type them, whatever ending the name has", async () => {
  const [player] = await trader("Arayan");
  for (const itemId of ["sword_l10", "ring_l10", "tonic_wolf", "wolf_pelt"])
    server.world.part(Market).add(0, "Satan", newItem(itemId), 100);
  for (const [typed, itemId] of [
    ["kılıç", "sword_l10"],
    ["KILIC", "sword_l10"],
    ["yüzük", "ring_l10"],
    ["kurt yüreği", "tonic_wolf"],
  ]) {
    player.send("marketSearch", { ...EVERYTHING, text: typed! });
    const { rows } = await player.next("market");
    expect([...new Set(rows.map(({ item }) => item.itemId))], typed).toEqual([itemId]);
  }
  await player.room.leave();
});

test("rest for who was away; one box a day, and a streak while no day is missed", async () => {
  const [player, character] = await trader("Sadik");
  expect((await player.ask("restCollect", { double: false })).ok).toBe(false);
  await player.room.leave();
  await until(() => !server.world.online.has(character.id));
  vi.setSystemTime(Date.now() + 20 * 3_600_000);
  await player.join();
  await until(() => player.last("rest"));
  const { ms, capMs, gold } = player.last("rest")!.view!;
  expect(ms).toBe(capMs);
  const before = character.gold;
  expect((await player.ask("restCollect", { double: true })).ok).toBe(true);
  expect((await player.ask("restCollect", { double: true })).ok).toBe(false);
  expect(character.gold).toBe(before + 2 * gold);

  for (const { daysLater, streak } of [
    { daysLater: 0, streak: 1 },
    { daysLater: 1, streak: 2 },
    { daysLater: 2, streak: 1 },
  ]) {
    vi.setSystemTime(Date.now() + daysLater * 86_400_000);
    expect((await player.ask("calendarClaim", {})).ok).toBe(true);
    expect((await player.ask("calendarClaim", {})).ok).toBe(false);
    expect(player.last("calendar")!.streak).toBe(streak);
  }
  await player.room.leave();
});

test("whoever misses the end of a season gets what was reached in it, once", async () => {
  const [player, character] = await trader("Tatilci");
  for (let kill = 0; kill < 600; kill++) happened("did", hero(player), "kill");
  for (let boss = 0; boss < 5; boss++) happened("did", hero(player), "boss");
  await until(() => player.last("season")!.level === 1);
  vi.setSystemTime(Date.now() + 61 * 86_400_000);
  await until(() => player.last("season")!.level === 0);
  player.send("seasonView", {});
  await player.next("season");
  expect(character.bag.filter((item) => item?.itemId === "hp_m")).toMatchObject([{ qty: 20, bound: true }]);
  await player.room.leave();
});
