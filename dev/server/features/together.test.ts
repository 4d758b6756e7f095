import { afterAll, beforeAll, expect, test, vi } from "vitest";
import type { WebSocket } from "ws";
import type { DuelView } from "#shared/protocol/social/duel";
import type { Player } from "../room/player";
import { strike } from "../simulation/damage";
import { raiseLevel } from "../simulation/experience";
import type { GameServer } from "../start-server";
import { newItem } from "../store/bag";
import { Friendships } from "../store/friendships";
import { Guilds } from "../store/guilds";
import { Mails } from "../store/mails";
import { Parties } from "../store/parties";
import { enter, pass, startTestServer, type TestPlayer, until } from "../test-player";

let server: GameServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());

const hero = ({ name }: TestPlayer): Player => server.world.playerNamed(name)!;

/** Two players side by side in the town, away from the monsters. */
async function pair(a: string, b: string): Promise<[TestPlayer, TestPlayer]> {
  const players = await Promise.all([enter(server, a), enter(server, b)]);
  players.forEach((player, index) => {
    Object.assign(hero(player).state, { x: 10 + index * 2, z: 14 });
  });
  return players;
}

const leave = (...players: TestPlayer[]) => Promise.all(players.map(({ room }) => room.leave()));

test("friends find each other, and a block silences everything", async () => {
  const [a, b] = await pair("Ayla", "Bora");
  expect((await a.ask("friendRequest", { name: "ayla" })).ok).toBe(false);
  await a.ask("friendRequest", { name: "bora" });
  expect((await a.ask("friendRequest", { name: "Bora" })).ok).toBe(false);
  await until(() => b.last("social")!.requests.length === 1);
  const { id } = b.last("social")!.requests[0]!;
  expect((await a.ask("friendRespond", { id, accept: true })).ok).toBe(false);
  expect((await b.ask("friendRespond", { id, accept: true })).ok).toBe(true);
  await until(() => a.last("social")!.friends[0]?.online);

  const charId = hero(b).character.id;
  expect((await a.ask("vipGift", { charId })).ok).toBe(true);
  expect(hero(b).character.account.vipUntil).toBeGreaterThan(Date.now());
  expect(hero(a).character.account.premium).toBe(3_500);

  server.world.part(Parties).add(hero(a).character.id, charId);
  await b.ask("block", { name: "Ayla" });
  a.send("chat", { text: "/g duyuyor musun" });
  a.send("emote", { id: "dans" });
  const scroll = newItem("s_announce");
  hero(a).character.bag[9] = scroll;
  a.send("announceScroll", { uid: scroll.uid, text: "Bora beni duyuyor musun" });
  const ways = ["partyChat", "emote", "playerAnnounce"] as const;
  await until(() => ways.every((way) => a.last(way)));
  expect(ways.map((way) => b.last(way))).toEqual([undefined, undefined, undefined]);
  await until(() => a.last("social")!.friends.length === 0);
  expect((await a.ask("friendRequest", { name: "Bora" })).ok).toBe(false);
  expect((await a.ask("partyInvite", { name: "Bora" })).ok).toBe(false);
  expect((await a.ask("tradeRequest", { name: "Bora" })).ok).toBe(false);
  Object.assign(hero(a).state, hero(a).room.info.mailbox);
  const insult = { to: "Bora", subject: "Beni dinle", body: "" };
  expect((await a.ask("mailSend", insult)).message).toBe("Bu oyuncuya posta gönderemezsin");
  expect((await a.ask("chat", { text: "/f Bora duyuyor musun" })).ok).toBe(false);
  await leave(a, b);
});

test("a friend who changes the map is listed as online again when he arrives", async () => {
  const [a, b] = await pair("Evdeki", "Yolcu");
  server.world.part(Friendships).befriend(hero(a).character.id, hero(b).character.id);
  await b.change(() => {
    hero(b).travel({ mapId: "sonbahar", channel: 1, x: 0, z: 0 });
    a.send("social", {}); // answered before the arrival
  });
  await until(() => a.last("social")!.friends[0]?.online);
  expect(a.last("social")!.friends[0]!.mapName).toBe("Kızılyaprak Ormanı");
  await leave(a, b);
});

