/** Every sound effect by its key: the files it chooses from, and how they are played. */

import type { ClassId } from "#shared/protocol/words";
import { hoofSoundKey, type StepSurface } from "./footsteps";
import { buildVoiceSounds } from "./monster-voice-table";

export interface SoundEntry {
  /** Variants of the sound: each play chooses another one. */
  files: readonly string[];
  gain: number;
  /** 1 when absent. */
  rate?: number;
  /** The rate varies by this much either way; 0.06 when absent. */
  pitchVar?: number;
  /** Seconds before the sound begins. */
  delay?: number;
}

function fxSoundFiles(name: string, takes = 3): string[] {
  return Array.from({ length: takes }, (_, take) => `/sfx/zevra-fx/${name}_${take + 1}.ogg`);
}
const ownerToneFiles = (name: string) => [`/sfx/owner-tones/${name}.ogg`];
const dungeonSoundFiles = (name: string) => [`/sfx/dungeon-crawl/${name}.ogg`];
const GLACIAL_IMPACT_FILES = [1, 2, 3].map((take) => `/sfx/fantasy-rpg-dc200/glacial_impact_${take}.ogg`);
const GLASS_IMPACT_FILES = [0, 1, 2, 3, 4].map((take) => `/sfx/marlok-impact-sounds/impact_glass_light_00${take}.ogg`);

