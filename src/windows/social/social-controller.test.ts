// @vitest-environment happy-dom

import { beforeEach, expect, test, vi } from "vitest";
import { testRequests } from "#platform/server/test-requests";
import type { PlayerState } from "#shared/protocol/room-state";
import type { SocialView } from "#shared/protocol/social/friends";
import type { PartyMember } from "#shared/protocol/social/party";
import { holdPress } from "#testing/hold-press";
import type { GuildSummary } from "#windows/guild/guild-summary";
import { playerMenuItems } from "./player-menu";
import { buildRequestStack } from "./request-cards";
import { SocialController } from "./social-controller";

const send = vi.fn();
const notice = vi.fn();
const chat = { addSystem: vi.fn(), addWhisper: vi.fn(), addParty: vi.fn(), prefill: vi.fn() };
const onPartyMembers = vi.fn();
const player = (name: string, change: Partial<PlayerState> = {}) => ({
  state: { name, cls: "mage", level: 9, hp: 50, maxHp: 100, mp: 0, maxMp: 0, buffs: "", status: "", ...change },
  avatar: { x: 0, z: 0 },
});
const member = (id: number, name: string, change: Partial<PartyMember> = {}): PartyMember =>
  ({
    id,
    name,
    cls: "mage",
    level: 9,
    hp: 10,
    maxHp: 100,
    mp: 0,
    maxMp: 0,
    dead: false,
    vip: 0,
    ...change,
  }) as PartyMember;
const here = { online: true, mapId: "ova", channel: 1, mapName: "Ova" };
const view = (change: Partial<SocialView> = {}): SocialView => ({
  friends: [],
  blocked: [],
  requests: [],
  limit: 50,
  ...change,
});
const el = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const texts = (selector: string) => [...document.querySelectorAll(selector)].map((found) => found.textContent);

let players: Map<string, ReturnType<typeof player>>;
let social: SocialController;
beforeEach(() => {
  vi.clearAllMocks();
  document.body.replaceChildren();
  players = new Map([["s2", player("Bora")]]);
  social = new SocialController({
    host: document.body,
    partyHost: document.body,
    promptsHost: buildRequestStack(document.body),
    titles: [],
    hud: { notice },
    chat,
    ...testRequests(send),
    players: players as never,
    pos: () => ({ x: 0, z: 0 }),
    inspect: vi.fn(),
    trade: vi.fn(),
    duel: vi.fn(),
    onPending: vi.fn(),
    guild: () => null,
    mapId: "ova#1",
    buffName: (id) => id,
    selfName: () => "Ada",
    onPartyMembers,
  });
});

test("friend requests come as cards, and as rows while the window is open", () => {
  const requests = [{ id: 7, name: "Can", cls: "mage" as const, level: 3 }];
  social.onEvent({ kind: "request", id: 7, name: "Can" });
  social.onEvent({ kind: "request", id: 8, name: "Ece" });
  social.onView(view({ requests }));
  expect(texts(".friend-prompt b")).toEqual(["Can"]);
  expect(chat.addSystem).toHaveBeenLastCalledWith(expect.stringContaining("1 bekleyen"));
  social.onView(view({ requests }));
  expect(chat.addSystem).toHaveBeenCalledTimes(3);

  social.toggleFriends();
  social.onEvent({ kind: "request", id: 9, name: "Ali" });
  expect(texts(".friend-prompt")).toEqual([]);
  for (const act of ["accept", "decline"]) {
    el(`.fr-requests [data-act=${act}]`).click();
    expect(send).toHaveBeenLastCalledWith("friendRespond", { id: 7, accept: act === "accept" });
  }
});

test("the second half of a double click answers nobody", () => {
  for (const [id, name] of [
    [7, "Can"],
    [8, "Ece"],
  ] as const) {
    social.onEvent({ kind: "request", id, name });
  }
  for (const detail of [1, 2]) el(".friend-request .primary").dispatchEvent(new MouseEvent("click", { detail }));
  expect(send.mock.calls).toEqual([["friendRespond", { id: 7, accept: true }]]);
});

