// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { testRequests } from "#platform/server/test-requests";
import type { PowerClassDef } from "#shared/protocol/catalogue/classes";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { MapRules } from "#shared/protocol/catalogue/map-rules";
import type { SkillDef } from "#shared/protocol/catalogue/skills";
import type { SelfView } from "#shared/protocol/self-view";
import { TEST_MAP, testItem } from "#testing/test-items";
import { combatLines, permanentText, statResetQuote } from "./character-model";
import { CharacterPanel, type CharacterRules } from "./character-panel";
import { skillListModel, skillResetQuote } from "./skill-list-model";

const START = { startStr: 10, startDex: 5, startVit: 8, startInt: 3 } as PowerClassDef;
const RULES = { critMultiplier: 2, skillResetGoldPerLevel: 10, statResetGoldPerLevel: 20 } as MapRules;

const skill = (about: Partial<SkillDef>): SkillDef => ({
  name: "",
  cls: "warrior",
  kind: "damage",
  maxLevel: 20,
  mpCost: 5,
  cooldownMs: 1000,
  baseMultiplier: 1,
  multiplierPerLevel: 0,
  effects: [],
  ...about,
});
const SKILLS = {
  keyless: skill({ name: "Çağrı" }),
  late: skill({ name: "Gürz", keySlot: 2, minLevel: 30 }),
  first: skill({ name: "Kılıç", keySlot: 1 }),
  twin: skill({ name: "Nara", keySlot: 2 }),
  iron: skill({ name: "Demir", kind: "passive" }),
  other: skill({ name: "Kor", cls: "mage", keySlot: 1 }),
};

const self = (about: Partial<SelfView> = {}): SelfView =>
  ({
    cls: "warrior",
    level: 10,
    gold: 500,
    statPoints: 2,
    skillPoints: 1,
    skills: { first: 1 },
    inventory: [],
    attrs: { str: 14, dex: 4, vit: 8, int: 3 },
    stats: { attack: 9.6, defense: 4, maxHp: 100, maxMp: 50, critChance: 12.345, moveSpeed: 5, bonus: {} },
    ...about,
  }) as SelfView;

test("taken back is what lies above the start, and the first skill keeps its first level", () => {
  expect(statResetQuote(START, self(), 20)).toEqual({ refund: 4, cost: 200, blocked: "" });
  expect(statResetQuote(START, self({ gold: 199 }), 20).blocked).toBe("gold");
  expect(statResetQuote(undefined, self(), 20).blocked).toBe("nothing");
  expect(skillResetQuote(SKILLS, self(), 10)).toMatchObject({ refund: 0, blocked: "nothing" });
  expect(skillResetQuote(SKILLS, self({ skills: { first: 25, twin: 2, other: 9 } }), 10).refund).toBe(21);
});

test("skills stand in the order of their keys; those to come cannot be learnt yet", () => {
  const { actives, passives } = skillListModel(SKILLS, self({ skills: { first: 19 } }), {});
  expect(actives.map(({ id, canAdd }) => [id, canAdd])).toEqual([
    ["first", true],
    ["late", false],
    ["twin", true],
    ["keyless", true],
  ]);
  expect(passives.map(({ id }) => id)).toEqual(["iron"]);
  expect(actives[0]!.next, "the last level is still to come").toContain("Sonraki seviye");
});

test("gains are told up to their caps, research bonuses by name", () => {
  const { stats } = self();
  const view = self({ stats: { ...stats, critDamagePct: 25, bonus: { xp_bonus: 80, gold_bonus: 10 } } });
  const lines = Object.fromEntries(combatLines(view, { ...RULES, bonusCaps: { xp: 50, gold: 40 } }, {} as MapInfo));
  expect(lines).toMatchObject({
    Saldırı: "10",
    Kritik: "%12,3",
    "Kritik hasarı": "×2,25",
    "Tecrübe kazancı": "+%50",
    "Altın kazancı": "+%10",
  });
  const research = [{ bonus: { id: "att_monster", name: "Canavarlara karşı" } }] as MapInfo["research"];
  const won = [
    { id: "att_monster", value: 5 },
    { id: "max_hp", value: 100 },
    { id: "attack_power", value: 2.5 },
  ];
  expect(permanentText(won, research)).toBe("Bilgin: Canavarlara karşı +%5 · max_hp +100 · attack_power +%2,5");
});

const hear = vi.fn();
const { pending, send } = testRequests(hear);
let panel: CharacterPanel;
const buttons = () => [...document.querySelectorAll<HTMLButtonElement>(".stats .pp-add")];

