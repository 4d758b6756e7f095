// @vitest-environment happy-dom
/** The line stalls or breaks while requests are under way: nothing may happen twice, or to another item. */
import "./server-habits"; // before the server
import type { EventEmitter } from "node:events";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import type { RunningSession } from "#session/session-state";
import type { ItemInstance } from "#shared/protocol/items";
import { mapOf } from "../server/content/maps/maps";
import type { Player } from "../server/room/player";
import type { GameServer } from "../server/start-server";
import { newItem, putIntoBag } from "../server/store/bag";
import { Friendships } from "../server/store/friendships";
import { Guilds } from "../server/store/guilds";
import { Mails } from "../server/store/mails";
import { Parties } from "../server/store/parties";
import { startTestServer } from "../server/test-player";
import { BadLine, type Way } from "./bad-line";
import { fill, holdKey, isSeen, press, releaseKey } from "./page-hands";
import { habits } from "./server-habits";
import { pass, until } from "./virtual-time";
import { newcomer, playWholeClient } from "./whole-client";

let server: GameServer;
let line: BadLine;
let session: RunningSession;
let player: Player;
let token: string;
beforeAll(async () => {
  server = await startTestServer();
  line = BadLine.to(server);
  const { character, ...account } = await newcomer(server, "Ayla");
  ({ token } = account);
  Object.assign(character, { level: 20, gold: 50_000, statPoints: 5 });
  character.account.premium = 5_000;
  ({ session } = await playWholeClient(line.url, token));
  player = server.world.playerNamed("Ayla")!;
  player.protected = true;
  server.world.part(Guilds).found("Sağlamlar", character.id);
  const friend = await newcomer(server, "Burak");
  server.world.part(Friendships).befriend(character.id, friend.character.id);
  await pass(3000); // the room client reconnects only to a room that it has been in for some time
});
afterAll(async () => {
  line.close();
  await server.stop();
});
beforeEach(async () => {
  Object.assign(line.delay, { up: 0, down: 0 });
  while (session.parts.ui.escape());
  session.parts.mail.escape();
  session.parts.guild.escape();
  session.parts.social.closeWindow();
  session.parts.character.close();
  await pass(500);
});

const countOf = (text: string) => (document.body.textContent ?? "").split(text).length - 1;
const gold = () => player.character.gold;

async function walkTo(place: "merchant" | "mailbox" | "storage"): Promise<void> {
  const { x, z } = player.room.info[place]!;
  Object.assign(player.state, { x: x + 1, z: z + 1 });
  await pass(500);
}
async function fillBag(...items: ItemInstance[]): Promise<void> {
  player.character.bag.fill(null);
  for (const item of items) putIntoBag(player.character, item);
  player.refresh();
  await pass(200);
}

test("what is sold while the bag is being sorted is what was pressed", async () => {
  const sword = { ...newItem("sword_l1"), plus: 9, rarity: "epic" } as ItemInstance;
  const pelt = newItem("wolf_pelt", 5);
  await fillBag(pelt, sword);
  await walkTo("merchant");
  session.parts.ui.interact();
  await pass(100);
  Object.assign(line.delay, { up: 150, down: 150 });
  press(".inv-sort");
  await pass(100);
  press(`.inventory [data-uid="${pelt.uid}"]`, "", "contextmenu");
  await pass(1500);
  expect(player.character.bag.flatMap((item) => item?.uid ?? [])).toEqual([sword.uid]);
});