/** "cast.<skill>", "cast.<skill>.2", "cast.<skill>.3" … play together, up to the first missing number. */
const SOUNDS: Readonly<Record<string, SoundEntry>> = {
  "swing.warrior": { files: fxSoundFiles("swing_sword"), gain: 0.5, rate: 0.97 },
  "swing.assassin": { files: fxSoundFiles("swing_dagger", 2), gain: 0.42, rate: 1.05, pitchVar: 0.09 },
  "swing.mage": { files: fxSoundFiles("swing_staff"), gain: 0.42 },
  "hit.warrior": { files: fxSoundFiles("hit_sword"), gain: 0.6 },
  "hit.assassin": { files: fxSoundFiles("hit_dagger"), gain: 0.55 },
  "hit.mage": { files: fxSoundFiles("hit_magic"), gain: 0.55 },
  "hit.monster": { files: fxSoundFiles("hit_monster"), gain: 0.6 },
  "hurt.self": { files: fxSoundFiles("hurt_armor", 2), gain: 0.4 },
  "hit.stone": { files: fxSoundFiles("stone_hit"), gain: 0.6 },
  crit: { files: fxSoundFiles("crit"), gain: 0.8 },
  "crit.metal": { files: fxSoundFiles("blade_draw"), gain: 0.28, rate: 1.1 },
  "cast.warrior_cleave": { files: fxSoundFiles("swing_sword"), gain: 0.55, rate: 0.94 },
  "cast.warrior_cleave.2": { files: fxSoundFiles("swing_sword"), gain: 0.5, rate: 1.03, delay: 0.22 },
  "cast.warrior_cleave.3": { files: fxSoundFiles("swing_sword"), gain: 0.55, rate: 0.98, delay: 0.44 },
  "impact.warrior_cleave": { files: fxSoundFiles("cleave_impact"), gain: 0.6 },
  "impact.warrior_cleave.2": { files: fxSoundFiles("warcry_wave"), gain: 0.3, rate: 1.1 },
  "skill.warrior_cleave": { files: fxSoundFiles("hit_sword"), gain: 0.55, rate: 0.93 },
  "cast.warrior_quake": { files: fxSoundFiles("swing_sword"), gain: 0.5, rate: 0.86 },
  "cast.warrior_quake.2": { files: fxSoundFiles("hurt_armor", 2), gain: 0.3, rate: 0.9 },
  "impact.warrior_quake": { files: fxSoundFiles("quake", 1), gain: 0.85 },
  "impact.warrior_quake.2": { files: fxSoundFiles("stone_break"), gain: 0.32, rate: 1.1, delay: 0.1 },
  "skill.warrior_quake": { files: fxSoundFiles("hit_monster"), gain: 0.5, rate: 0.88 },
  "cast.warrior_slam": { files: fxSoundFiles("swing_sword"), gain: 0.6, rate: 0.88 },
  "impact.warrior_slam": { files: fxSoundFiles("slam"), gain: 0.8 },
  "skill.warrior_slam": { files: fxSoundFiles("crit"), gain: 0.5, rate: 0.92 },
  "cast.warrior_warcry": { files: fxSoundFiles("warcry"), gain: 0.65, pitchVar: 0.03 },
  "impact.warrior_warcry": { files: fxSoundFiles("warcry_wave"), gain: 0.55 },
  "skill.warrior_warcry.2": { files: fxSoundFiles("hurt_armor", 2), gain: 0.4, rate: 0.85 },
  "cast.assassin_stab": { files: fxSoundFiles("swing_dagger", 2), gain: 0.5, rate: 1.08 },
  "impact.assassin_stab": { files: fxSoundFiles("stab_impact"), gain: 0.6 },
  "skill.assassin_stab": { files: fxSoundFiles("hit_dagger"), gain: 0.55, rate: 0.95 },
  "cast.assassin_fan": { files: fxSoundFiles("knife_throw"), gain: 0.45 },
  "cast.assassin_fan.2": { files: fxSoundFiles("knife_throw"), gain: 0.42, rate: 1.06, delay: 0.09 },
  "cast.assassin_fan.3": { files: fxSoundFiles("knife_throw"), gain: 0.45, rate: 0.95, delay: 0.18 },
  "impact.assassin_fan": { files: fxSoundFiles("knife_hits"), gain: 0.55 },
  "skill.assassin_fan": { files: fxSoundFiles("hit_dagger"), gain: 0.5, rate: 1.05 },
  "cast.assassin_finisher": { files: fxSoundFiles("swing_dagger", 2), gain: 0.45 },
  "cast.assassin_finisher.2": { files: fxSoundFiles("swing_dagger", 2), gain: 0.42, rate: 1.08, delay: 0.14 },
  "cast.assassin_finisher.3": { files: fxSoundFiles("swing_dagger", 2), gain: 0.45, rate: 1.03, delay: 0.28 },
  "cast.assassin_finisher.4": { files: fxSoundFiles("swing_dagger", 2), gain: 0.5, rate: 0.95, delay: 0.44 },
  "impact.assassin_finisher": { files: fxSoundFiles("finisher"), gain: 0.7 },
  "skill.assassin_finisher": { files: fxSoundFiles("hit_dagger"), gain: 0.55, rate: 1.04 },
  "cast.assassin_shadowstep": { files: fxSoundFiles("blade_draw"), gain: 0.4 },
  "skill.assassin_shadowstep.dash": { files: fxSoundFiles("shadow_dash"), gain: 0.6 },
  "skill.assassin_shadowstep": { files: fxSoundFiles("hit_dagger"), gain: 0.55, rate: 0.95 },
  "cast.mage_fire": { files: fxSoundFiles("fire_cast"), gain: 0.65 },
  "skill.mage_fire": { files: fxSoundFiles("fire_hit"), gain: 0.7 },
  "cast.mage_ice": { files: fxSoundFiles("ice_cast"), gain: 0.55 },
  "impact.mage_ice": { files: GLACIAL_IMPACT_FILES, gain: 0.6 },
  "skill.mage_ice": { files: fxSoundFiles("ice_hit"), gain: 0.6 },
  "cast.mage_lightning": { files: fxSoundFiles("lightning_cast", 2), gain: 0.5 },
  "skill.mage_lightning": { files: fxSoundFiles("lightning_hit"), gain: 0.7 },
  "cast.mage_blood": { files: fxSoundFiles("blood_cast"), gain: 0.55 },
  "impact.mage_blood": { files: fxSoundFiles("blood_hit"), gain: 0.6 },
  "skill.mage_blood": { files: fxSoundFiles("hit_monster"), gain: 0.45, rate: 0.9 },
  potion: { files: fxSoundFiles("potion", 2), gain: 0.55 },
  "potion.glass": { files: GLASS_IMPACT_FILES, gain: 0.25 },
  levelUp: { files: ownerToneFiles("level_up"), gain: 0.7, pitchVar: 0 },
  "levelUp.bell": { files: fxSoundFiles("levelup_layer"), gain: 0.55, pitchVar: 0 },
  "pickup.gold": { files: fxSoundFiles("pickup_gold"), gain: 0.5 },
  "pickup.item": { files: fxSoundFiles("pickup_item"), gain: 0.5 },
  "upgrade.ok": { files: ownerToneFiles("upgrade_ok"), gain: 0.55, pitchVar: 0 },
  "upgrade.ok.anvil": { files: fxSoundFiles("upgrade_ok"), gain: 0.65, pitchVar: 0.02 },
  "upgrade.fail": { files: ownerToneFiles("upgrade_fail"), gain: 0.45, pitchVar: 0 },
  "upgrade.fail.glass": { files: fxSoundFiles("upgrade_fail"), gain: 0.7 },
  "enchant.ok": { files: fxSoundFiles("enchant_ok"), gain: 0.65, pitchVar: 0.02 },
  "enchant.fail": { files: fxSoundFiles("enchant_fail"), gain: 0.65 },
  bossSpawn: { files: dungeonSoundFiles("boss_spawn"), gain: 0.85, pitchVar: 0.02 },
  "bossSpawn.2": { files: fxSoundFiles("war_horn"), gain: 0.5, pitchVar: 0.02 },
  stoneBreak: { files: fxSoundFiles("stone_break"), gain: 0.85 },
  "stoneBreak.2": { files: GLACIAL_IMPACT_FILES, gain: 0.4, rate: 0.7 },
  teleportOut: { files: ownerToneFiles("teleport_out"), gain: 0.5, pitchVar: 0 },
  teleportIn: { files: ownerToneFiles("teleport_in"), gain: 0.5, pitchVar: 0 },
  "teleport.portal": { files: fxSoundFiles("portal"), gain: 0.55 },
  "loot.rare": { files: dungeonSoundFiles("rare_drop"), gain: 0.5, pitchVar: 0 },
  "loot.legendary": { files: dungeonSoundFiles("legendary_drop"), gain: 0.7, pitchVar: 0 },
  "enter.dungeon": { files: dungeonSoundFiles("dungeon_enter"), gain: 0.6, pitchVar: 0 },
  "ui.click": { files: fxSoundFiles("ui_click", 2), gain: 0.3, pitchVar: 0.08 },
  "ui.open": { files: fxSoundFiles("ui_open"), gain: 0.35 },
  "ui.close": { files: fxSoundFiles("ui_close"), gain: 0.35 },
  "ui.equip": { files: fxSoundFiles("equip_metal"), gain: 0.4 },
  "ui.equip.cloth": { files: fxSoundFiles("equip_cloth"), gain: 0.4 },
  "ui.move": { files: fxSoundFiles("item_move"), gain: 0.35 },
  "ui.coins": { files: fxSoundFiles("coins"), gain: 0.45 },
  "ui.quest.accept": { files: fxSoundFiles("quest_accept"), gain: 0.5 },
  "ui.quest.done": { files: ownerToneFiles("quest_done"), gain: 0.6, pitchVar: 0 },
  "ui.whisper": { files: fxSoundFiles("whisper"), gain: 0.45, pitchVar: 0.02 },
  "ui.error": { files: fxSoundFiles("ui_error"), gain: 0.4 },
  "death.self": { files: dungeonSoundFiles("death"), gain: 0.75, pitchVar: 0 },
  "death.self.2": { files: fxSoundFiles("death_fall"), gain: 0.55 },
  "step.grass": { files: fxSoundFiles("step_grass"), gain: 0.3, pitchVar: 0.09 },
  "step.dirt": { files: fxSoundFiles("step_dirt"), gain: 0.3, pitchVar: 0.09 },
  "step.snow": { files: fxSoundFiles("step_snow"), gain: 0.32, pitchVar: 0.09 },
  "step.stone": { files: fxSoundFiles("step_stone"), gain: 0.28, pitchVar: 0.09 },
  "step.wood": { files: fxSoundFiles("step_wood"), gain: 0.28, pitchVar: 0.09 },
  "hoof.hard": { files: fxSoundFiles("hoof_hard", 5), gain: 0.42, pitchVar: 0.09 },
  "hoof.soft": { files: fxSoundFiles("hoof_soft", 5), gain: 0.42, pitchVar: 0.09 },
  "mount.on": { files: fxSoundFiles("mount_on"), gain: 0.55 },
  "mount.off": { files: fxSoundFiles("mount_off"), gain: 0.5 },
  "horse.whistle": { files: fxSoundFiles("whistle"), gain: 0.5, pitchVar: 0.03 },
  "horse.neigh": { files: ["/sfx/velgrove-horse/neigh.wav"], gain: 0.55 },
  "duel.tick": { files: fxSoundFiles("duel_tick"), gain: 0.5, pitchVar: 0.02 },
  "duel.start": { files: fxSoundFiles("duel_start"), gain: 0.8, pitchVar: 0 },
  "duel.win": { files: fxSoundFiles("duel_win"), gain: 0.7, pitchVar: 0 },
  "duel.lose": { files: fxSoundFiles("duel_lose"), gain: 0.65, pitchVar: 0 },
  "boss.cast": { files: fxSoundFiles("boss_cast"), gain: 0.6 },
  "boss.slam": { files: fxSoundFiles("boss_slam"), gain: 0.9 },
  "boss.cone": { files: fxSoundFiles("boss_cone"), gain: 0.7 },
  "boss.line": { files: fxSoundFiles("boss_line"), gain: 0.8 },
  "boss.meteor": { files: fxSoundFiles("boss_meteor"), gain: 0.9 },
  "boss.summon": { files: fxSoundFiles("boss_summon"), gain: 0.7 },
  "boss.enrage": { files: fxSoundFiles("boss_enrage"), gain: 0.8 },
  "boss.heal": { files: fxSoundFiles("boss_heal"), gain: 0.65 },
};

/** A map, because skill ids of the server become keys. */
export const SOUND_TABLE: ReadonlyMap<string, SoundEntry> = new Map([...Object.entries(SOUNDS), ...buildVoiceSounds()]);

/** Sounds of fights and windows that every class needs. */
const COMMON_SOUNDS = [
  "swing.warrior",
  "swing.assassin",
  "swing.mage",
  "hit.warrior",
  "hit.assassin",
  "hit.mage",
  "hit.monster",
  "crit",
  "crit.metal",
  "potion",
  "levelUp",
  "teleportOut",
  "teleport.portal",
  "pickup.gold",
  "pickup.item",
  "ui.click",
  "ui.open",
  "ui.close",
  "hurt.self",
];

/** Sounds to prefetch: those of the player's class and of the map's surfaces. */
export function soonHeard(cls: ClassId | undefined, surfaces: readonly StepSurface[]): string[] {
  const steps = surfaces.flatMap((surface) => [`step.${surface}`, hoofSoundKey(surface)]);
  const own = [...SOUND_TABLE.keys()].filter((key) => /^(cast|impact|skill)\./.test(key) && key.includes(`.${cls}_`));
  return [...steps, ...COMMON_SOUNDS, ...own];
}
