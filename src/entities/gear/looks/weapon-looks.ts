/** The models of weapons, by their names in the catalogue. The tables have one row for each level step. */

import { DEFAULT_GRIP, type Grip, ZERO_GRIP } from "#entities/gear/weapon-grips";
import type { ClassId, RareTier } from "#shared/protocol/words";
import type { Rgb } from "#world/scene/rgb";
import { RARE_WEAPON_GLOWS, RARITY_SUFFIXES } from "./gear-styles";
import type { ShieldLook } from "./shield-looks";

export interface WeaponLook extends ShieldLook {
  aura?: readonly [Rgb, Rgb];
}

type WeaponKind = "sword" | "dagger" | "staff";
const WEAPON_KINDS: readonly WeaponKind[] = ["sword", "dagger", "staff"];

const TREVO = "trevo-fantasy-weapons/";
const BELMUND = "belmund-fantasy-weapons/";
const LP = "lp-weapon-pack/";
const KNIVES = "vip-knives/";
const STAFFS = "mage-staffs/";

function look(file: string, scale: number, tint: Rgb | null = null, grip: Grip = DEFAULT_GRIP): WeaponLook {
  return { file, scale, grip, tint };
}

const WEAPON_STEP_LOOKS: readonly ({ step: number } & Record<WeaponKind, WeaponLook>)[] = [
  {
    step: 1,
    sword: look(`${TREVO}knights_longsword.glb`, 1.9),
    dagger: look(`${KNIVES}knife_11.glb`, 0.95),
    staff: look(`${STAFFS}runovar.glb`, 3),
  },
  {
    step: 10,
    sword: look(`${TREVO}falchion.glb`, 1.95),
    dagger: look(`${KNIVES}knife_3.glb`, 1),
    staff: look(`${STAFFS}aetherion.glb`, 3.05),
  },
  {
    step: 20,
    sword: look(`${TREVO}highland_claymore.glb`, 2.1),
    dagger: look(`${KNIVES}knife_8.glb`, 1.05),
    staff: look(`${STAFFS}eldergrove_verdant.glb`, 3.1),
  },
  {
    step: 30,
    sword: look(`${TREVO}orcish_cleaver.glb`, 2.15, null, ZERO_GRIP),
    dagger: look(`${KNIVES}knife_2.glb`, 1.1),
    staff: look(`${STAFFS}runebane.glb`, 3.15),
  },
  {
    step: 40,
    sword: look(`${BELMUND}pirate_cutlass.glb`, 2.2, [1.5, 1.5, 1.6]),
    dagger: look(`${KNIVES}knife_6.glb`, 1.12),
    staff: look(`${STAFFS}eldergrove_ember.glb`, 3.2),
  },
  {
    step: 50,
    sword: look(`${LP}sword_1.glb`, 2.25),
    dagger: look(`${KNIVES}knife_10.glb`, 1.15, [0.9, 1, 1.15]),
    staff: look(`${STAFFS}astravor.glb`, 3.25),
  },
  {
    step: 60,
    sword: look(`${TREVO}highland_claymore.glb`, 2.32, [1.6, 0.85, 0.4]),
    dagger: look(`${TREVO}rogues_dagger.glb`, 1.18, [1.6, 0.85, 0.4]),
    staff: look(`${STAFFS}eldergrove_frost.glb`, 3.3),
  },
  {
    step: 70,
    sword: look(`${LP}sword_2.glb`, 2.38),
    dagger: look(`${KNIVES}knife_1.glb`, 1.22),
    staff: look(`${STAFFS}voidspire.glb`, 3.35),
  },
  {
    step: 80,
    sword: look(`${TREVO}knights_longsword.glb`, 2.45, [0.72, 0.68, 1.05]),
    dagger: look(`${TREVO}jeweled_dagger.glb`, 1.26, [0.72, 0.68, 1.05]),
    staff: look(`${STAFFS}astralyn.glb`, 3.4),
  },
  {
    step: 90,
    sword: look(`${TREVO}crystal_greatsword.glb`, 2.55, [0.6, 0.3, 1.25]),
    dagger: look(`${BELMUND}shadowfang_dagger.glb`, 1.3, [0.6, 0.3, 1.25]),
    staff: look(`${STAFFS}astralscepter.glb`, 3.45),
  },
  {
    step: 99,
    sword: look(`${TREVO}crystal_greatsword.glb`, 2.64, [0.5, 1.15, 1.4]),
    dagger: look(`${BELMUND}shadowfang_dagger.glb`, 1.34, [0.5, 1.15, 1.4]),
    staff: look(`${STAFFS}astralscepter.glb`, 3.52, [0.5, 1.15, 1.4]),
  },
];

