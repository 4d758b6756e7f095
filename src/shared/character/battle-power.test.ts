import { describe, expect, test } from "vitest";
import type { PowerClassDef } from "#shared/protocol/catalogue/classes";
import type { BuffStat } from "#shared/protocol/catalogue/skills";
import type { ItemDef, ItemInstance } from "#shared/protocol/items";
import type { Bonus } from "#shared/protocol/words";
import { computeBattlePower, computeItemPowerDelta, type PowerSubject } from "./battle-power";
import { type CombatData, type CombatSkill, type GameRules, toCombatData } from "./combat-data";
import { type Buffs, deriveStats } from "./derived-stats";

const fighter: PowerClassDef = {
  startStr: 0,
  startDex: 0,
  startVit: 0,
  startInt: 0,
  baseHp: 100,
  hpPerLevel: 10,
  hpPerVit: 5,
  baseMp: 50,
  mpPerInt: 2,
  atkPerStr: 2,
  atkPerDex: 1,
  baseCrit: 10,
  critPerDex: 0,
  moveSpeed: 5,
  attackIntervalMs: 1000,
};

const equipment = (slot: ItemDef["slot"], change: Partial<ItemDef>): ItemDef => ({
  name: "",
  slot,
  cls: "any",
  levelReq: 1,
  price: 1,
  model: "",
  ...change,
});

const strike: CombatSkill = {
  cls: "warrior",
  kind: "damage",
  effects: [],
  maxLevel: 10,
  baseMultiplier: 1,
  multiplierPerLevel: 0.5,
  cooldownMs: 11_000,
};

const rules: CombatData = {
  classes: { warrior: fighter },
  items: {
    sword: equipment("weapon", { baseAttack: 30 }),
    ring: equipment("ring", { fixedBonus: { id: "flat_attack", value: 10 } }),
    ore: equipment("material", {}),
  },
  upgrade: [5, 10, 20].map((percent, i) => ({
    targetLevel: i + 1,
    chance: 100,
    materialItem: "",
    materialQty: 0,
    gold: 0,
    attackBonusPercent: percent,
    defenseBonusPercent: percent,
  })),
  skills: {
    strike,
    iron: { ...strike, kind: "passive", effects: [{ stat: "max_hp_pct", base: 5, perLevel: 5 }] },
    instant: { ...strike, cooldownMs: 0 },
    foreign: { ...strike, cls: "mage" },
  },
  critMultiplier: 2,
  defenseFactor: 1,
};

const piece = (itemId: string, change: Partial<ItemInstance> = {}): ItemInstance => ({
  uid: itemId,
  itemId,
  qty: 1,
  plus: 0,
  rarity: null,
  bonuses: [],
  ...change,
});

const attrs = { str: 10, dex: 0, vit: 10, int: 0 };
const derive = (worn: ItemInstance[], buffs?: Buffs, extra?: Bonus[]) =>
  deriveStats(rules, "warrior", 2, attrs, worn, buffs, extra);

describe("derived stats", () => {
  test("class, level, attributes and upgraded gear add up", () => {
    expect(derive([])).toMatchObject({ maxHp: 160, maxMp: 50, attack: 20, defense: 0, critChance: 10, moveSpeed: 5 });
    expect(derive([piece("sword")]).attack).toBe(50);
    expect(derive([piece("sword", { plus: 3 })]).attack).toBe(56);
  });

  test("an attribute bonus becomes part of the attribute, others are passed on", () => {
    const special = [{ id: "gold_bonus", value: 7 }];
    const stats = derive([piece("ring", { bonuses: [{ id: "str", value: 5 }], special })], {}, special);
    expect(stats.attack).toBe(40);
    expect(stats.bonus).toEqual({ flat_attack: 10, gold_bonus: 14 });
  });

  test.each([
    { rule: "gear gives at most 20 % speed", bonus: { move_speed: 35 }, stats: { moveSpeed: 6 } },
    { rule: "and never slows down", bonus: { move_speed: -10 }, stats: { moveSpeed: 5 } },
    {
      rule: "a buff lifts attack speed to 75 %",
      bonus: { attack_speed: 60 },
      buffs: { attack_speed: 30 },
      stats: { attackSpeedPct: 75 },
    },
    {
      rule: "but takes nothing from better gear",
      bonus: { attack_speed: 80 },
      buffs: { attack_speed: 30 },
      stats: { attackSpeedPct: 80 },
    },
    {
      rule: "damage never drops below a fifth",
      buffs: { damage_reduction_pct: 95 },
      stats: { damageReductionPct: 80 },
    },
    { rule: "buffed health is whole", bonus: { max_hp: 0.5 }, buffs: { max_hp_pct: 10 }, stats: { maxHp: 177 } },
  ] as { rule: string; bonus?: Record<string, number>; buffs?: Partial<Record<BuffStat, number>>; stats: object }[])(
    "$rule",
    ({ bonus = {}, buffs, stats }) => {
      const bonuses = Object.entries(bonus).map(([id, value]) => ({ id, value }));
      expect(derive([], buffs, bonuses)).toMatchObject(stats);
    },
  );

  test("marks that no buff set are absent", () => {
    expect(derive([])).not.toHaveProperty("damageReductionPct");
  });

  test("unknown classes and items are named", () => {
    expect(() => deriveStats(rules, "constructor", 1, attrs, [])).toThrow("Bilinmeyen sınıf: constructor");
    expect(() => derive([piece("axe")])).toThrow("Bilinmeyen eşya: axe");
  });
});