test("what takes the place of a pressed entry is not pressed with it", () => {
  vi.useFakeTimers();
  social.selectPlayer("s2");
  const press = (act: string, detail = 1) =>
    el(`.pf-actions > [data-act=${act}]`).dispatchEvent(new MouseEvent("click", { detail }));
  press("partyInvite");
  social.onParty({ members: [member(1, "Ada", here), member(2, "Bora", here)], leaderId: 1, max: 8 });
  press("partyKick");
  expect(send.mock.calls).toEqual([["partyInvite", { name: "Bora" }]]);
  vi.advanceTimersByTime(500);
  press("partyKick", 2);
  expect(send).toHaveBeenCalledTimes(1);
  press("partyKick");
  expect(send).toHaveBeenLastCalledWith("partyKick", { id: 2 });
  vi.useRealTimers();
});

test("whoever turns a request down twice loses no friend who has moved up", () => {
  vi.useFakeTimers();
  const friends = [{ id: 5, name: "Efe", cls: "mage", level: 3, online: false, mapName: "" }] as const;
  social.toggleFriends();
  social.onView(view({ friends: [...friends], requests: [{ id: 7, name: "Can", cls: "mage", level: 3 }] }));
  el("[data-act=decline]").click();
  send.mockClear();
  social.onView(view({ friends: [...friends] }));
  el("[data-act=remove]").click();
  expect(send).not.toHaveBeenCalled();
  vi.advanceTimersByTime(500);
  el("[data-act=remove]").click();
  expect(send.mock.calls).toEqual([["friendRemove", { id: 5 }]]);
  vi.useRealTimers();
});

test("whoever writes to a member who is just leaving the game throws nobody out", () => {
  vi.useFakeTimers();
  const show = (change: object) =>
    social.onParty({ members: [member(1, "Ada", here), member(2, "Bora", change)], leaderId: 1, max: 8 });
  const press = () => el(".pt-menu > button").click();
  show(here);
  el(".pt-more").click();
  show({ online: false });
  expect(texts(".pt-menu > button")[0]).toBe("Gruptan At");
  press();
  expect(send).not.toHaveBeenCalled();
  vi.advanceTimersByTime(500);
  press();
  expect(send.mock.calls).toEqual([["partyKick", { id: 2 }]]);
  vi.useRealTimers();
});

test("whoever is in sight shows his life at once, the others as the party tells it", () => {
  const away = member(3, "Can", { ...here, channel: 2 });
  social.onParty({
    members: [member(1, "Ada", { ...here, sessionId: "s1" }), member(2, "Bora", { ...here, sessionId: "s2" }), away],
    leaderId: 1,
    max: 8,
  });
  social.onPartyVitals([2, 3, 4].map((id) => ({ id, level: 9, hp: 20, maxHp: 100, mp: 0, maxMp: 0, dead: false })));
  social.frameUpdate();
  const widths = [...document.querySelectorAll<HTMLElement>(".pt-hp > .pt-fill")].map(({ style }) => style.width);
  expect(widths).toEqual(["50.0%", "20.0%"]);
  expect(texts(".pt-info")).toEqual(["Sv.9 · Büyücü", "Sv.9 · Ova"]);
  expect(onPartyMembers).toHaveBeenLastCalledWith(new Set(["s2"]));

  el('.pt-frame[data-name="Can"] .pt-more').click();
  el('.pt-menu [data-act="channel"]').click();
  expect(send).toHaveBeenLastCalledWith("channelSwitch", { channel: 2 });
  el('.pt-frame[data-name="Can"] .pt-more').click();
  dispatchEvent(new Event("resize"));
  expect(el(".pt-menu").hidden).toBe(true);
  el('.pt-frame[data-name="Can"]').click();
  expect(notice).toHaveBeenLastCalledWith("Can görüş alanında değil", "info");
  expect(social.closeWindow()).toBe(false);
});