const MYTHIC_WEAPON_SETS: Readonly<Record<WeaponKind, { tint: Rgb; glow: Rgb; aura: readonly [Rgb, Rgb] }>> = {
  sword: {
    tint: [1.55, 0.72, 0.3],
    glow: [0.16, 0.04, 0.01],
    aura: [
      [1, 0.85, 0.3],
      [1, 0.25, 0.15],
    ],
  },
  dagger: {
    tint: [0.42, 0.1, 0.16],
    glow: [0.5, 0.02, 0.1],
    aura: [
      [1, 0.15, 0.3],
      [0.55, 0.1, 1],
    ],
  },
  staff: {
    tint: [1.45, 1.15, 0.55],
    glow: [0.1, 0.03, 0.16],
    aura: [
      [1, 0.9, 0.45],
      [0.6, 0.3, 1],
    ],
  },
};

const SPECIAL_SWORD = `${TREVO}crystal_greatsword.glb`;
const SPECIAL_DAGGER = `${KNIVES}knife_9.glb`;

/** The numbers are the scales of the three kinds of weapons. */
const SPECIAL_WEAPON_STEPS: readonly ({ step: number; staffFile: string; tint: Rgb | null } & Record<
  WeaponKind,
  number
>)[] = [
  { step: 20, sword: 2.3, dagger: 1.2, staff: 3.2, staffFile: "voidspire.glb", tint: null },
  { step: 30, sword: 2.35, dagger: 1.22, staff: 3.24, staffFile: "voidspire.glb", tint: [0.92, 0.9, 0.85] },
  { step: 40, sword: 2.4, dagger: 1.24, staff: 3.28, staffFile: "voidspire.glb", tint: [1.2, 1.05, 0.75] },
  { step: 60, sword: 2.48, dagger: 1.27, staff: 3.34, staffFile: "astralyn.glb", tint: [0.75, 1, 1.4] },
  { step: 80, sword: 2.55, dagger: 1.3, staff: 3.4, staffFile: "astralyn.glb", tint: [1.5, 0.6, 0.4] },
  { step: 90, sword: 2.62, dagger: 1.33, staff: 3.46, staffFile: "astralyn.glb", tint: [0.6, 0.45, 1.1] },
  { step: 99, sword: 2.7, dagger: 1.36, staff: 3.55, staffFile: "astralyn.glb", tint: [1.3, 1.2, 0.62] },
];

/** Tints of the mages' staffs. Those of other weapons are in the rows above. */
const COSMETIC_TINTS: ReadonlyMap<string, Rgb> = new Map<string, Rgb>([
  ["alev", [1.9, 0.62, 0.18]],
  ["mahzen", [0.75, 0.95, 0.7]],
  ["buzul", [0.55, 1.05, 1.6]],
  ["azdaha", [1.7, 0.35, 0.25]],
  ["hilal", [1.3, 1.38, 1.55]],
  ["korpence", [2, 0.85, 0.3]],
  ["ejderkiran", [0.55, 0.24, 0.22]],
  ["vip_altin", [1.55, 1.2, 0.5]],
]);

