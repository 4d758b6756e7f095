import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { countItem } from "#shared/items/bag";
import type { Player } from "../room/player";
import type { GameServer } from "../start-server";
import { newItem } from "../store/bag";
import { HuntingDays } from "../store/hunting-days";
import { Mails } from "../store/mails";
import { Market } from "../store/market";
import { nextMidnight } from "../store/turkish-days";
import { enter, pass, startTestServer, type TestPlayer, until } from "../test-player";

let server: GameServer;
let player: TestPlayer;
let own: Player;
beforeAll(async () => {
  server = await startTestServer();
  player = await enter(server, "Sabaha");
  own = server.world.playerNamed("Sabaha")!;
});
afterAll(() => server.stop());

/** Nobody presses anything meanwhile. */
async function sleepPastMidnight(): Promise<void> {
  vi.setSystemTime(nextMidnight(Date.now()) - 1_000);
  await pass(500);
  player.heard = {};
  await pass(2_500);
}

function huntAllDay(): void {
  const days = own.world.part(HuntingDays);
  const { account } = own.character;
  days.spend(account, days.budgetMs(account), Date.now());
}

test("whoever hunted all day may hunt again at midnight, and after paying for more", async () => {
  huntAllDay();
  expect(await player.ask("autoHuntStart", { settings: player.last("autoHunt")!.settings })).toMatchObject({
    ok: false,
  });
  await sleepPastMidnight();
  expect(player.last("autoHunt")).toMatchObject({ allowed: true, usedMs: 0 });

  huntAllDay();
  player.heard = {};
  await player.ask("premiumBuy", { productId: "vip_30" });
  await pass(1_500);
  expect(player.last("autoHunt")).toMatchObject({ allowed: true, vipLevel: 1 });
});

test("the next box, tasks and free spin are there at midnight", async () => {
  await player.ask("calendarClaim", {});
  player.send("wheelSpin", { count: 1, pay: "free" });
  await sleepPastMidnight();
  expect(player.last("calendar")).toMatchObject({ claimedToday: false, streak: 1 });
  expect(player.last("daily")!.dayMs).toBeGreaterThan(86_000_000);
  expect(player.last("wheel")).toMatchObject({ freeLeft: 1 });
});

test("VIP says that it has ended, and closes what it had opened", async () => {
  own.character.account.vipUntil = Date.now() + 1_000;
  await pass(900);
  player.heard = {};
  await pass(1_500);
  expect(player.last("self")!.vip?.active).toBe(false);
  expect(player.last("progressNotice")!.text).toContain("VIP");
  expect(player.last("autoHunt")).toMatchObject({ budgetMs: 4 * 3_600_000 });
});

test("what came into the market's box while its owner was away is told once", async () => {
  const seller = await enter(server, "Satici");
  const { character } = server.world.playerNamed(seller.name)!;
  await seller.room.leave();
  await until(() => !server.world.online.has(character.id));
  server.world.part(Market).putIntoBox(character.id, { text: "Satıldı", gold: 70 });
  await seller.join();
  await until(() => seller.last("marketEvent")?.box === 1);
  const away = { mapId: "sonbahar", channel: 1, x: 0, z: 0 };
  await seller.change(() => server.world.online.get(character.id)!.travel(away));
  await pass(200);
  expect(seller.last("marketEvent")).toBeUndefined();

  const letter = { kind: "system", from: "Zevra", senderId: null, subject: "Ödül", body: "", gold: 30 } as const;
  server.world.part(Mails).put(character.id, { ...letter, items: [newItem("blessing")] });
  vi.setSystemTime(Date.now() + 8 * 86_400_000);
  await until(() => seller.heard.marketEvent?.some(({ text, box }) => text.includes("Ödül") && box === 3), 15_000);
});

test("a streak that never breaks is rewarded in every four weeks", async () => {
  const stones = () => countItem(own.character.bag, "mastery_stone");
  const found: number[] = [];
  for (let day = 0; day < 58; day++) {
    own.character.bag.fill(null, 1);
    vi.setSystemTime(Date.now() + 86_400_000);
    await player.ask("calendarClaim", {});
    if (stones() > 0) found.push(player.last("calendar")!.streak);
  }
  expect(found).toEqual([28, 56]);
});