test("who was given VIP while away finds a letter about it", async () => {
  const [a, b] = await pair("Gizem", "Hasan");
  const { id } = hero(b).character;
  server.world.part(Friendships).befriend(hero(a).character.id, id);
  await leave(b);
  expect((await a.ask("vipGift", { charId: id })).ok).toBe(true);
  expect(server.world.part(Mails).of(id)[0]).toMatchObject({ body: "Gizem sana 30 gün VIP hediye etti!", read: false });
  await leave(a);
});

/** Both accepted; each has 1,000 gold and only a sword in the bag. */
async function openTrade(a: TestPlayer, b: TestPlayer): Promise<void> {
  for (const player of [a, b]) {
    const { character } = hero(player);
    character.bag.fill(null);
    character.bag[0] = newItem("sword_l10", 1, { plus: player === a ? 3 : 5 });
    character.gold = 1_000;
  }
  await a.ask("tradeRequest", { name: b.name });
  await until(() => b.last("tradeEvent")?.kind === "request");
  b.send("tradeRespond", { id: (b.last("tradeEvent") as { id: number }).id, accept: true });
  await until(() => a.last("trade")?.view && b.last("trade")?.view);
}

const revOf = (player: TestPlayer) => player.last("trade")!.view!.rev;

test("a trade swaps what both have seen and confirmed, all or nothing", async () => {
  const [a, b] = await pair("Takas", "Degis");
  await openTrade(a, b);
  const [own, other] = [hero(a).character, hero(b).character];
  a.send("tradeAdd", { uid: own.bag[0]!.uid });
  await until(() => revOf(b) === 2);
  expect((await a.ask("tradeAdd", { uid: own.bag[0]!.uid })).ok).toBe(false);
  expect((await a.ask("tradeAdd", { uid: other.bag[0]!.uid })).ok).toBe(false);
  expect((await b.ask("tradeGold", { gold: 1_001 })).ok).toBe(false);
  b.send("tradeGold", { gold: 400 });
  await until(() => revOf(a) === 3);
  expect((await a.ask("tradeConfirm", { rev: 2 })).ok).toBe(false);
  expect((await a.ask("tradeConfirm", { rev: 3 })).message).toContain("az önce");
  await pass(3_050);
  b.send("tradeConfirm", { rev: 3 });
  await until(() => a.last("trade")!.view!.theirs.confirmed);

  own.bag[0]!.plus = 0; // worse than what the other side has seen
  expect((await a.ask("tradeConfirm", { rev: 3 })).ok).toBe(false);
  await until(() => revOf(b) === 4);
  expect(b.last("trade")!.view!.theirs.items).toEqual([]);
  a.send("tradeAdd", { uid: own.bag[0]!.uid });
  await until(() => revOf(b) === 5);
  other.bag.fill(newItem("sword_l1"));
  await pass(3_050);
  for (const player of [a, b]) player.send("tradeConfirm", { rev: 5 });
  await until(() => revOf(b) === 6);
  expect([own.gold, other.gold, own.bag[0]!.itemId]).toEqual([1_000, 1_000, "sword_l10"]);
  other.bag[7] = null;
  await pass(3_050);
  for (const player of [a, b]) player.send("tradeConfirm", { rev: 6 });
  await until(() => a.last("trade")!.view === null);
  expect([own.gold, other.gold, own.bag[0], other.bag[7]!.itemId]).toEqual([1_400, 600, null, "sword_l10"]);
  await leave(a, b);
});

test.each([
  { ask: "tradeRequest", respond: "tradeRespond", event: "tradeEvent", one: "Alan", other: "Veren" },
  { ask: "duelRequest", respond: "duelRespond", event: "duelEvent", one: "Atakli", other: "Siperde" },
  { ask: "partyInvite", respond: "partyRespond", event: "partyEvent", one: "Kankasi", other: "Ahretlik" },
] as const)("when both send a $ask at once, one answer is enough", async ({ ask, respond, event, one, other }) => {
  const [a, b] = await pair(one, other);
  a.send(ask, { name: other });
  b.send(ask, { name: one });
  await until(() => a.last(event) && b.last(event));
  b.send(respond, { id: (b.last(event) as { id: number }).id, accept: true });
  await until(() => a.heard[event]!.some(({ kind }) => kind.endsWith("End")));
  await pass(31_000, 1_000);
  for (const { heard } of [a, b]) expect(JSON.stringify(heard[event])).not.toContain("cevap vermedi");
  await leave(a, b);
});

