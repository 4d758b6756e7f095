/** Every sound effect by its key: the files it chooses from, and how they are played. */

import { voiceSounds } from "./monster-voice-table";

export interface SoundEntry {
  /** Takes: each play chooses another. */
  files: readonly string[];
  gain: number;
  /** 1 when absent. */
  rate?: number;
  /** The rate varies by this much either way; 0.06 when absent. */
  pitchVar?: number;
  /** Seconds. */
  delay?: number;
}

function fx(name: string, takes = 3): string[] {
  return Array.from({ length: takes }, (_, take) => `/sfx/zevra-fx/${name}_${take + 1}.ogg`);
}
const tone = (name: string) => [`/sfx/owner-tones/${name}.ogg`];
const crawl = (name: string) => [`/sfx/dungeon-crawl/${name}.ogg`];
const GLACIAL_IMPACT_FILES = [1, 2, 3].map((take) => `/sfx/fantasy-rpg-dc200/glacial_impact_${take}.ogg`);
const GLASS_IMPACT_FILES = [0, 1, 2, 3, 4].map((take) => `/sfx/marlok-impact-sounds/impact_glass_light_00${take}.ogg`);

/** "cast.<skill>", "cast.<skill>.2" ... sound together; a gap in the numbers ends the row. */
const SOUNDS: Readonly<Record<string, SoundEntry>> = {
  "swing.warrior": { files: fx("swing_sword"), gain: 0.5, rate: 0.97 },
  "swing.assassin": { files: fx("swing_dagger", 2), gain: 0.42, rate: 1.05, pitchVar: 0.09 },
  "swing.mage": { files: fx("swing_staff"), gain: 0.42 },
  "hit.warrior": { files: fx("hit_sword"), gain: 0.6 },
  "hit.assassin": { files: fx("hit_dagger"), gain: 0.55 },
  "hit.mage": { files: fx("hit_magic"), gain: 0.55 },
  "hit.monster": { files: fx("hit_monster"), gain: 0.6 },
  "hurt.self": { files: fx("hurt_armor", 2), gain: 0.4 },
  "hit.stone": { files: fx("stone_hit"), gain: 0.6 },
  crit: { files: fx("crit"), gain: 0.8 },
  "crit.metal": { files: fx("blade_draw"), gain: 0.28, rate: 1.1 },
  "cast.warrior_cleave": { files: fx("swing_sword"), gain: 0.55, rate: 0.94 },
  "cast.warrior_cleave.2": { files: fx("swing_sword"), gain: 0.5, rate: 1.03, delay: 0.22 },
  "cast.warrior_cleave.3": { files: fx("swing_sword"), gain: 0.55, rate: 0.98, delay: 0.44 },
  "impact.warrior_cleave": { files: fx("cleave_impact"), gain: 0.6 },
  "impact.warrior_cleave.2": { files: fx("warcry_wave"), gain: 0.3, rate: 1.1 },
  "skill.warrior_cleave": { files: fx("hit_sword"), gain: 0.55, rate: 0.93 },
  "cast.warrior_quake": { files: fx("swing_sword"), gain: 0.5, rate: 0.86 },
  "cast.warrior_quake.2": { files: fx("hurt_armor", 2), gain: 0.3, rate: 0.9 },
  "impact.warrior_quake": { files: fx("quake", 1), gain: 0.85 },
  "impact.warrior_quake.2": { files: fx("stone_break"), gain: 0.32, rate: 1.1, delay: 0.1 },
  "skill.warrior_quake": { files: fx("hit_monster"), gain: 0.5, rate: 0.88 },
  "cast.warrior_slam": { files: fx("swing_sword"), gain: 0.6, rate: 0.88 },
  "impact.warrior_slam": { files: fx("slam"), gain: 0.8 },
  "skill.warrior_slam": { files: fx("crit"), gain: 0.5, rate: 0.92 },
  "cast.warrior_warcry": { files: fx("warcry"), gain: 0.65, pitchVar: 0.03 },
  "impact.warrior_warcry": { files: fx("warcry_wave"), gain: 0.55 },
  "skill.warrior_warcry.2": { files: fx("hurt_armor", 2), gain: 0.4, rate: 0.85 },
  "cast.assassin_stab": { files: fx("swing_dagger", 2), gain: 0.5, rate: 1.08 },
  "impact.assassin_stab": { files: fx("stab_impact"), gain: 0.6 },
  "skill.assassin_stab": { files: fx("hit_dagger"), gain: 0.55, rate: 0.95 },
  "cast.assassin_fan": { files: fx("knife_throw"), gain: 0.45 },
  "cast.assassin_fan.2": { files: fx("knife_throw"), gain: 0.42, rate: 1.06, delay: 0.09 },
  "cast.assassin_fan.3": { files: fx("knife_throw"), gain: 0.45, rate: 0.95, delay: 0.18 },
  "impact.assassin_fan": { files: fx("knife_hits"), gain: 0.55 },
  "skill.assassin_fan": { files: fx("hit_dagger"), gain: 0.5, rate: 1.05 },
  "cast.assassin_finisher": { files: fx("swing_dagger", 2), gain: 0.45 },
  "cast.assassin_finisher.2": { files: fx("swing_dagger", 2), gain: 0.42, rate: 1.08, delay: 0.14 },
  "cast.assassin_finisher.3": { files: fx("swing_dagger", 2), gain: 0.45, rate: 1.03, delay: 0.28 },
  "cast.assassin_finisher.4": { files: fx("swing_dagger", 2), gain: 0.5, rate: 0.95, delay: 0.44 },
  "impact.assassin_finisher": { files: fx("finisher"), gain: 0.7 },
  "skill.assassin_finisher": { files: fx("hit_dagger"), gain: 0.55, rate: 1.04 },
  "cast.assassin_shadowstep": { files: fx("blade_draw"), gain: 0.4 },
  "skill.assassin_shadowstep.dash": { files: fx("shadow_dash"), gain: 0.6 },
  "skill.assassin_shadowstep": { files: fx("hit_dagger"), gain: 0.55, rate: 0.95 },
  "cast.mage_fire": { files: fx("fire_cast"), gain: 0.65 },
  "skill.mage_fire": { files: fx("fire_hit"), gain: 0.7 },
  "cast.mage_ice": { files: fx("ice_cast"), gain: 0.55 },
  "impact.mage_ice": { files: GLACIAL_IMPACT_FILES, gain: 0.6 },
  "skill.mage_ice": { files: fx("ice_hit"), gain: 0.6 },
  "cast.mage_lightning": { files: fx("lightning_cast", 2), gain: 0.5 },
  "skill.mage_lightning": { files: fx("lightning_hit"), gain: 0.7 },
  "cast.mage_blood": { files: fx("blood_cast"), gain: 0.55 },
  "impact.mage_blood": { files: fx("blood_hit"), gain: 0.6 },
  "skill.mage_blood": { files: fx("hit_monster"), gain: 0.45, rate: 0.9 },
  potion: { files: fx("potion", 2), gain: 0.55 },
  "potion.glass": { files: GLASS_IMPACT_FILES, gain: 0.25 },
  levelUp: { files: tone("level_up"), gain: 0.7, pitchVar: 0 },
  "levelUp.bell": { files: fx("levelup_layer"), gain: 0.55, pitchVar: 0 },
  "pickup.gold": { files: fx("pickup_gold"), gain: 0.5 },
  "pickup.item": { files: fx("pickup_item"), gain: 0.5 },
  "upgrade.ok": { files: tone("upgrade_ok"), gain: 0.55, pitchVar: 0 },
  "upgrade.ok.anvil": { files: fx("upgrade_ok"), gain: 0.65, pitchVar: 0.02 },
  "upgrade.fail": { files: tone("upgrade_fail"), gain: 0.45, pitchVar: 0 },
  "upgrade.fail.glass": { files: fx("upgrade_fail"), gain: 0.7 },
  "enchant.ok": { files: fx("enchant_ok"), gain: 0.65, pitchVar: 0.02 },
  "enchant.fail": { files: fx("enchant_fail"), gain: 0.65 },
  bossSpawn: { files: crawl("boss_spawn"), gain: 0.85, pitchVar: 0.02 },
  "bossSpawn.2": { files: fx("war_horn"), gain: 0.5, pitchVar: 0.02 },
  stoneBreak: { files: fx("stone_break"), gain: 0.85 },
  "stoneBreak.2": { files: GLACIAL_IMPACT_FILES, gain: 0.4, rate: 0.7 },
  teleportOut: { files: tone("teleport_out"), gain: 0.5, pitchVar: 0 },
  teleportIn: { files: tone("teleport_in"), gain: 0.5, pitchVar: 0 },
  "teleport.portal": { files: fx("portal"), gain: 0.55 },
  "loot.rare": { files: crawl("rare_drop"), gain: 0.5, pitchVar: 0 },
  "loot.legendary": { files: crawl("legendary_drop"), gain: 0.7, pitchVar: 0 },
  "enter.dungeon": { files: crawl("dungeon_enter"), gain: 0.6, pitchVar: 0 },
  "ui.click": { files: fx("ui_click", 2), gain: 0.3, pitchVar: 0.08 },
  "ui.open": { files: fx("ui_open"), gain: 0.35 },
  "ui.close": { files: fx("ui_close"), gain: 0.35 },
  "ui.equip": { files: fx("equip_metal"), gain: 0.4 },
  "ui.equip.cloth": { files: fx("equip_cloth"), gain: 0.4 },
  "ui.move": { files: fx("item_move"), gain: 0.35 },
  "ui.coins": { files: fx("coins"), gain: 0.45 },
  "ui.quest.accept": { files: fx("quest_accept"), gain: 0.5 },
  "ui.quest.done": { files: tone("quest_done"), gain: 0.6, pitchVar: 0 },
  "ui.whisper": { files: fx("whisper"), gain: 0.45, pitchVar: 0.02 },
  "ui.error": { files: fx("ui_error"), gain: 0.4 },
  "death.self": { files: crawl("death"), gain: 0.75, pitchVar: 0 },
  "death.self.2": { files: fx("death_fall"), gain: 0.55 },
  "step.grass": { files: fx("step_grass"), gain: 0.3, pitchVar: 0.09 },
  "step.dirt": { files: fx("step_dirt"), gain: 0.3, pitchVar: 0.09 },
  "step.snow": { files: fx("step_snow"), gain: 0.32, pitchVar: 0.09 },
  "step.stone": { files: fx("step_stone"), gain: 0.28, pitchVar: 0.09 },
  "step.wood": { files: fx("step_wood"), gain: 0.28, pitchVar: 0.09 },
  "hoof.hard": { files: fx("hoof_hard", 5), gain: 0.42, pitchVar: 0.09 },
  "hoof.soft": { files: fx("hoof_soft", 5), gain: 0.42, pitchVar: 0.09 },
  "mount.on": { files: fx("mount_on"), gain: 0.55 },
  "mount.off": { files: fx("mount_off"), gain: 0.5 },
  "horse.whistle": { files: fx("whistle"), gain: 0.5, pitchVar: 0.03 },
  "horse.neigh": { files: ["/sfx/velgrove-horse/neigh.wav"], gain: 0.55 },
  "duel.tick": { files: fx("duel_tick"), gain: 0.5, pitchVar: 0.02 },
  "duel.start": { files: fx("duel_start"), gain: 0.8, pitchVar: 0 },
  "duel.win": { files: fx("duel_win"), gain: 0.7, pitchVar: 0 },
  "duel.lose": { files: fx("duel_lose"), gain: 0.65, pitchVar: 0 },
  "boss.cast": { files: fx("boss_cast"), gain: 0.6 },
  "boss.slam": { files: fx("boss_slam"), gain: 0.9 },
  "boss.cone": { files: fx("boss_cone"), gain: 0.7 },
  "boss.line": { files: fx("boss_line"), gain: 0.8 },
  "boss.meteor": { files: fx("boss_meteor"), gain: 0.9 },
  "boss.summon": { files: fx("boss_summon"), gain: 0.7 },
  "boss.enrage": { files: fx("boss_enrage"), gain: 0.8 },
  "boss.heal": { files: fx("boss_heal"), gain: 0.65 },
};

/** A map, because skill ids of the server become keys. */
export const SOUND_TABLE: ReadonlyMap<string, SoundEntry> = new Map([...Object.entries(SOUNDS), ...voiceSounds()]);

/** Loaded at the first press, so that no fight waits for them. */
export const PRELOADED_SOUNDS = [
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
  "pickup.gold",
  "pickup.item",
  "ui.click",
  "ui.open",
  "ui.close",
  "hurt.self",
  "step.grass",
  "step.stone",
];
