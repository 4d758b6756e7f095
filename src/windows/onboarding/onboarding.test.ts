// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { appendEl } from "#platform/page/elements";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { SelfView } from "#shared/protocol/self-view";
import { ChatPanel } from "#ui/chat/chat-panel";
import { placeHintBubble } from "./bubble-place";
import { type HintSnapshot, hintNpcs, pendingHintIds } from "./due-hints";
import { OnboardingManager } from "./onboarding-manager";

const SITUATION: HintSnapshot = {
  ready: true,
  level: 1,
  statPoints: 0,
  skillPoints: 0,
  bagFree: 5,
  hasUpgradeMaterial: false,
  dead: false,
  monsterNear: false,
  lootNear: false,
  npcNear: null,
  inGuild: false,
  inParty: false,
  hasHorse: false,
  instance: false,
};
const town = { x: 0, z: 0 };
const map = { npc: town, merchant: town, teleporter: town, crafter: town, monsters: {}, items: {}, rules: {} };

test.each<[who: string, change: Partial<HintSnapshot>, due: string]>([
  ["the dead hear of nothing else", { dead: true, monsterNear: true, level: 30 }, "death"],
  ["the first points come with level 2", { statPoints: 5 }, "move help emote"],
  ["points of level 2", { statPoints: 5, level: 2 }, "move stats help emote"],
  [
    "what a member of a guild still lacks at level 25",
    { level: 25, inGuild: true, lootNear: true },
    "move loot party new_map dungeon_level horse help emote",
  ],
  ["nobody trades in a dungeon", { npcNear: "smith", instance: true }, "move help emote"],
  ["the smith is near", { npcNear: "smith", bagFree: 0 }, "move bag_full npc_smith help emote"],
])("%s", (_, change, due) => {
  expect(pendingHintIds({ ...SITUATION, ...change }).join(" ")).toBe(due);
});

test("people stand only in towns", () => {
  expect(hintNpcs(map as unknown as MapInfo).map(({ kind }) => kind)).toEqual([
    "smith",
    "merchant",
    "teleporter",
    "crafter",
  ]);
  expect(hintNpcs({ ...map, arena: {} } as unknown as MapInfo)).toEqual([]);
});

test.each([
  { target: null, place: { left: 350, top: 96, arrow: "none", at: 0 } },
  { target: { left: 400, top: 300, width: 40, height: 40 }, place: { left: 270, top: 186, arrow: "down", at: 150 } },
  { target: { left: 980, top: 10, width: 20, height: 20 }, place: { left: 692, top: 44, arrow: "up", at: 286 } },
  { target: { left: 600, top: 20, width: 80, height: 570 }, place: { left: 286, top: 255, arrow: "right", at: 50 } },
])("a bubble of 300 × 100 stands at $place.left, $place.top for $target", ({ target, place }) => {
  expect(placeHintBubble(target, { width: 300, height: 100 }, { width: 1000, height: 600 })).toEqual(place);
});

const send = vi.fn();
const emote = vi.fn();
const say = vi.fn();
const el = (selector: string) => document.querySelector<HTMLElement>(selector)!;

let me: { dead: boolean; mounted: boolean };
let inDuel: boolean;
let level: number;
let onboarding: OnboardingManager;
beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  localStorage.clear();
  document.body.replaceChildren();
  me = { dead: false, mounted: false };
  inDuel = false;
  level = 1;
  onboarding = new OnboardingManager({
    host: document.body,
    map: map as unknown as MapInfo,
    send,
    chat: new ChatPanel(document.body, say),
    options: document.body,
    self: () => ({ level, inventory: [null] }) as unknown as SelfView,
    me: () => me,
    pos: () => ({ x: 90, z: 0 }),
    monsters: () => new Map(),
    drops: () => ({ forEach() {} }),
    inParty: () => false,
    inGuild: () => false,
    inDuel: () => inDuel,
    emote,
  });
});
afterEach(() => {
  vi.useRealTimers();
  document.body.className = "";
});

test("a hint counts as read when it is closed or has stood for its time, not when hints are switched off", () => {
  vi.advanceTimersByTime(2_000);
  expect(el(".onb-hint").hidden).toBe(true); // the server has not yet said which hints were read
  onboarding.onHints({ seen: [] });
  send.mockClear();
  vi.advanceTimersByTime(700);
  el(".onb-hint-ok").click();
  vi.advanceTimersByTime(700);
  vi.advanceTimersByTime(31_000);
  expect(send.mock.calls).toEqual([
    ["hintSeen", { id: "move" }],
    ["hintSeen", { id: "help" }],
  ]);
  el(".opt-hints-off").click();
  vi.advanceTimersByTime(5_000);
  expect([el(".onb-hint").hidden, localStorage.getItem("mmo.hints.off")]).toEqual([true, "1"]);
  expect(send).toHaveBeenCalledTimes(2);
});