test.each([
  { ask: "tradeRequest", event: "tradeEvent", one: "Sabirsiz", other: "Yuklenen" },
  { ask: "duelRequest", event: "duelEvent", one: "Atilgan", other: "Gelen" },
] as const)("a $ask to a player whose page still loads is sent again when it is ready", async (about) => {
  const [a, b] = await pair(about.one, about.other);
  await a.ask(about.ask, { name: about.other });
  b.heard = {};
  b.send("hintsView", {}); // the page is ready
  await until(() => b.last(about.event)?.kind === "request");
  await leave(a, b);
});

test("an invitation ends when whoever has invited joins somebody else's party", async () => {
  const [guest, stranger] = await pair("Gezgin", "Yabanci");
  const leader = await enter(server, "Onder");
  await guest.ask("partyInvite", { name: "Yabanci" });
  await until(() => stranger.last("partyEvent")?.kind === "invite");
  const { id } = stranger.last("partyEvent") as { id: number };
  const parties = server.world.part(Parties);
  parties.add(hero(leader).character.id, hero(guest).character.id);
  expect((await stranger.ask("partyRespond", { id, accept: true })).ok).toBe(false);
  expect(parties.of(hero(guest).character.id)!.members).toHaveLength(2);
  await leave(guest, stranger, leader);
});

test("a duel hurts only its two, ends with a point of health, and is counted", async () => {
  const [a, b] = await pair("Yigit", "Rakip");
  const [own, other] = [hero(a), hero(b)];
  const fight = async (): Promise<DuelView> => {
    await a.ask("duelRequest", { name: "Rakip" });
    await until(() => b.last("duelEvent")?.kind === "request");
    b.send("duelRespond", { id: (b.last("duelEvent") as { id: number }).id, accept: true });
    await until(() => a.last("duel")?.view);
    return a.last("duel")!.view!;
  };
  own.state.hp = 20;
  const { countdownMs, opponentId } = await fight();
  expect([own.state.hp, opponentId]).toEqual([own.state.maxHp, other.id]);
  expect((await b.ask("tradeRequest", { name: "Yigit" })).ok).toBe(false);
  await pass(countdownMs + 50);
  own.state.hp = 1;
  expect(await a.ask("usePotion", { itemId: "hp_s" })).toMatchObject({ ok: true, cooldownMs: 4_000 });
  strike(own.room, own, other, { amount: 1e6 });
  await until(() => b.last("duel")!.view === null);
  expect([other.state.dead, other.state.hp]).toEqual([false, 1]);
  expect(b.last("duelEvent")).toMatchObject({ kind: "end", verdict: "lose" });
  expect([own.character.duel, other.character.duel]).toEqual([
    { wins: 1, losses: 0 },
    { wins: 0, losses: 1 },
  ]);

  b.heard.duelEvent = [];
  await fight();
  await a.ask("chat", { text: "/yok" });
  await pass(450);
  a.send("chat", { text: "/teslim" });
  await until(() => b.last("duelEvent")?.kind === "end");
  expect(other.character.duel.wins).toBe(1);
  await leave(a, b);
});

test("the wheel is free once a day, and pays for looks that are owned already, also by mail", async () => {
  const player = await enter(server, "Sansli");
  const { character } = hero(player);
  const spin = (payload: Parameters<typeof player.send<"wheelSpin">>[1]) => {
    const result = player.next("wheelResult");
    player.send("wheelSpin", payload);
    return result;
  };
  const lucky = vi.spyOn(Math, "random").mockReturnValue(0); // the wheel stops at potions
  expect((await spin({ count: 1, pay: "ticket" })).ok).toBe(false);
  expect((await spin({ count: 1, pay: "free" })).ok).toBe(true);
  expect((await spin({ count: 1, pay: "free" })).ok).toBe(false);
  lucky.mockReturnValue(0.9979); // the wheel stops at the look
  character.account.premium = 1_000;
  character.bag = character.bag.map(() => newItem("sword_l1"));
  expect((await spin({ count: 10, pay: "ep" })).results!.map(({ refund }) => refund)).toEqual([
    0,
    ...Array(9).fill(600),
  ]);
  expect(character.account.premium).toBe(100 + 9 * 600);
  character.bag.fill(null);
  lucky.mockReturnValue(0);
  for (let spins = 0; spins < 4; spins++) await spin({ count: 10, pay: "ep" });
  expect(player.last("wheelResult")!.results!.filter(({ pity }) => pity)).toHaveLength(1);
  lucky.mockRestore();
  await player.room.leave();
});