interface Payment {
  what: string;
  open(): Promise<void>;
  press(): void;
  have(): number;
  price: number;
  look: string;
}
const PAYMENTS: Payment[] = [
  {
    what: "a letter with gold",
    async open() {
      await walkTo("mailbox");
      session.parts.mail.toggle("send");
      await pass(200);
      fill(".ml-form [placeholder='Alıcının adı']", "Burak");
      fill(".ml-form [placeholder='Konu']", "Borcum");
      fill(".ml-form .gd-gold", "5000");
    },
    press() {
      press(".ml-parcel .ok");
      press(".dialog-yes");
    },
    have: gold,
    price: 5_050,
    look: "postan gitmiş olabilir",
  },
  {
    what: "a VIP gift",
    async open() {
      session.parts.social.toggleFriends();
    },
    press() {
      press(".fr-vip");
      press(".dialog-yes");
    },
    have: () => player.character.account.premium,
    price: 1_500,
    look: "VIP hediyen gitmiş olabilir",
  },
  {
    what: "gold for the guild",
    async open() {
      session.parts.guild.guild.toggle();
      await pass(200);
      press(".guild-win .gw-tab:nth-child(2)");
      fill(".guild-win .gd-gold", "600");
    },
    press: () => press(".guild-win .gd-page .ok"),
    have: gold,
    price: 600,
    look: "lonca kasasına",
  },
  {
    what: "a spin of the wheel",
    async open() {
      await fillBag(newItem("s_wheel_ticket", 5));
      session.parts.ui.toggleShop();
      press(".ps-tab-extra");
    },
    press: () => press(".wh-btn.ticket"),
    have: () => player.character.bag[0]?.qty ?? 0,
    price: 1,
    look: "çark dönmüş olabilir",
  },
  {
    what: "a point for the arm",
    async open() {
      session.parts.character.toggle("stats");
    },
    press: () => press(".points-panel.stats .pp-add"),
    have: () => player.character.statPoints,
    price: 1,
    look: "nitelik ve beceri puanlarına",
  },
];

/** When the line breaks, relative to the press. */
const BREAKS = {
  before: { paid: 1, isTold: false },
  "on the way to the server": { paid: 0, isTold: true },
  "on the way back": { paid: 1, isTold: true },
};

test.each(
  PAYMENTS.flatMap((payment) =>
    Object.entries(BREAKS).map(([moment, outcome]) => ({ ...payment, moment, ...outcome })),
  ),
)("$what, the line breaks $moment", async ({ open, press, have, price, look, moment, paid, isTold }) => {
  await open();
  await pass(200);
  const before = have();
  const heard = countOf(look);
  if (moment === "before") line.cut();
  if (moment === "on the way to the server") line.delay.up = 300;
  if (moment === "on the way back") line.delay.down = 300;
  await pass(100);
  press();
  if (moment === "on the way back") await until(() => have() < before);
  line.cut();
  await pass(1000);
  Object.assign(line.delay, { up: 0, down: 0 });
  line.mend();
  await pass(5000);
  expect({ paid: (before - have()) / price, isTold: countOf(look) > heard }).toEqual({ paid, isTold });
});

const turn = () => (session.world.camera.camera.alpha += 0.1);

test.each<{ who: string; act(tick: number): void; dead: Way[] }>([
  { who: "runs, turns and strikes on while the line is silent", act: turn, dead: ["up", "down"] },
  { who: "does so while only the way to the server is dead", act: turn, dead: ["up"] },
  {
    who: "strikes again and again while the line is silent",
    act: (tick) => (tick % 2 === 0 ? holdKey : releaseKey)("Space"),
    dead: ["up", "down"],
  },
])("whoever $who for eight seconds floods no server, and stops", async ({ act, dead }) => {
  for (const key of ["KeyW", "Space"]) holdKey(key);
  await pass(500);
  expect([player.direction.z !== 0, player.attackHeld]).toEqual([true, true]);
  line.stall(...dead);
  for (let tick = 0; tick < 160; tick++) {
    act(tick);
    await pass(50);
  }
  for (const key of ["KeyW", "Space"]) releaseKey(key);
  const arrived = vi.fn();
  (player.client.ref as unknown as EventEmitter).on("message", arrived);
  line.mend();
  await pass(1000);
  expect(arrived.mock.calls.length).toBeLessThan(40);
  expect([player.direction, player.attackHeld]).toEqual([{ x: 0, z: 0 }, false]);
});

test("a potion can be drunk as soon as the line is back", async () => {
  await fillBag(newItem("hp_s", 10));
  const potions = () => player.character.bag[0]?.qty;
  player.state.hp = 1;
  line.delay.down = 300;
  session.parts.ui.useQuick("hp");
  await until(() => potions() === 9);
  line.cut();
  await pass(2000);
  line.delay.down = 0;
  line.mend();
  await until(() => !session.connection.isDown);
  player.state.hp = 1;
  session.parts.ui.useQuick("hp");
  await until(() => potions() === 8, 500);
});

