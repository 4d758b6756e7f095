// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { testRequests } from "#platform/server/test-requests";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { SelfView } from "#shared/protocol/self-view";
import type { GuildRole, GuildState, GuildView } from "#shared/protocol/social/guild";
import type { GuildWarInfo } from "#shared/protocol/social/guild-war";
import { GameWindow } from "#ui/frame/game-window";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { GuildController } from "./guild-controller";
import { guildLogText, guildMemberActions, guildRejoinLockText, guildXpFraction } from "./guild-texts";

const member = (id: number, name: string, rank: GuildRole): GuildView["members"][number] => ({
  id,
  name,
  cls: "mage",
  level: 9,
  flag: "",
  rank,
  contribution: 1_200,
  online: true,
  mapName: "Ova",
});
const item = (uid: string, change = {}) => ({
  uid,
  itemId: "ore",
  qty: 1,
  plus: 0,
  rarity: null,
  bonuses: [],
  ...change,
});
const guildOf = (change: Partial<GuildView> = {}): GuildView => ({
  name: "Kurtlar",
  level: 3,
  xp: 150,
  levelXp: 100,
  nextXp: 300,
  xpBonusPercent: 2.5,
  members: [member(1, "Ada", "leader"), member(2, "Bora", "member")],
  memberCap: 20,
  myRank: "leader",
  applications: [],
  bankGold: 500,
  bank: [{ id: 70, item: item("x") }],
  bankSlots: 20,
  dailyLeft: null,
  quests: [],
  log: [],
  ...change,
});
const stateOf = (view: GuildView | null, invites: GuildState["invites"] = []): GuildState => ({
  view,
  invites,
  now: 0,
  cooldownUntil: 0,
  createLevel: 5,
  createGold: 1_000,
});

const send = vi.fn();
const onGuildChange = vi.fn();
const el = <T extends HTMLElement = HTMLElement>(selector: string) => document.querySelector<T>(selector)!;
const press = (label: string, within = "") =>
  [...document.querySelectorAll<HTMLElement>(`${within} button`)]
    .find((b) => b.textContent?.startsWith(label))!
    .click();

let guild: GuildController;
beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  document.body.replaceChildren();
  guild = new GuildController({
    host: document.body,
    promptsHost: document.body,
    map: {
      items: { ore: { name: "Cevher", slot: "material" }, sword: { name: "Kılıç", slot: "weapon" } },
      bonuses: [],
      rules: {},
    } as unknown as MapInfo,
    tooltip: { attach: vi.fn(), hide: vi.fn() } as unknown as ItemTooltip,
    ...testRequests(send),
    serverNow: Date.now,
    chat: { addSystem: vi.fn(), addGuild: vi.fn() },
    hud: { notice: vi.fn() },
    onGuildChange,
    options: new GameWindow(document.body, "options-window", "Ayarlar", null),
    inspectRanked: vi.fn(),
  });
});
afterEach(() => {
  vi.useRealTimers();
});

test("an invitation stands at least a second and goes with the first guild", () => {
  const invite = { kind: "invite" as const, guildName: "Kurtlar", from: "Ada" };
  guild.onEvent({ ...invite, guildId: 1, ms: 200 });
  guild.onEvent({ ...invite, guildId: 2, ms: 60_000 });
  vi.advanceTimersByTime(900);
  expect(document.querySelectorAll(".guild-invite")).toHaveLength(2);
  vi.advanceTimersByTime(200);
  expect(document.querySelectorAll(".guild-invite")).toHaveLength(1);
  guild.onState(stateOf(guildOf()));
  guild.onState(stateOf(guildOf({ xp: 160 })));
  expect(document.querySelector(".guild-invite")).toBeNull();
  expect(onGuildChange).toHaveBeenCalledOnce();
});

test("the wait for another guild runs while the window is open", () => {
  guild.guild.open();
  guild.onState({ ...stateOf(null), cooldownUntil: 61 * 60_000 });
  const text = el(".gd-warn").textContent;
  vi.advanceTimersByTime(120_000);
  expect([text, el(".gd-warn").textContent]).toEqual([
    expect.stringContaining(" 1 saat 1 dakika "),
    expect.stringContaining(" 59 dakika "),
  ]);
  vi.advanceTimersByTime(3_600_000);
  expect(el(".gd-warn").textContent).toBe("");
});

test("what is typed survives a new view; members leave only after a question", async () => {
  guild.guild.open();
  guild.onState(stateOf(guildOf()));
  el<HTMLInputElement>(".gd-page input").value = " Can ";
  guild.onState(stateOf(guildOf()));
  press("Davet Et");
  expect(send).toHaveBeenLastCalledWith("guildInvite", { name: "Can" });
  press("At", ".gd-members");
  send.mockClear();
  press("Çıkar", ".dialog");
  await vi.waitFor(() => expect(send).toHaveBeenCalledWith("guildKick", { id: 2 }));
  guild.onState(stateOf(guildOf({ applications: [{ id: 3, name: "Efe", cls: "mage", level: 9 }] })));
  send.mockClear();
  press("Reddet"); // so early, the click was meant for the button that was here before
  expect(send).not.toHaveBeenCalled();
  vi.advanceTimersByTime(500);
  press("Reddet");
  expect(send).toHaveBeenLastCalledWith("guildDecide", { id: 3, accept: false });
});