test("a party mate who is out of sight takes no chosen player away", () => {
  const unseen = member(3, "Can", { ...here, sessionId: "s3" });
  social.onParty({ members: [member(2, "Bora", { ...here, sessionId: "s2" }), unseen], leaderId: 2, max: 8 });
  el('.pt-frame[data-name="Bora"]').click();
  el('.pt-frame[data-name="Can"]').click();
  expect(notice).toHaveBeenCalledExactlyOnceWith("Can görüş alanında değil", "info");
  expect(social.frame.targetId).toBe("s2");
});

test("news of the party neither take a pressed button away nor open the menu again", () => {
  vi.useFakeTimers();
  const party = { members: [member(1, "Ada", here), member(3, "Can", { ...here, channel: 2 })], leaderId: 1, max: 8 };
  social.onParty(party);
  el(".pt-more").click();
  const button = el('.pt-menu [data-act="channel"]');
  const letGo = holdPress(el(".pt-menu"));
  social.onParty(party);
  expect(button.isConnected).toBe(true);
  letGo();
  button.click();
  vi.advanceTimersByTime(100);
  expect(el(".pt-menu").hidden).toBe(true);
  vi.useRealTimers();
});

test("what can be done with a player begins with the first, wherever it was pushed for the one before", () => {
  social.selectPlayer("s2");
  el(".pf-actions").scrollLeft = 200;
  social.clearTarget();
  social.selectPlayer("s2");
  expect(el(".pf-actions").scrollLeft).toBe(0);
});

test("a chosen player stays chosen when he dies, but not when he is far away", () => {
  const bora = players.get("s2")!;
  Object.assign(bora.state, { dead: true, buffs: ",boss_slow,,istek", stunned: true, status: "poison:3,slow" });
  social.selectPlayer("s2");
  expect([...document.querySelectorAll<HTMLElement>(".pf-buff")].map(({ title }) => title)).toEqual([
    "istek",
    "Sersemlemiş",
    "Zehir ×3",
    "Yavaşlama",
  ]);
  expect(el(".pf-buff").textContent).toBe("İ");
  bora.avatar.x = 60;
  social.frameUpdate();
  expect(social.clearTarget()).toBe(false);
});

test.each<
  [
    situation: string,
    party: { members: string[]; leader: string; max: number },
    guild: GuildSummary | null,
    ids: string,
  ]
>([
  ["nobody has a party", { members: [], leader: "", max: 8 }, null, "partyInvite"],
  ["a member seen by the leader", { members: ["Ada", "Bora"], leader: "Ada", max: 8 }, null, "partyKick partyLead"],
  ["a member seen by another member", { members: ["Ada", "Bora", "Can"], leader: "Can", max: 8 }, null, ""],
  ["the leader's party is full", { members: ["Ada", "Can"], leader: "Ada", max: 2 }, null, ""],
  [
    "an officer meets somebody of another guild",
    { members: ["Can"], leader: "Can", max: 8 },
    { name: "Kurtlar", rank: "officer", members: new Set(["Ada"]) },
    "guildInvite",
  ],
  [
    "plain members invite nobody",
    { members: ["Can"], leader: "Can", max: 8 },
    { name: "Kurtlar", rank: "member", members: new Set(["Ada"]) },
    "",
  ],
])("the menu of a player when %s", (_, { members, leader, max }, own, ids) => {
  const party = { members: members.map((name, id) => member(id, name)), leaderId: members.indexOf(leader), max };
  const items = playerMenuItems(view(), "Bora", { view: party, selfName: "Ada" }, { own, theirs: "Atlılar" });
  const always = "whisper trade duel friendAdd inspect block report".split(" ");
  expect(
    items
      .map(({ id }) => id as string)
      .filter((id) => !always.includes(id))
      .join(" "),
  ).toBe(ids);
});
