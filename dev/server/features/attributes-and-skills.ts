import { skillLockedText } from "#shared/character/cast-timing";
import { ownEntry } from "#shared/own-entry";
import type { SkillDef } from "#shared/protocol/catalogue/skills";
import type { AttributeId } from "#shared/protocol/words";
import { id, nothing, oneOf, record } from "../checks";
import { POWER_DATA } from "../content/classes";
import { RULES } from "../content/rules";
import { SKILLS } from "../content/skills";
import { done, refused } from "../room/answers";
import { on } from "../room/messages";
import type { Character } from "../store/character";

const ATTRIBUTES = ["str", "dex", "vit", "int"] as const;

on("allocStat", record({ attr: oneOf(...ATTRIBUTES) }), (player, { attr }) => {
  const { character } = player;
  if (character.statPoints < 1) return refused("Dağıtılacak nitelik puanın yok");
  character.statPoints -= 1;
  character.attrs[attr] += 1;
  player.refresh();
  return done();
});

on("statReset", nothing, (player) => {
  const { character } = player;
  const start = startAttributes(character);
  const refund = ATTRIBUTES.reduce((sum, attr) => sum + Math.max(0, character.attrs[attr] - start[attr]), 0);
  const price = RULES.statResetGoldPerLevel * character.level;
  if (refund < 1) return refused("Sıfırlanacak nitelik puanı yok");
  if (character.gold < price) return refused("Yeterli altının yok");
  character.gold -= price;
  character.statPoints += refund;
  character.attrs = start;
  player.refresh();
  return done({ message: `${refund} nitelik puanı geri verildi` });
});

on("allocSkill", record({ skillId: id }), (player, { skillId }) => {
  const { character } = player;
  const skill = ownEntry(SKILLS, skillId);
  const level = character.skills[skillId] ?? 0;
  if (!skill || skill.cls !== character.cls) return refused("Bu beceri senin sınıfının değil");
  if (character.level < (skill.minLevel ?? 1)) return refused(skillLockedText(skill.minLevel ?? 1));
  if (level >= skill.maxLevel) return refused("Beceri son seviyesinde");
  if (character.skillPoints < 1) return refused("Dağıtılacak beceri puanın yok");
  character.skillPoints -= 1;
  character.skills[skillId] = level + 1;
  player.refresh();
  return done();
});

/** The first skill stays at its first level. Mastery has no effect until a skill is at its last level again. */
on("skillReset", nothing, (player) => {
  const { character } = player;
  const own = Object.entries(SKILLS).filter(([, { cls }]) => cls === character.cls);
  const first = own.find(([, { keySlot }]) => keySlot === 1)?.[0];
  const spent = own.reduce((sum, [skillId, skill]) => sum + levelOf(character, skillId, skill), 0);
  const refund = Math.max(0, spent - (first ? 1 : 0));
  const price = RULES.skillResetGoldPerLevel * character.level;
  if (refund < 1) return refused("Sıfırlanacak beceri puanı yok");
  if (character.gold < price) return refused("Yeterli altının yok");
  character.gold -= price;
  character.skillPoints += refund;
  character.skills = first ? { [first]: 1 } : {};
  player.refresh();
  return done({ message: `${refund} beceri puanı geri verildi` });
});

function levelOf({ skills }: Character, skillId: string, { maxLevel }: SkillDef): number {
  return Math.min(maxLevel, skills[skillId] ?? 0);
}

function startAttributes({ cls }: Character): Record<AttributeId, number> {
  const { startStr, startDex, startVit, startInt } = POWER_DATA.classes[cls];
  return { str: startStr, dex: startDex, vit: startVit, int: startInt };
}