const COSMETIC_LOOKS: Readonly<Record<string, Partial<Record<ClassId, WeaponLook>>>> = {
  alev: {
    warrior: look(`${TREVO}crystal_greatsword.glb`, 2.35, [1.9, 0.62, 0.18]),
    assassin: look(`${TREVO}jeweled_dagger.glb`, 1.18, [1.9, 0.62, 0.18]),
    mage: look(`${STAFFS}eldergrove_ember.glb`, 3.3),
  },
  mahzen: {
    warrior: look(`${TREVO}highland_claymore.glb`, 2.4, [0.75, 0.95, 0.7]),
    assassin: look(`${BELMUND}shadowfang_dagger.glb`, 1.2, [0.75, 0.95, 0.7]),
    mage: look(`${STAFFS}runebane.glb`, 3.3),
  },
  buzul: {
    warrior: look(`${TREVO}crystal_greatsword.glb`, 2.45, [0.55, 1.05, 1.6]),
    assassin: look(`${TREVO}elven_leaf_blade.glb`, 1.25, [0.55, 1.05, 1.6]),
    mage: look(`${STAFFS}eldergrove_frost.glb`, 3.35),
  },
  azdaha: {
    warrior: look(`${TREVO}knights_longsword.glb`, 2.5, [1.7, 0.35, 0.25]),
    assassin: look(`${TREVO}rogues_dagger.glb`, 1.25, [1.7, 0.35, 0.25]),
    mage: look(`${STAFFS}voidspire.glb`, 3.4),
  },
  hilal: {
    warrior: look(`${TREVO}falchion.glb`, 2.3, [1.3, 1.38, 1.55]),
    assassin: look(`${TREVO}elven_leaf_blade.glb`, 1.2, [1.6, 1.7, 1.9]),
    mage: look(`${STAFFS}astralyn.glb`, 3.35),
  },
  korpence: {
    warrior: look(`${TREVO}orcish_cleaver.glb`, 2.35, [2, 0.85, 0.3]),
    assassin: look(`${BELMUND}shadowfang_dagger.glb`, 1.22, [2, 0.85, 0.3]),
    mage: look(`${STAFFS}aetherion.glb`, 3.3),
  },
  ejderkiran: {
    warrior: look(`${TREVO}highland_claymore.glb`, 2.5, [0.55, 0.24, 0.22]),
    assassin: look(`${BELMUND}shadowfang_dagger.glb`, 1.25, [0.55, 0.24, 0.22]),
    mage: look(`${STAFFS}voidspire.glb`, 3.45),
  },
  vip_altin: {
    warrior: look(`${TREVO}knights_longsword.glb`, 2.45, [1.55, 1.2, 0.5]),
    assassin: look(`${TREVO}jeweled_dagger.glb`, 1.22, [1.55, 1.2, 0.5]),
    mage: look(`${STAFFS}astralscepter.glb`, 3.45),
  },
  hilalbicak: { assassin: look(`${KNIVES}knife_4.glb`, 1.15) },
  halka: { assassin: look(`${KNIVES}knife_7.glb`, 1.15) },
  golgesis: { assassin: look(`${KNIVES}knife_5.glb`, 1.15) },
};

/** Level steps of the monsters' weapons, "sword_1" to "sword_7" and "dagger_1" to "dagger_7". */
const NUMBERED_STEPS = [1, 10, 20, 30, 40, 50, 70];

export const WEAPON_LOOKS: ReadonlyMap<string, WeaponLook> = buildWeaponLooks();

/** Model files of the weapons that new players have. */
export const FIRST_WEAPONS: readonly string[] = WEAPON_KINDS.map((kind) => WEAPON_STEP_LOOKS[0]![kind].file);

/** Prefers a look that is specific to the class. */
export function weaponLook(model: string, cls?: ClassId): WeaponLook | null {
  return (cls && WEAPON_LOOKS.get(`${model}_${cls}`)) ?? WEAPON_LOOKS.get(model) ?? null;
}

function buildWeaponLooks(): Map<string, WeaponLook> {
  const looks = new Map<string, WeaponLook>();
  for (const row of WEAPON_STEP_LOOKS) {
    for (const kind of WEAPON_KINDS) {
      const key = `${kind}_l${row.step}`;
      looks.set(key, row[kind]);
      looks.set(key + RARITY_SUFFIXES.nadir, rareForm(row[kind], "nadir"));
      looks.set(key + RARITY_SUFFIXES.cok_nadir, rareForm(row[kind], "cok_nadir"));
      if (row.step === 90) looks.set(key + RARITY_SUFFIXES.mitik, { ...row[kind], ...MYTHIC_WEAPON_SETS[kind] });
      const number = NUMBERED_STEPS.indexOf(row.step) + 1;
      if (number > 0 && kind !== "staff") looks.set(`${kind}_${number}`, row[kind]);
    }
  }
  for (const row of SPECIAL_WEAPON_STEPS) {
    looks.set(`sword_special_l${row.step}`, look(SPECIAL_SWORD, row.sword, row.tint));
    looks.set(`dagger_special_l${row.step}`, look(SPECIAL_DAGGER, row.dagger, row.tint));
    looks.set(`staff_special_l${row.step}`, look(STAFFS + row.staffFile, row.staff, row.tint));
  }
  looks.set("sword_special", look(SPECIAL_SWORD, 2.3));
  looks.set("dagger_special", look(SPECIAL_DAGGER, 1.2));
  for (const [name, byClass] of Object.entries(COSMETIC_LOOKS)) {
    for (const [cls, worn] of Object.entries(byClass)) {
      const tint = cls === "mage" ? (COSMETIC_TINTS.get(name) ?? null) : worn.tint;
      looks.set(`look_${name}_${cls}`, { ...worn, tint });
    }
  }
  return looks;
}

function rareForm(plain: WeaponLook, tier: Exclude<RareTier, "mitik">): WeaponLook {
  return { ...plain, tint: plain.tint ?? [1, 1, 1], glow: RARE_WEAPON_GLOWS[tier] };
}
