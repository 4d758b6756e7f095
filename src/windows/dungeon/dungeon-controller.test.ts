// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { DungeonGateInfo, DungeonRun } from "#shared/protocol/world/dungeon";
import { confirmDialog } from "#ui/frame/dialogs";
import { DungeonController, type DungeonControllerOptions } from "./dungeon-controller";
import { entryButton } from "./dungeon-texts";

const gate: DungeonGateInfo = {
  x: 0,
  z: 0,
  npcName: "Bekçi",
  dungeonId: "mahzen",
  name: "Mahzen",
  description: "",
  minLevel: 20,
  maxLevel: 40,
  overLevel: 50,
  maxPlayers: 5,
  entryRange: 12,
  entryFee: 0,
  timeLimitMinutes: 25,
  cooldownMinutes: 30,
  bosses: { stone: "Taş", mid: "Ara", final: "Son" },
};

const run: DungeonRun = {
  name: "Mahzen",
  stage: 1,
  wave: 1,
  waves: 3,
  lives: 3,
  livesLeft: 3,
  doorsOpen: 0,
  cleared: false,
  now: 1_000_000,
  endsAt: 1_100_000,
  outAt: 0,
  exitAt: 0,
};

let said: string[];
let sent: [type: string, payload: unknown][];

function controller(change: Partial<DungeonControllerOptions> = {}): DungeonController {
  return new DungeonController({
    host: document.body,
    gate,
    inside: null,
    overLevel: null,
    npcRange: 6,
    otherNpcs: [],
    send: (type, payload) => sent.push([type, payload]),
    pos: () => ({ x: 2, z: 0 }),
    self: () => ({ level: 25, gold: 100 }),
    isBagFull: () => false,
    notice: (text) => said.push(text),
    chat: () => {},
    banner: (text) => said.push(`banner: ${text}`),
    party: () => ({ size: 0, leader: false }),
    pickAt: () => null,
    ...change,
  });
}

const press = (text: string): void =>
  Array.from(document.querySelectorAll("button"))
    .find((button) => button.textContent === text)!
    .click();

beforeEach(() => {
  vi.useFakeTimers();
  document.body.replaceChildren();
  said = [];
  sent = [];
});
afterEach(() => vi.useRealTimers());

test("the keeper leaves the key to a nearer NPC", () => {
  expect(controller({ otherNpcs: [{ x: 3, z: 0 }] }).interact()).toBe(false);
  expect(controller({ otherNpcs: [{ x: 5, z: 0 }] }).interact()).toBe(true);
});

test("the window closes when the player walks away", () => {
  const own = { x: 2, z: 0 };
  const dungeon = controller({ pos: () => own });
  dungeon.interact();
  expect(dungeon.info.gateOpen).toBe(true);
  own.x = 7;
  dungeon.frame(0);
  expect(dungeon.info.gateOpen).toBe(false);
});

test("nobody below the least level asks the server to enter", () => {
  const dungeon = controller({ self: () => ({ level: 19, gold: 0 }) });
  dungeon.interact();
  press("Gir");
  expect(said).toEqual(["Bu zindan için en az Sv. 20 olmalısın"]);
  expect(sent).toEqual([]);
});

test.each([
  {
    rule: "members follow their leader",
    fee: 0,
    gold: 9,
    size: 3,
    leader: false,
    text: /yalnız lider/,
    enabled: false,
  },
  { rule: "gold equal to the fee is enough", fee: 50, gold: 50, size: 0, leader: false, text: /^Gir ·/, enabled: true },
  { rule: "the fee must be at hand", fee: 51, gold: 50, size: 2, leader: true, text: /Yetersiz/, enabled: false },
  { rule: "a leader takes the party", fee: 0, gold: 0, size: 3, leader: true, text: /\(3 kişi\)$/, enabled: true },
])("$rule", ({ fee, gold, size, leader, text, enabled }) => {
  const button = entryButton(fee, gold, { size, leader });
  expect(button.text).toMatch(text);
  expect(button.enabled).toBe(enabled);
});

test("a question is answered once: by a button, or by its own time running out", async () => {
  const dungeon = controller();
  const prompt = { leader: "Ayşe", name: "Mahzen", ms: 15_000, fee: 0 };
  void dungeon.onPrompt(prompt);
  await vi.advanceTimersByTimeAsync(10_000);
  void dungeon.onPrompt(prompt);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(sent).toEqual([]); // the time of the first question is over, but a second one has replaced it
  await vi.advanceTimersByTimeAsync(5_000);
  expect(sent).toEqual([["dungeonAnswer", { accept: false }]]);

  void dungeon.onPrompt(prompt);
  press("Gir");
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent.slice(1)).toEqual([["dungeonAnswer", { accept: true }]]);
});

test("the end of a question does not close another window's question", async () => {
  const dungeon = controller();
  void dungeon.onPrompt({ leader: "Ayşe", name: "Mahzen", ms: 15_000, fee: 0 });
  const other = vi.fn();
  void confirmDialog(document.body, "Başka soru").then(other);
  await vi.advanceTimersByTimeAsync(0);
  dungeon.onPromptEnd();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(other).not.toHaveBeenCalled();
});

test("the strip counts in the server's time and says when the way home opens", () => {
  const dungeon = controller({ gate: null, inside: "Mahzen", overLevel: 50 });
  dungeon.onView(run, 5000);
  dungeon.frame(5000);
  expect(dungeon.info).toMatchObject({ time: "01:40", lives: "Can hakkı: 3/3", exit: null });
  dungeon.onView({ ...run, stage: 2 }, 5000);
  dungeon.onView({ ...run, stage: 4, cleared: true, exitAt: 1_010_000 }, 5000);
  dungeon.frame(6001);
  expect(dungeon.info.exit).toContain("9 sn sonra");
  expect(said).toEqual(["banner: Bölüm 2: Metin Taşı", "banner: Mahzen tamamlandı!"]);
  const hint = document.querySelector(".dz-exit > small")!;
  expect(hint.textContent).toContain("Esc → Zindandan Çık");
  document.body.classList.add("touch-ui");
  dungeon.frame(6001);
  document.body.classList.remove("touch-ui");
  expect(hint.textContent).toContain("Menü → Zindandan Çık");
});

test.each([
  { who: "whoever has room", level: 49, isFull: false, hint: "Sandıkların envanterinde. Hemen çıkmak için" },
  { who: "a helper, who gets none,", level: 50, isFull: false, hint: "Hemen çıkmak için" },
  { who: "whose bag is full", level: 49, isFull: true, hint: "Hemen çıkmak için" },
])("chests are in the bag, or nobody says so: $who reads $hint", ({ level, isFull, hint }) => {
  const dungeon = controller({
    gate: null,
    inside: "Mahzen",
    overLevel: 50,
    self: () => ({ level, gold: 0 }),
    isBagFull: () => isFull,
  });
  dungeon.onView({ ...run, cleared: true, exitAt: 1_010_000 }, 0);
  dungeon.frame(1);
  expect(document.querySelector(".dz-exit > small")!.textContent?.startsWith(hint)).toBe(true);
});

test("the gate's open window follows the purse", () => {
  let gold = 50;
  const dungeon = controller({ gate: { ...gate, entryFee: 100 }, self: () => ({ level: 25, gold }) });
  dungeon.interact();
  const button = document.querySelector<HTMLButtonElement>(".dz-enter")!;
  expect(button.disabled).toBe(true);
  gold = 100;
  dungeon.refresh();
  expect([button.textContent, button.disabled]).toEqual(["Gir · 100 altın", false]);
});
