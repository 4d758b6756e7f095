import { describe, expect, test } from "vitest";
import type { StoneDef, SystemsConfig, SystemsSettings } from "#shared/protocol/catalogue/systems";
import type { ItemDef, ItemInstance } from "#shared/protocol/items";
import { itemSockets, nextStoneLevel, socketBonuses, socketRefusal, stoneBonusValue, stoneEffectText } from "./sockets";
import { DEFAULT_SYSTEMS } from "./systems";

const stone = (item: string, change: Partial<StoneDef> = {}): StoneDef => ({
  item,
  family: "kor",
  level: 1,
  slots: ["weapon"],
  bonus: "att_vs_boss",
  value: 10,
  effectName: "Boss hasarı",
  addChance: 50,
  combineChance: 50,
  combineGold: 100,
  ...change,
});

const stones = {
  kor1: stone("kor1"),
  kor2: stone("kor2", { level: 2 }),
  buz1: stone("buz1", { family: "buz", slots: ["weapon", "armor"] }),
  ruh2: stone("ruh2", { family: "ruh", level: 2, slots: ["armor"] }),
};

const systems = (config: Partial<SystemsSettings> = {}): SystemsConfig => ({
  ...DEFAULT_SYSTEMS,
  config: { ...DEFAULT_SYSTEMS.config, ...config },
  stones,
});

type Weapon = Pick<ItemDef, "slot" | "levelReq">;
const weapon = (levelReq: number): Weapon => ({ slot: "weapon", levelReq });
const piece = (change: Pick<ItemInstance, "sockets"> & Partial<Pick<ItemInstance, "rarity">>) => ({
  rarity: null,
  ...change,
});

test.each([
  { rule: "one from the first level on", level: 29, sockets: [""] },
  { rule: "two from the second", level: 30, sockets: ["", ""] },
  { rule: "one more for a legend", level: 30, rarity: "legendary", sockets: ["", "", ""] },
  { rule: "never above the limit", level: 30, rarity: "legendary", config: { socket_max: 2 }, sockets: ["", ""] },
  { rule: "none below the first level", level: 1, config: { socket_level_first: 5 }, sockets: [] },
  { rule: "but opened ones stay", level: 1, config: { socket_level_first: 5 }, stored: ["kor1"], sockets: ["kor1"] },
] as const)("sockets: $rule", ({ level, sockets, ...given }) => {
  const {
    rarity = null,
    config,
    stored,
  }: { rarity?: "legendary" | null; config?: object; stored?: readonly string[] } = given;
  const item = piece({ rarity, sockets: stored && [...stored] });
  expect(itemSockets(systems(config), weapon(level), item)).toEqual(sockets);
});

describe("stones on items of low level", () => {
  const scale = { bonus_level_scale_min: 0.3, bonus_level_scale_full_level: 60 };
  test.each([
    { level: 1, value: 10, counts: 3 },
    { level: 60, value: 10, counts: 10 },
    { level: 75, value: 10, counts: 10 },
    { level: 1, value: 0.2, counts: 0.1 },
  ])("level $level: $value counts $counts", ({ level, value, counts }) => {
    expect(stoneBonusValue(systems(), scale, { value }, level)).toBe(counts);
  });

  test("keep their value where nothing scales", () => {
    expect(stoneBonusValue(systems({ socket_level_scaling: 0 }), scale, { value: 10 }, 1)).toBe(10);
    expect(stoneBonusValue(systems(), null, { value: 10 }, 1)).toBe(10);
  });
});

test.each([
  { rule: "an empty socket takes a stone", held: ["kor1", ""], id: "buz1", refusal: "" },
  { rule: "one of each family", held: ["kor1", ""], id: "kor2", refusal: "duplicate" },
  { rule: "a broken stone fills its socket", held: ["dust", "dust"], id: "kor1", refusal: "no_free" },
  { rule: "the slot comes before the family", held: ["ruh2", ""], id: "ruh2", refusal: "wrong_slot" },
  { rule: "a potion is no stone", held: [""], id: "potion", refusal: "not_stone" },
])("$rule", ({ held, id, refusal }) => {
  const given = stones[id as keyof typeof stones];
  expect(socketRefusal(systems(), weapon(30), piece({ sockets: held }), given)).toBe(refusal);
});

test("only whole stones give a bonus", () => {
  const item = piece({ sockets: ["kor1", "dust", ""] });
  expect(socketBonuses(systems(), null, weapon(30), item)).toEqual([{ id: "att_vs_boss", value: 10 }]);
});

test("stones rise within their family", () => {
  expect(nextStoneLevel(systems(), stones.kor1)?.item).toBe("kor2");
  expect(nextStoneLevel(systems(), stones.buz1)).toBeNull();
});

test("points and shares read differently", () => {
  expect(stoneEffectText(stones.kor1, 2.5)).toBe("Boss hasarı +%2,5");
  expect(stoneEffectText({ bonus: "max_hp", effectName: "Can" }, 1500)).toBe("Can +1.500");
});
