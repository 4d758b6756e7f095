// @vitest-environment happy-dom
import { expect, test } from "vitest";
import type { SkillDef } from "#shared/protocol/catalogue/skills";
import { nextLevelText, skillEffectText, skillHint, unlockLevelText } from "./skill-texts";

const skill = (more: Partial<SkillDef>): SkillDef => ({
  name: "",
  cls: "warrior",
  kind: "damage",
  keySlot: 2,
  maxLevel: 10,
  mpCost: 12,
  cooldownMs: 2500,
  baseMultiplier: 1.2,
  multiplierPerLevel: 0.05,
  effects: [],
  ...more,
});

test.each([
  { what: "damage", def: {}, rank: 3, text: "Hasar ×1,3" },
  { what: "not learnt", def: {}, rank: 0, text: "Hasar ×1,2" },
  {
    what: "passive",
    def: { kind: "passive" as const, effects: [{ stat: "max_hp_pct" as const, base: 5, perLevel: 1 }] },
    rank: 2,
    multiplier: 1.1,
    text: "Can +%6,6",
  },
  {
    what: "buff",
    def: {
      kind: "buff" as const,
      durationMs: 8000,
      effects: [{ stat: "mana_shield_pct" as const, base: 20, perLevel: 0 }],
    },
    rank: 1,
    text: "Alınan hasarın %20'si manadan · 8 sn",
  },
  {
    what: "spell",
    def: { spell: { targetRange: 12, dotPct: 12.5, dotMs: 3000, hpCostPct: 6, slowPct: 30 } },
    rank: 1,
    text: "Hasar ×1,2 · Menzil 12 m · Yanma: vuruşun %12,5'i, 3 sn · Bedel: canın %6'sı",
  },
])("$what", ({ def, rank, multiplier, text }) => {
  expect(skillEffectText(skill(def), rank, multiplier)).toBe(text);
});

test("levels to come", () => {
  expect(unlockLevelText(skill({ minLevel: 30 }), 12)).toBe("Sv. 30'da açılır");
  expect(unlockLevelText(skill({ minLevel: 40 }), 40)).toBe("");
  expect(nextLevelText(skill({}), 10)).toBe("");
  expect(nextLevelText(skill({}), 9)).toBe("Sonraki seviye: Hasar ×1,65");
  expect(skillHint(skill({}))).toBe("Tuş 2 · 12 MP · 2,5 sn");
  expect(skillHint(skill({ keySlot: undefined }))).toBe("12 MP · 2,5 sn");
});
