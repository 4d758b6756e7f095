/** How the monsters sound: each family has its voices, and each model speaks higher or lower than its family. */

import type { SoundEntry } from "./sound-table";

export type VoiceKind = "aggro" | "attack" | "hurt" | "death" | "idle";

type Takes = readonly [takes: number, gain: number];

/** Number of recordings and gain. A family is silent in the situations that it has no entry for. */
const VOICE_TAKES = {
  undead: { aggro: [3, 0.36], attack: [3, 0.32], hurt: [3, 0.26], death: [3, 0.34], idle: [3, 0.22] },
  beast: { aggro: [3, 0.36], attack: [3, 0.32], hurt: [4, 0.22], death: [3, 0.3], idle: [3, 0.22] },
  brute: { aggro: [3, 0.42], attack: [3, 0.36], hurt: [3, 0.3], death: [3, 0.38], idle: [3, 0.24] },
  ghost: { aggro: [3, 0.3], attack: [3, 0.28], hurt: [3, 0.24], death: [3, 0.3], idle: [3, 0.16] },
  insect: { aggro: [3, 0.32], attack: [3, 0.3], hurt: [3, 0.26], death: [3, 0.38], idle: [3, 0.16] },
  reptile: { aggro: [3, 0.32], attack: [3, 0.3], hurt: [3, 0.24], death: [3, 0.3], idle: [3, 0.16] },
  demon: { aggro: [3, 0.4], attack: [3, 0.34], hurt: [3, 0.28], death: [3, 0.38], idle: [3, 0.2] },
  golem: { aggro: [3, 0.4], attack: [3, 0.36], hurt: [3, 0.3], death: [3, 0.4], idle: [3, 0.2] },
  humanoid: { aggro: [3, 0.34], attack: [3, 0.3], hurt: [3, 0.26], death: [3, 0.32] },
  dragon: { aggro: [3, 0.46], attack: [3, 0.4], hurt: [3, 0.32], death: [3, 0.44], idle: [3, 0.26] },
} satisfies Record<string, Partial<Record<VoiceKind, Takes>>>;

export type VoiceFamily = keyof typeof VOICE_TAKES;

/** Families without idle recordings: they use those of `aggro`. */
const IDLE_FROM_AGGRO_FAMILIES: ReadonlySet<string> = new Set(["ghost", "insect", "reptile", "demon", "golem"]);

/** Playback rate by model. */
const FAMILY_MODELS: Readonly<Record<VoiceFamily, Readonly<Record<string, number>>>> = {
  beast: {
    wolf: 1,
    ice_wolf: 0.95,
    dz_ice_wolf: 0.97,
    jackal: 1.15,
    red_hound: 1.08,
    frost_hound: 0.92,
    ember_hound: 0.88,
  },
  brute: {
    bear: 1,
    snow_beast: 0.95,
    white_yeti: 0.88,
    old_claw: 0.94,
    red_brute: 1.04,
    sand_king: 1,
    dz_ice_mother: 0.96,
  },
  undead: {
    zombie: 1,
    skel_er: 1.1,
    bone_guard: 0.95,
    bone_lord: 0.96,
    guardian: 0.92,
    shadow_guard: 0.86,
    dz_crypt_zombie: 0.97,
    dz_crypt_skel: 1.12,
    dz_crypt_warden: 0.93,
    frozen_dead: 0.9,
  },
  ghost: {
    shade: 0.95,
    valley_ghost: 1.05,
    ghost_priest: 0.92,
    dz_crypt_king: 0.9,
    dz_ice_djinn: 1.1,
    snow_wraith: 1.14,
    void_watcher: 0.86,
    void_priest: 0.89,
  },
  insect: { sand_crab: 1.05, black_spider: 0.92 },
  reptile: { desert_snake: 1.06, ash_lizard: 0.94, dz_fire_lizard: 0.98 },
  demon: {
    fire_imp: 1.2,
    winged_demon: 1.02,
    dark_demon: 0.9,
    void_beast: 0.85,
    shadow_lord: 0.97,
    dz_fire_warden: 0.94,
    void_sovereign: 0.95,
    void_walker: 0.82,
  },
  golem: { ice_golem: 1.06, lava_golem: 0.95, frost_giant: 0.98, dz_ice_guard: 1.02, magma_brute: 0.9 },
  humanoid: {
    sand_bandit: 1,
    forest_bandit: 1.05,
    dark_knight: 0.9,
    shadow_executioner: 0.84,
    shadow_stalker: 0.95,
    ancient_shade: 0.82,
  },
  dragon: {
    fire_dragon: 1.04,
    dz_fire_whelp: 1.32,
    dz_fire_dragon: 1,
    black_dragon: 0.94,
    gold_dragon: 1,
    void_dragon: 0.96,
  },
};

export const MONSTER_VOICES: ReadonlyMap<string, { family: VoiceFamily; rate: number }> = new Map(
  Object.entries(FAMILY_MODELS).flatMap(([family, models]) =>
    Object.entries(models).map(([model, rate]) => [model, { family: family as VoiceFamily, rate }] as const),
  ),
);

/** The keys read "mon.<family>.<kind>". */
export function buildVoiceSounds(): [key: string, entry: SoundEntry][] {
  return Object.entries<Partial<Record<VoiceKind, Takes>>>(VOICE_TAKES).flatMap(([family, kinds]) =>
    Object.entries(kinds).map(([kind, [takes, gain]]): [string, SoundEntry] => {
      const source = kind === "idle" && IDLE_FROM_AGGRO_FAMILIES.has(family) ? "aggro" : kind;
      const files = Array.from(
        { length: takes },
        (_, take) => `/sfx/monster-voices/${family}/${source}_${take + 1}.ogg`,
      );
      return [`mon.${family}.${kind}`, { files, gain }];
    }),
  );
}