test.each([
  { heavier: "large words", add: () => appendEl("div", "toast", appendEl("div", "lane-front", document.body)) },
  { heavier: "an arena's outcome", add: () => appendEl("div", "arena-result", document.body) },
  { heavier: "a window", add: () => appendEl("div", "game-window", document.body) },
])("a hint waits while $heavier stands in its place, and has its whole time afterwards", ({ add }) => {
  const words = add();
  const place = (part: HTMLElement, top: number) => {
    part.getBoundingClientRect = () => new DOMRect(100, top, 200, 50);
  };
  place(words, 400);
  place(el(".onb-hint"), 100);
  onboarding.onHints({ seen: [] });
  vi.advanceTimersByTime(700);
  send.mockClear();
  expect(el(".onb-hint").matches(".waits")).toBe(false);
  place(words, 120);
  vi.advanceTimersByTime(60_000);
  expect(el(".onb-hint").matches(".waits")).toBe(true);
  place(words, 400);
  vi.advanceTimersByTime(25_000);
  expect(send).not.toHaveBeenCalled();
  vi.advanceTimersByTime(7_000);
  expect(send.mock.calls).toEqual([["hintSeen", { id: "move" }]]);
});

test("whoever fights on where a hint comes up has neither read it nor switched hints off", () => {
  onboarding.onHints({ seen: [] });
  vi.advanceTimersByTime(700);
  send.mockClear();
  const press = (part: HTMLElement) => {
    part.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
    part.click();
  };
  press(el(".onb-hint")); // its buttons still ignore clicks
  vi.advanceTimersByTime(300);
  press(el(".onb-hint-off"));
  expect([el(".onb-hint").hidden, send.mock.calls]).toEqual([false, []]);
  vi.advanceTimersByTime(600);
  press(el(".onb-hint-ok"));
  expect(send.mock.calls).toEqual([["hintSeen", { id: "move" }]]);
});

test("nothing counts as read while the page lies behind another", () => {
  const hide = (hidden: boolean) => {
    vi.spyOn(document, "hidden", "get").mockReturnValue(hidden);
    document.dispatchEvent(new Event("visibilitychange"));
  };
  onboarding.onHints({ seen: [] });
  vi.advanceTimersByTime(10_000);
  send.mockClear();
  hide(true);
  vi.advanceTimersByTime(600_000);
  hide(false);
  vi.advanceTimersByTime(15_000);
  expect(send).not.toHaveBeenCalled();
  vi.advanceTimersByTime(7_000);
  expect(send.mock.calls).toEqual([["hintSeen", { id: "move" }]]);
});

test.each([
  { screen: "a desk", touch: false, arrow: "up" },
  { screen: "a touch screen, where it would cover buttons", touch: true, arrow: "none" },
])("a hint stands beside the map on $screen: $arrow", ({ touch, arrow }) => {
  const minimap = appendEl("div", "minimap", document.body);
  Object.defineProperty(minimap, "offsetParent", { value: document.body });
  minimap.getBoundingClientRect = () => new DOMRect(700, 10, 100, 100);
  document.body.classList.toggle("touch-ui", touch);
  level = 10;
  onboarding.onHints({ seen: ["move", "party"] });
  vi.advanceTimersByTime(700);
  expect([el(".onb-hint-title").textContent, el(".onb-hint").dataset.arrow]).toEqual(["Yeni topraklar", arrow]);
});

test("no hint comes in the middle of a duel", () => {
  onboarding.onHints({ seen: [] });
  inDuel = true;
  vi.advanceTimersByTime(700);
  expect(el(".onb-hint").hidden).toBe(true);
  inDuel = false;
  vi.advanceTimersByTime(700);
  expect(el(".onb-hint").hidden).toBe(false);
});

test("on a phone a hint makes room for the menu, and comes again", () => {
  document.body.className = "touch-ui tc-menu-open";
  onboarding.onHints({ seen: [] });
  vi.advanceTimersByTime(700);
  expect(el(".onb-hint").hidden).toBe(true);
  document.body.className = "touch-ui";
  vi.advanceTimersByTime(700);
  expect(el(".onb-hint").hidden).toBe(false);
  expect(send).not.toHaveBeenCalledWith("hintSeen", expect.anything());
});

test("the dead read of death, and of the rest when they live again", () => {
  const title = () => el(".onb-hint-title").textContent;
  onboarding.onHints({ seen: [] });
  vi.advanceTimersByTime(700);
  const first = title();
  me.dead = true;
  vi.advanceTimersByTime(700);
  expect(title()).not.toBe(first);
  me.dead = false;
  el(".onb-hint-ok").click();
  vi.advanceTimersByTime(700);
  expect(title()).toBe(first);
});

test("a gesture typed in the chat is no message", () => {
  const input = el(".chat-input") as HTMLInputElement;
  const type = (line: string) => {
    input.value = line;
    input.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true, cancelable: true }));
  };
  send.mockClear();
  type("/dans");
  me.mounted = true;
  type("/dans");
  type("/dans herkes");
  expect(send.mock.calls).toEqual([["emote", { id: "dans" }]]);
  expect(say.mock.calls.map(([line]) => line)).toEqual(["/dans herkes"]);

  onboarding.onEmote({ id: "dans", playerId: "x", name: "A".repeat(40) });
  expect(emote).toHaveBeenCalledOnce();
  expect(el(".chat-line:last-child").textContent).toContain(`${"A".repeat(32)} dans ediyor.`);
});