test("a guild keeps its bank, its ranks and its doors", async () => {
  const [leader, member] = await pair("Bey", "Yoldas");
  const [bey, yoldas] = [hero(leader).character, hero(member).character];
  const told = ({ heard }: TestPlayer) => heard.guildEvent?.map((event) => "text" in event && event.text) ?? [];
  expect((await leader.ask("guildCreate", { name: "Gök Börü" })).ok).toBe(false);
  raiseLevel(bey, 5);
  bey.gold = 20_000;
  expect((await leader.ask("guildCreate", { name: "<b>x</b>" })).ok).toBe(false);
  expect((await leader.ask("guildCreate", { name: "Gök Börü" })).ok).toBe(true);
  expect(bey.gold).toBe(19_000);
  await member.ask("guildApply", { name: "gök börü" });
  expect((await member.ask("guildDecide", { id: yoldas.id, accept: true })).ok).toBe(false);
  expect((await leader.ask("guildDecide", { id: yoldas.id, accept: true })).ok).toBe(true);
  await until(() => member.last("guild")!.view?.members.length === 2 && leader.me.guild === "Gök Börü");
  await until(
    () => told(leader).includes("Yoldas loncaya başvurdu") && told(member).includes("Gök Börü loncasına katıldın"),
  );

  bey.bag[9] = newItem("sword_l10");
  await leader.ask("guildDeposit", { gold: 9_000 });
  await leader.ask("guildDeposit", { uid: bey.bag[9].uid });
  const { bank } = leader.last("guild")!.view!;
  expect((await member.ask("guildWithdraw", { gold: 5_001 })).ok).toBe(false);
  expect((await member.ask("guildWithdraw", { gold: 5_000 })).ok).toBe(true);
  expect((await member.ask("guildWithdraw", { gold: 1 })).ok).toBe(false);
  expect((await member.ask("guildWithdraw", { id: bank[0]!.id })).ok).toBe(true);
  expect((await leader.ask("guildWithdraw", { id: bank[0]!.id })).ok).toBe(false);

  expect((await member.ask("guildKick", { id: bey.id })).ok).toBe(false);
  expect((await leader.ask("guildLeave", {})).ok).toBe(false);
  expect((await leader.ask("guildKick", { id: yoldas.id })).ok).toBe(true);
  await until(() => member.last("guild")!.view === null && told(member).includes("Loncadan çıkarıldın"));
  expect((await member.ask("guildApply", { name: "Gök Börü" })).ok).toBe(true); // whoever is thrown out need not wait
  expect((await leader.ask("guildLeave", {})).ok).toBe(true);
  expect((await leader.ask("guildCreate", { name: "Ak Börü" })).ok).toBe(false);
  expect(bey.gold).toBe(19_000 - 9_000 + 4_000);
  await leave(leader, member);
});

test("an application ends when the player founds a guild or is taken into another one", async () => {
  const [leader, founder] = await pair("Bekleyen", "Kuran");
  const guest = await enter(server, "Basvuran");
  server.world.part(Guilds).found("Eski Ocak", hero(leader).character.id);
  const isLeft = (count: number) => until(() => leader.last("guild")!.view?.applications.length === count);
  for (const player of [founder, guest]) await player.ask("guildApply", { name: "Eski Ocak" });
  await isLeft(2);
  Object.assign(hero(founder).character, { level: 5, gold: 1_000 });
  await founder.ask("guildCreate", { name: "Yeni Ocak" });
  await isLeft(1);
  await guest.ask("guildApply", { name: "Yeni Ocak" });
  await founder.ask("guildDecide", { id: hero(guest).character.id, accept: true });
  await isLeft(0);
  await leave(leader, founder, guest);
});