test("whoever presses the horse's key on a broken line sits as before when it is back", async () => {
  player.character.mount.owned = true;
  player.changed();
  await until(() => session.self?.mount?.owned);
  line.cut();
  await until(() => session.connection.isDown);
  session.world.input.press("mount");
  line.mend();
  await until(() => !session.connection.isDown);
  await pass(3000);
  expect(player.state.mounted).toBe(false);
});

test("the horse comes to who presses its key once more, because the line is slow", async () => {
  await pass(500);
  Object.assign(line.delay, { up: 200, down: 200 });
  for (let press = 0; press < 2; press++) {
    session.world.input.press("mount");
    await pass(250);
  }
  await until(() => player.state.mounted);
  session.world.input.press("mount");
  await until(() => !player.state.mounted);
});

test("a window that waits for what got lost is filled when the line is back", async () => {
  line.delay.down = 300;
  session.parts.guild.rankings.toggle();
  await pass(200);
  line.cut();
  line.delay.down = 0;
  line.mend();
  await until(() => isSeen(".rk-name"), 10_000);
  session.parts.guild.rankings.close();
});

test("a friend's request, a letter and a new guild member that came on the dead line are not overlooked", async () => {
  const { character } = await newcomer(server, "Elif");
  const areCalled = () => [
    ...["[data-btn=friends]", ".mail-hud"].map((button) => isSeen(`${button}[data-badge]`)),
    session.parts.guild.mine()?.members.has("Elif"),
  ];
  expect(areCalled()).toEqual([false, false, false]);
  line.cut();
  const guilds = server.world.part(Guilds);
  guilds.join(guilds.of(player.character.id)!, character.id);
  server.world.part(Friendships).ask(character.id, player.character.id);
  const letter = { kind: "player", from: "Elif", senderId: character.id, subject: "Selam", body: "", gold: 0 } as const;
  server.world.part(Mails).put(player.character.id, { ...letter, items: [] });
  line.mend();
  await until(() => areCalled().every(Boolean), 10_000);
});

test("all that is put into the depot during a break gets there, and the open window shows it", async () => {
  const things = Array.from({ length: 9 }, () => newItem("sword_l1"));
  await fillBag(...things);
  await walkTo("storage");
  session.parts.ui.interact();
  await pass(200);
  line.delay.down = 300;
  press(`.inventory [data-uid="${things[0]!.uid}"]`, "", "contextmenu");
  await until(() => player.character.bag[0] === null);
  line.cut();
  await pass(300);
  for (const { uid } of things.slice(1)) press(`.inventory [data-uid="${uid}"]`, "", "contextmenu");
  press(".inventory .inv-sort");
  Object.assign(line.delay, { up: 0, down: 0 });
  line.mend();
  await pass(5000);
  expect(player.character.bag.every((item) => item === null)).toBe(true);
  expect(document.querySelectorAll(".st-slot.filled")).toHaveLength(9);
});

test.each([
  { moment: "the server's answer", after: 500 },
  { moment: "the server hears of it", after: 700 },
])("who changes the network again on the way back, before $moment, is soon there", async ({ after }) => {
  Object.assign(line.delay, { up: 200, down: 200 });
  line.change();
  await until(() => session.connection.isDown);
  await pass(after);
  player.send("whisper", { dir: "in", name: "Burak", text: `Selam ${after}` });
  line.change();
  await pass(3000);
  expect(session.connection.isDown || session.ended).toBe(false);
  expect(countOf(`Selam ${after}`)).toBe(1);
});

test("a player who has to enter anew hears of it there", async () => {
  await PAYMENTS[0]!.open();
  await pass(200);
  line.delay.up = 300;
  PAYMENTS[0]!.press();
  line.cut();
  await until(() => document.body.textContent?.includes("Bağlantı koptu"), 120_000);
  line.delay.up = 0;
  line.mend();
  const heard = countOf(PAYMENTS[0]!.look);
  ({ session } = await playWholeClient(line.url, token));
  await until(() => countOf(PAYMENTS[0]!.look) > heard, 60_000);
});

