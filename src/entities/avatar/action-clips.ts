/** Animation clips of attacks and skills. In each list of names, the first clip that the body has is played. */
import { CLIP_FALLBACKS } from "#entities/models/clip-names";
import type { AvatarKind } from "./avatar-options";

/** Each attack plays the next entry of its list. */
export const ATTACK_CLIPS: Readonly<Record<AvatarKind, readonly (readonly string[])[]>> = {
  warrior: [["1H_Melee_Attack_Slice_Diagonal"], ["1H_Melee_Attack_Slice_Horizontal"], ["1H_Melee_Attack_Chop"]],
  assassin: [
    ["Dualwield_Basic_Stab", "Dualwield_Melee_Attack_Stab", "1H_Melee_Attack_Stab"],
    ["Dualwield_Basic_Slice", "Dualwield_Melee_Attack_Slice", "1H_Melee_Attack_Slice_Diagonal"],
    ["Dualwield_Basic_Cut", "Dualwield_Melee_Attack_Stab", "1H_Melee_Attack_Stab"],
  ],
  mage: [
    ["Staff_Basic_Cast_A", "Spellcast_Shoot"],
    ["Staff_Basic_Cast_B", "Spellcast_Shoot"],
  ],
  monster: [CLIP_FALLBACKS.attackA, CLIP_FALLBACKS.attackB],
};

export const HIT_CLIPS: readonly (readonly string[])[] = [CLIP_FALLBACKS.hitA, CLIP_FALLBACKS.hitB];

const SKILL_CLIPS: ReadonlyMap<string, readonly string[]> = new Map([
  ["warrior_cleave", ["2H_Melee_Attack_Spin"]],
  ["warrior_quake", ["2H_Melee_Attack_Chop"]],
  ["warrior_slam", ["1H_Melee_Attack_Jump_Chop", "2H_Melee_Attack_Slice"]],
  ["warrior_warcry", ["Cheer", "Spellcast_Raise"]],
  ["assassin_stab", ["1H_Melee_Attack_Stab"]],
  ["assassin_fan", ["Dualwield_Melee_Attack_Slice", "2H_Melee_Attack_Slice"]],
  ["assassin_finisher", ["2H_Melee_Attack_Spinning", "Dualwield_Melee_Attack_Chop"]],
  ["assassin_shadowstep", ["Dodge_Forward", "Dualwield_Melee_Attack_Stab"]],
  ["mage_fire", ["Staff_Cast_Forward", "Spellcast_Shoot"]],
  ["mage_lightning", ["Staff_Cast_Forward", "Spellcast_Shoot"]],
  ["mage_ice", ["Staff_Cast_Slam", "Spellcast_Shoot"]],
  ["mage_blood", ["Staff_Cast_Up", "Spellcast_Raise"]],
]);

const DEFAULT_SKILL_CLIPS = ["2H_Melee_Attack_Spin", "Spellcast_Shoot"];

/** `skillId`: null for casts that aren't a skill, such as those of bosses. */
export function skillClips(skillId: string | null): readonly string[] {
  return (skillId && SKILL_CLIPS.get(skillId)) || DEFAULT_SKILL_CLIPS;
}