test.each([
  { myRank: "officer" as const, seen: ["Başvurular", "1"] },
  { myRank: "member" as const, seen: [] },
])("applications are for those who can answer them: $myRank", ({ myRank, seen }) => {
  guild.guild.open();
  guild.onState(stateOf(guildOf({ myRank, applications: [{ id: 3, name: "Efe", cls: "mage", level: 9 }] })));
  const found = [".gd-apps .gd-h", ".gw-tabs .mk-badge"].flatMap((selector) => el(selector)?.textContent ?? []);
  expect(found).toEqual(seen);
});

test("whoever presses once more, because the answer comes late, does not undo it or answer the next one", () => {
  const twice = (label: string, within: string, answer: () => void) => {
    send.mockClear();
    press(label, within);
    answer();
    press(label === "Üye Yap" ? "Yardımcı Yap" : label, within);
    expect(send).toHaveBeenCalledOnce();
    vi.advanceTimersByTime(500);
  };
  const invite = (guildId: number) => ({ guildId, guildName: `Lonca ${guildId}`, from: "Ada" });
  guild.guild.open();
  guild.onState(stateOf(null, [invite(1), invite(2)]));
  twice("Reddet", ".gd-section", () => guild.onState(stateOf(null, [invite(2)])));

  const ranked = (rank: GuildRole) =>
    guild.onState(stateOf(guildOf({ members: [member(1, "Ada", "leader"), member(2, "Bora", rank)] })));
  ranked("officer");
  twice("Üye Yap", ".gd-members", () => ranked("member"));

  const { incoming, ...info } = declared(0);
  const war = (...ids: number[]) =>
    guild.onWar({ ...info, incoming: ids.map((fromGuildId) => ({ ...incoming[0]!, fromGuildId })) });
  war(4, 5);
  press("Savaş", ".gw-tabs");
  twice("Reddet", ".gw-incoming", () => war(5));
});

test("experience of the guild leaves what the pointer is on alone; gold in its bank shows", () => {
  guild.guild.open();
  guild.onState(stateOf(guildOf()));
  press("Kasa");
  const slot = el(".gd-slot");
  guild.onState(stateOf(guildOf({ xp: 160 })));
  expect([el(".gd-slot") === slot, el(".gd-xp-text").textContent]).toEqual([true, "60 / 200"]);
  guild.onState(stateOf(guildOf({ bankGold: 750 })));
  expect(el(".gd-bank-gold").textContent).toBe("Kasa: 750 altın");
});

test("the bank gives and takes what is clicked, and no gold but a real amount", () => {
  guild.guild.open();
  guild.setSelf({ name: "Ada", inventory: [null, item("a"), item("b", { bound: true })] } as unknown as SelfView);
  guild.onState(stateOf(guildOf()));
  press("Kasa");
  expect(document.querySelectorAll(".gd-grid:not(.gd-bag) > .gd-slot")).toHaveLength(20);
  send.mockClear();
  for (const amount of ["", "0", "-5", "12.7"]) {
    el<HTMLInputElement>(".gd-gold").value = amount;
    press("Yatır");
  }
  for (const slot of document.querySelectorAll<HTMLElement>(".gd-slot")) {
    slot.click();
    slot.dispatchEvent(new MouseEvent("click", { detail: 2 })); // a double click wants one item, not the next, too
  }
  expect(send.mock.calls).toEqual([
    ["guildDeposit", { gold: 12 }],
    ["guildWithdraw", { id: 70 }],
    ["guildDeposit", { uid: "a" }],
    ["guildDeposit", { uid: "b" }],
  ]);
});

test("whoever reaches for what another member has just taken gets nothing else", () => {
  const bank = (...ids: number[]) =>
    guild.onState(stateOf(guildOf({ bank: ids.map((id) => ({ id, item: item(`i${id}`) })), bankSlots: 3 })));
  const slots = () => [...document.querySelectorAll<HTMLElement>(".gd-grid:not(.gd-bag) > .gd-slot")];
  guild.guild.open();
  bank(1, 2);
  press("Kasa");
  bank(2);
  send.mockClear();
  slots()[0]!.click();
  expect(send).not.toHaveBeenCalled();
  bank(2, 3, 4);
  for (const slot of slots()) slot.click();
  expect(send.mock.calls.map(([, { id }]) => id)).toEqual([4, 2, 3]);
});

