/** The four skills that have a key, and why one of them cannot be used right now. */
import type { SkillDef } from "#shared/protocol/catalogue/skills";
import type { ClassId } from "#shared/protocol/words";

/** Sorts skills without a key after the others. */
const NO_KEY = 99;

export type SlotSkill = SkillDef & { id: string };

/**
 * Returns four entries, null for an empty slot. If two skills have the same key, the first in the catalogue gets it.
 */
export function skillSlots(skills: Readonly<Record<string, SkillDef>>, cls: ClassId): readonly (SlotSkill | null)[] {
  const slots: (SlotSkill | null)[] = [null, null, null, null];
  for (const [id, skill] of Object.entries(skills)) {
    const slot = (skill.keySlot ?? 0) - 1;
    if (skill.cls === cls && slots[slot] === null) slots[slot] = { ...skill, id };
  }
  return slots;
}

/** All active skills of a class, in the order of their keys. */
export function activeSkills(skills: Readonly<Record<string, SkillDef>>, cls: ClassId): SlotSkill[] {
  return Object.entries(skills)
    .flatMap(([id, skill]) => (skill.cls === cls && skill.kind !== "passive" ? [{ ...skill, id }] : []))
    .sort((a, b) => (a.keySlot ?? NO_KEY) - (b.keySlot ?? NO_KEY));
}

export type SkillBlock = "" | "dead" | "locked" | "unlearned" | "mana";

export function skillBlockReason(skill: SkillDef, rank: number, mana: number, dead: boolean, level = 1): SkillBlock {
  if (dead) return "dead";
  if (level < (skill.minLevel ?? 0)) return "locked";
  if (rank < 1) return "unlearned";
  return mana < skill.mpCost ? "mana" : "";
}