test("whoever loads the page anew because nothing happens hears there what was not answered", async () => {
  await PAYMENTS[0]!.open();
  await pass(200);
  line.stall("up", "down");
  PAYMENTS[0]!.press();
  await pass(3000);
  window.dispatchEvent(new Event("pagehide"));
  session.ended = true;
  line.mend();
  ({ session } = await playWholeClient(line.url, token));
  await until(() => session.parts.hud.root.textContent.includes(PAYMENTS[0]!.look), 10_000);
});

test.each([
  {
    what: "a trade that ended",
    before() {
      const sides = {
        mine: { items: [], gold: 0, confirmed: false },
        theirs: { items: [], gold: 0, confirmed: false },
      };
      player.send("trade", { view: { partnerName: "Burak", rev: 1, lockMs: 0, leftMs: 60_000, ...sides } });
    },
    meanwhile() {},
  },
  {
    what: "a party that began",
    before() {},
    meanwhile() {
      server.world.part(Parties).add(player.character.id, server.world.characters.byName("Burak")!.id);
    },
  },
])("$what on a dead line is no secret to the page, though nobody tells of it again", async ({ before, meanwhile }) => {
  const client = await playWholeClient(line.url, token);
  ({ session } = client);
  player = server.world.playerNamed("Ayla")!;
  await pass(3000);
  habits.repeats = false;
  before();
  await pass(1000);
  line.cut();
  await pass(500);
  meanwhile();
  line.mend();
  await until(() => client.wantsReload());
  habits.repeats = true;
});

test.each([
  {
    who: "has travelled",
    ask: () => session.send("useItem", { uid: "scroll" }), // has no answer: the player just travels
    go: async () => player.travel({ mapId: "col", channel: 1, x: 0, z: 0 }),
  },
  {
    who: "comes back from the characters",
    ask: () => session.send("chat", { text: "/ayril" }), // has no answer: the player just leaves the party
    async go() {
      const { leaveWorld } = await import("#session/connection/leave-world");
      void leaveWorld(session, "characters", { confirm: async () => true, refuse() {} });
    },
  },
])("whoever $who does not read that something was not answered", async ({ ask, go }) => {
  ({ session } = await playWholeClient(line.url, token));
  player = server.world.playerNamed("Ayla")!;
  vi.spyOn(player, "send").mockImplementation(() => {});
  ask();
  await pass(2000);
  vi.restoreAllMocks();
  await go();
  await until(() => session.ended);
  await pass(1000);
  const { returnScreenStore } = await import("#platform/server/session-stores");
  returnScreenStore.take();
  ({ session } = await playWholeClient(line.url, token));
  await pass(500);
  expect(countOf("cevabı gelmedi")).toBe(0);
});

test("who leaves while the line is broken is not left standing there when it is back", async () => {
  await pass(3000);
  line.cut();
  await pass(1000);
  const { leaveWorld } = await import("#session/connection/leave-world");
  void leaveWorld(session, "characters", { confirm: async () => true, refuse() {} });
  await pass(5000);
  line.mend();
  await until(() => !server.world.playerNamed("Ayla"));
});

test("who is sent to another map while the world is built reads its name", async () => {
  const { character, token } = await newcomer(server, "Cemre");
  const { lastMapStore } = await import("#platform/server/session-stores");
  const travel = () => server.world.playerNamed(character.name)!.travel({ mapId: "col", channel: 1, x: 0, z: 0 });
  vi.spyOn(lastMapStore, "set").mockImplementationOnce(travel); // the room's state is there, but no window yet
  await expect(playWholeClient(line.url, token)).rejects.toThrow("Sent away");
  const overlay = await until(() => {
    const { textContent } = document.body;
    return textContent?.includes("Işınlanıyor") && textContent;
  }, 60_000);
  expect(overlay).toContain(mapOf("col").name);
});

test("who is thrown out in the moment of entering does not wait for the world for ever", async () => {
  const { character, token } = await newcomer(server, "Deniz");
  const page = await import("#platform/page/error-reports");
  const throwOut = () => server.world.playerNamed(character.name)!.kick("Karakterin başka bir yerden oyuna girdi");
  Object.defineProperty(page.pageFacts, "bootStage", { set: (stage) => stage === "grafik" && throwOut() });
  await expect(playWholeClient(line.url, token)).rejects.toThrow("Sent away");
  expect(document.body.textContent).toContain("Yeniden bağlan");
});