test("whoever gives one thing after the other to the bank gives nothing that has moved up", () => {
  const bag = (...uids: string[]) =>
    guild.setSelf({ name: "Ada", inventory: [...uids.map((uid) => item(uid)), null] } as unknown as SelfView);
  guild.guild.open();
  bag("a", "b", "c");
  guild.onState(stateOf(guildOf()));
  press("Kasa");
  send.mockClear();
  const give = (place: number) => document.querySelectorAll<HTMLElement>(".gd-bag > .gd-slot")[place]!.click();
  give(0);
  bag("b", "c");
  give(1);
  expect(send.mock.calls.map(([, { uid }]) => uid)).toEqual(["a", "b"]);
});

test("what is valuable goes to the guild only after a question", async () => {
  guild.guild.open();
  const things = [item("a", { plus: 3 }), item("b", { plus: 3, bound: true }), item("c")];
  guild.setSelf({
    name: "Ada",
    inventory: things.map((thing) => ({ ...thing, itemId: "sword" })),
  } as unknown as SelfView);
  guild.onState(stateOf(guildOf()));
  press("Kasa");
  send.mockClear();
  for (const slot of document.querySelectorAll<HTMLElement>(".gd-bag > .gd-slot")) slot.click();
  expect(send.mock.calls.map(([, { uid }]) => uid)).toEqual(["b", "c"]);
  expect(el(".dialog-text").textContent).toBe("Kılıç +3 lonca kasasına konsun mu?");
  press("Kasaya Koy");
  await vi.advanceTimersByTimeAsync(0);
  expect(send).toHaveBeenLastCalledWith("guildDeposit", { uid: "a" });
});

const declared = (wager: number) =>
  ({
    now: Date.now(),
    inGuild: true,
    canDeclare: true,
    rules: {},
    record: {},
    war: null,
    incoming: [{ fromGuildId: 4, fromName: "Atlılar", wager, expiresAt: 90_000 }],
    outgoing: null,
    cooldownUntil: 0,
    history: [],
  }) as unknown as GuildWarInfo;

test("declarations of war are answered by those who may", () => {
  const info = declared(500);
  const hear = () => {
    guild.onWarEvent({ kind: "request", fromGuildId: 4, fromName: "Atlılar", wager: 500, ms: 60_000 });
    guild.onWar(info);
  };
  hear();
  expect(el(".gw-card-wager").textContent).toBe("Bahis: 500 altın");
  el(".guild-war-card .primary").click();
  expect(send).toHaveBeenLastCalledWith("guildWarRespond", { fromGuildId: 4, accept: true });
  hear();
  guild.onWar({ ...info, canDeclare: false });
  expect(document.querySelectorAll(".guild-war-card")).toHaveLength(0);

  guild.guild.open();
  guild.onState(stateOf(guildOf()));
  expect(el(".gw-tab .mk-badge").textContent).toBe("!");
  press("Savaş", ".gw-tabs");
  expect(el(".gw-incoming").textContent).toContain("Lider ya da yardımcılar cevap verir.");
});

test("nobody accepts a wager that was raised just before the press", () => {
  guild.guild.open();
  guild.onState(stateOf(guildOf()));
  guild.onWar(declared(0));
  press("Savaş", ".gw-tabs");
  guild.onWar(declared(900));
  send.mockClear();
  press("Kabul Et", ".gw-incoming");
  expect(send).not.toHaveBeenCalled();
  vi.advanceTimersByTime(501);
  press("Kabul Et", ".gw-incoming");
  expect(send).toHaveBeenCalledExactlyOnceWith("guildWarRespond", { fromGuildId: 4, accept: true });
});

test("the wait for the next war runs while the page is open", () => {
  guild.guild.open();
  guild.onState(stateOf(guildOf()));
  guild.onWar({ ...declared(0), incoming: [], cooldownUntil: Date.now() + 90_000 } as GuildWarInfo);
  press("Savaş", ".gw-tabs");
  const texts = [0, 40_000, 60_000].map((ms) => {
    vi.advanceTimersByTime(ms);
    return el(".gw-declare > .gd-warn").textContent;
  });
  expect(texts).toEqual([expect.stringContaining(" 2 dakika "), expect.stringContaining(" 1 dakika "), ""]);
});

test("ranks, levels and locks", () => {
  const ranks = ["leader", "officer", "member"] as const;
  expect(ranks.map((own) => ranks.map((theirs) => guildMemberActions(own, theirs, false).join("+")))).toEqual([
    ["lead", "demote+lead+kick", "promote+lead+kick"],
    ["", "", "kick"],
    ["", "", ""],
  ]);
  const levels = [{ nextXp: null }, { nextXp: 100 }, { nextXp: 300 }];
  expect(levels.map((level) => guildXpFraction({ xp: 150, levelXp: 100, ...level }))).toEqual([1, 1, 0.25]);
  expect([61, 59, 0].map((minutes) => guildRejoinLockText(minutes * 60_000)?.match(/\d+ \w+/g) ?? null)).toEqual([
    ["1 saat", "1 dakika"],
    ["59 dakika"],
    null,
  ]);
  const refund = { at: 0, action: "war_refund" as const, name: "", gold: 1_500, item: "" };
  expect(guildLogText(refund)).toBe("Savaş bahsi iade edildi: 1.500 altın");
});