test("an invitation outlives the moment in which the guild is full", async () => {
  const [leader, guest] = await pair("Evsahibi", "Konuk");
  const guilds = server.world.part(Guilds);
  const guild = guilds.found("Dolu Ev", hero(leader).character.id);
  await leader.ask("guildInvite", { name: "Konuk" });
  const others = Array.from({ length: 17 }, (_, index) => -1 - index);
  for (const other of others) guilds.join(guild, other);
  const answer = { guildId: guild.id, accept: true };
  expect((await guest.ask("guildRespond", answer)).ok).toBe(false);
  guilds.leave(others[0]!);
  expect((await guest.ask("guildRespond", answer)).ok).toBe(true);
  await leave(leader, guest);
});

test("a guild and its gold outlive the account of its leader", async () => {
  const [leader, member] = await pair("Kurucu", "Miras");
  const [founder, heir] = [hero(leader).character, hero(member).character];
  const guilds = server.world.part(Guilds);
  const guild = guilds.found("Miras", founder.id);
  guilds.join(guild, heir.id);
  guild.gold = 7_000;
  const before = heir.gold;
  founder.account.deletionDueAt = Date.now();
  server.world.tidy();
  await until(() => member.last("guild")!.view?.members.length === 1);
  expect((await member.ask("guildLeave", {})).ok).toBe(true);
  expect(heir.gold).toBe(before + 7_000);
  await leave(member);
});

test("rankings show the strongest, but not what somebody hides", async () => {
  const player = await enter(server, "Gizli");
  server.world.change("Gizli", (character) => {
    raiseLevel(character, 80);
    character.attrs.str = 900;
  });
  player.send("rankings", {});
  await until(() => player.last("rankings")?.power[0]?.name === "Gizli");
  player.send("profileSet", { sgHidden: true }); // works at once, though rankings are sorted only now and then
  await until(() => player.last("profile")?.sgHidden);
  player.send("rankings", {});
  await player.next("rankings");
  const { power, me, firstLook } = player.last("rankings")!;
  expect([power[0], me?.rank, firstLook?.cls]).toEqual([
    expect.objectContaining({ name: "Gizli", power: null, rank: 1 }),
    1,
    "warrior",
  ]);
  player.send("rankingInspect", { charId: power[0]!.charId });
  await until(() => player.last("inspect"));
  expect(player.last("inspect")).toMatchObject({ playerId: `rank:${power[0]!.charId}`, hidden: true, items: [] });
  player.send("leaderboards", {});
  await until(() => player.last("leaderboards"));
  expect(player.last("leaderboards")!.boards[0]!.me).toMatchObject({ rank: 1, value: 80 });
  player.send("profileSet", { flag: "tr" });
  await until(() => player.me.flag === "tr");
  player.send("profileSet", { flag: "az" });
  await until(() => player.heard.profile!.length === 4);
  expect(player.last("profile")!.flag).toBe("tr");
  await player.room.leave();
});

/** The line breaks; what happens meanwhile does not reach the player. */
async function away(player: TestPlayer, meanwhile: () => void): Promise<void> {
  player.room.reconnection.minUptime = 0;
  const back = vi.fn();
  player.room.onReconnect(back);
  (hero(player).client.ref as unknown as WebSocket).terminate();
  await until(() => hero(player).isLost);
  player.heard = {};
  meanwhile();
  await until(() => back.mock.calls.length > 0 && player.last("channelCast"));
}

test("who comes back after a broken line hears which trade, duel and work there still is", async () => {
  const [a, b] = await pair("Kopan", "Kalan");
  await openTrade(a, b);
  await away(a, () => b.send("tradeGold", { gold: 70 }));
  expect(a.last("trade")!.view).toMatchObject({ partnerName: "Kalan", theirs: { gold: 70 } });
  expect([a.last("duel"), a.last("travelCast")]).toEqual([{ view: null }, { kind: "end" }]);
  await away(a, () => b.send("tradeCancel", {}));
  expect(a.last("trade")).toEqual({ view: null });

  b.send("duelRequest", { name: "Kopan" });
  await until(() => a.last("duelEvent"));
  a.send("duelRespond", { id: (a.last("duelEvent") as { id: number }).id, accept: true });
  await until(() => a.last("duel")?.view);
  const { countdownMs } = a.last("duel")!.view!;
  await away(a, () => {});
  expect(a.last("duel")!.view!.countdownMs).toBeLessThan(countdownMs);
  await away(a, () => b.send("chat", { text: "/teslim" }));
  expect(a.last("duel")).toEqual({ view: null });
  await leave(a, b);
});