const subject: PowerSubject = { cls: "warrior", level: 2, attrs, equipped: [], skills: {}, pet: null };
const power = (change: Partial<PowerSubject>) => computeBattlePower(rules, { ...subject, ...change });

describe("battle power", () => {
  test("is the mean of damage dealt and damage survived", () => {
    const { dps, ehp, sg } = power({});
    expect(dps).toBeCloseTo(22, 10);
    expect(ehp).toBe(160);
    expect(sg).toBe(593);
  });

  test("counts pets, skips items that the catalogue lacks", () => {
    const pet = { attack: 5, maxHp: 40, critChance: 10 };
    const { dps, ehp } = power({ equipped: [piece("axe")], pet });
    expect(dps).toBeCloseTo(25 * 1.2, 10);
    expect(ehp).toBe(200);
  });

  test.each([
    { rule: "a skill counts up to its last level", skills: { strike: 15 }, dps: 33 },
    {
      rule: "without a wait, of another class or unlearnt it does not",
      skills: { instant: 5, foreign: 5, strike: 0 },
      dps: 22,
    },
  ])("$rule", ({ skills, dps }) => {
    expect(power({ skills: skills as Record<string, number> }).dps).toBeCloseTo(dps, 10);
  });

  test("passive skills strengthen the body", () => {
    expect(power({ skills: { iron: 2 } }).ehp).toBe(176);
  });

  test("blocking counts up to 30 %", () => {
    expect(power({ extra: [{ id: "block_chance", value: 50 }] }).ehp).toBeCloseTo(160 / 0.85, 10);
  });

  test("a class that cannot be computed has none", () => {
    expect(power({ cls: "toString" })).toEqual({ dps: 0, ehp: 0, sg: 0 });
    const broken = { ...rules, classes: { warrior: { ...fighter, attackIntervalMs: 0 } } };
    expect(computeBattlePower(broken, subject).sg).toBe(0);
  });
});

describe("what an item is worth", () => {
  const sword = piece("sword");
  const equipped = { ...subject, equipped: [sword], equippedBySlot: { weapon: sword, ring: null } };

  test("in an empty slot the change is its own worth", () => {
    const change = computeItemPowerDelta(rules, equipped, piece("ring"));
    expect(change?.own).toBeGreaterThan(0);
    expect(change?.delta).toBe(change?.own);
  });

  test("it is compared with the piece in its slot", () => {
    expect(computeItemPowerDelta(rules, equipped, piece("sword"))?.delta).toBe(0);
    expect(computeItemPowerDelta(rules, equipped, piece("sword", { plus: 3 }))).toEqual({ own: 993 - 593, delta: 55 });
  });

  test("materials have no power", () => {
    expect(computeItemPowerDelta(rules, equipped, piece("ore"))).toBeNull();
  });
});

test("the server's rules give the same numbers, converted once", () => {
  const { critMultiplier, defenseFactor, skills, ...tables } = rules;
  const server: GameRules = {
    ...tables,
    skills: Object.fromEntries(
      Object.entries(skills).map(([id, { cls, ...skill }]) => [id, { ...skill, id, class: cls }]),
    ),
    config: {
      crit_multiplier: critMultiplier,
      defense_factor: defenseFactor,
      bonus_level_scale_min: 0.3,
      bonus_level_scale_full_level: 60,
    },
  };
  const fit = { ...subject, skills: { strike: 4, iron: 3 } };
  expect(computeBattlePower(server, fit)).toEqual(computeBattlePower(rules, fit));
  expect(toCombatData(server)).toBe(toCombatData(server));
});
