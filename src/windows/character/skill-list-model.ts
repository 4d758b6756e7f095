/** The skills of a class as the character panel lists them. */
import { activeSkills } from "#control/combat/skill-slots";
import type { SkillDef } from "#shared/protocol/catalogue/skills";
import type { SelfView } from "#shared/protocol/self-view";
import { nextLevelText, skillEffectText, skillHint, unlockLevelText } from "#ui/skill-bar/skill-texts";
import { type ResetQuote, resetQuote } from "./character-model";

type Skills = Readonly<Record<string, SkillDef>>;

export interface SkillRow {
  id: string;
  name: string;
  level: number;
  maxLevel: number;
  hint: string;
  effect: string;
  /** What one more point brings. */
  next: string;
  /** "" as soon as the skill can be learnt. */
  lock: string;
  canAdd: boolean;
}

export function skillListModel(
  skills: Skills,
  view: SelfView,
  /** Damage by skill id. */
  multipliers: Readonly<Record<string, number>>,
): { actives: SkillRow[]; passives: SkillRow[] } {
  const own = ownSkills(skills, view);
  const rows = (list: typeof own) =>
    list.map(([id, skill]): SkillRow => {
      const level = view.skills[id] ?? 0;
      const lock = unlockLevelText(skill, view.level);
      return {
        id,
        name: skill.name,
        level,
        maxLevel: skill.maxLevel,
        hint: skillHint(skill),
        effect: skillEffectText(skill, level, multipliers[id] ?? 1),
        next: nextLevelText(skill, level),
        lock,
        canAdd: !lock && view.skillPoints > 0 && level < skill.maxLevel,
      };
    });
  return {
    actives: rows(activeSkills(skills, view.cls).map((skill) => [skill.id, skill])),
    passives: rows(own.filter(([, { kind }]) => kind === "passive")),
  };
}

/** The first skill stays at its first level: nobody is left without one. */
export function skillResetQuote(skills: Skills, view: SelfView, goldPerLevel: number): ResetQuote {
  const own = ownSkills(skills, view);
  const spent = own.reduce((sum, [id, { maxLevel }]) => sum + Math.min(view.skills[id] ?? 0, maxLevel), 0);
  const kept = own.some(([, { keySlot }]) => keySlot === 1) ? 1 : 0;
  return resetQuote(Math.max(0, spent - kept), view, goldPerLevel);
}

function ownSkills(skills: Skills, { cls }: SelfView): [id: string, skill: SkillDef][] {
  return Object.entries(skills).filter(([, skill]) => skill.cls === cls);
}