beforeEach(() => {
  hear.mockClear();
  document.body.replaceChildren();
  const map = { skills: SKILLS, items: {} } as unknown as MapInfo;
  const rules: CharacterRules = { ...RULES, classes: undefined, systemsMap: map, research: [] };
  panel = new CharacterPanel(document.body, SKILLS, send, pending, rules);
  panel.setSelf(self());
});

test("points can be spent on one thing after the other, as long as there are any", () => {
  panel.toggle("stats");
  for (const button of buttons().slice(0, 2)) button.click();
  expect(hear.mock.calls).toEqual([
    ["allocStat", { attr: "str" }],
    ["allocStat", { attr: "dex" }],
  ]);
  panel.setSelf(self({ statPoints: 0 }));
  expect(buttons().every(({ disabled }) => disabled)).toBe(true);
});

test("the two sides never show together, and news without a change leaves the buttons alone", () => {
  panel.toggle("stats");
  const [before] = buttons();
  panel.setSelf(self({ xp: 5 }));
  expect(buttons()[0]).toBe(before);
  panel.toggle("skills");
  expect([...document.querySelectorAll<HTMLElement>(".points-panel")].map(({ hidden }) => hidden)).toEqual([
    true,
    false,
  ]);
  panel.toggle("skills");
  expect([panel.isOpen, panel.close()]).toEqual([null, false]);
});

test("a reset never costs more than its question named", async () => {
  const reset = async (answered = () => {}) => {
    document.querySelector<HTMLElement>(".skills .pp-reset")!.click();
    answered();
    document.querySelector<HTMLElement>(".dialog-yes")!.click();
    await Promise.resolve();
  };
  panel.setSelf(self({ skills: { first: 5 } }));
  panel.toggle("skills");
  await reset(() => panel.setSelf(self({ skills: { first: 5 }, level: 11 })));
  expect(hear).not.toHaveBeenCalled();
  await reset();
  expect(hear).toHaveBeenCalledExactlyOnceWith("skillReset", {});
});

/** Opens the skills of a map where they can be mastered. */
function openMasteries(skills: Record<string, SkillDef>, view: SelfView): void {
  document.body.replaceChildren();
  const rules: CharacterRules = { ...RULES, classes: undefined, systemsMap: { ...TEST_MAP, skills }, research: [] };
  panel = new CharacterPanel(document.body, skills, send, pending, rules);
  panel.setSelf(view);
  panel.toggle("skills");
}

/** A skill at its last level, which can't be trained without a boost for seven seconds. */
function openTraining(): void {
  const inventory = [testItem("book", { qty: 3 }), testItem("boost", { qty: 3 })];
  const view = self({ skills: { first: 20 }, inventory, sys: { now: 0, readAt: { first: 7_000 } } });
  openMasteries({ first: SKILLS.first }, view);
}

test("no point goes to a skill that another one has just pushed under the pointer", () => {
  vi.useFakeTimers();
  const { first, twin } = SKILLS;
  openMasteries({ first, twin }, self({ skills: { first: 19 }, skillPoints: 2 }));
  panel.setSelf(self({ skills: { first: 20 } }));
  const add = () => document.querySelector<HTMLElement>("[data-skill=twin] .pp-add")!.click();
  add();
  expect(hear).not.toHaveBeenCalled();
  vi.advanceTimersByTime(501);
  add();
  expect(hear).toHaveBeenCalledExactlyOnceWith("allocSkill", { skillId: "twin" });
  vi.useRealTimers();
});

test("a double click spends the price of one training, however quick the server answers", () => {
  openTraining();
  const boost = () => document.querySelector<HTMLButtonElement>(".btn-skill-train-boost")!;
  boost().dispatchEvent(new MouseEvent("click", { detail: 1 }));
  pending.resolve("skillTrain");
  boost().dispatchEvent(new MouseEvent("click", { detail: 2 }));
  expect(hear).toHaveBeenCalledExactlyOnceWith("skillTrain", { skillId: "first", boost: true });
});

test("on a slow line, a second click trains no further before the player has seen the first result", () => {
  vi.useFakeTimers();
  openTraining();
  const press = () => document.querySelector<HTMLElement>(".btn-skill-train-boost")!.click();
  press();
  vi.advanceTimersByTime(700);
  pending.resolve("skillTrain");
  press();
  expect(hear).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(501);
  press();
  expect(hear).toHaveBeenCalledTimes(2);
  pending.resolve("skillTrain");
  vi.useRealTimers();
});

test("a skill can be trained again once its wait is over, though the server says nothing", () => {
  vi.useFakeTimers();
  openTraining();
  const train = () => document.querySelector<HTMLButtonElement>(".btn-skill-train");
  expect(train()?.disabled).toBe(true);
  vi.advanceTimersByTime(10_000);
  expect(train()?.disabled).toBe(false);
  vi.useRealTimers();
});
