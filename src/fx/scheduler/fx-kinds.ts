/** The short pooled effects: how many of each there are, how long they last, and what plays them. */

/** Effects of skills. In the game, `melee-fx-script.ts` draws others instead. */
const SKILL_FX_SLOTS = {
  spin: 4,
  shockwave: 4,
  impact: 4,
  slash: 4,
  fan: 4,
  dance: 4,
  warcry: 2,
  shadow: 4,
};

/** Effects of all other events. */
const EVENT_FX_SLOTS = {
  hit: 8,
  crit: 4,
  levelUp: 2,
  upgradeOk: 2,
  upgradeFail: 2,
  bossSpawn: 1,
  stoneBreak: 3,
  teleport: 2,
};

/** How many of each kind can run at once. The order is that of the slots. */
export const FX_SLOTS = { ...SKILL_FX_SLOTS, ...EVENT_FX_SLOTS };

export type FxKind = keyof typeof FX_SLOTS;

export const FX_KINDS = Object.keys(FX_SLOTS) as readonly FxKind[];
/** The kinds that play in every visit. */
export const EVENT_FX_KINDS = Object.keys(EVENT_FX_SLOTS) as readonly FxKind[];

/** Seconds. */
export const FX_DURATIONS: Readonly<Record<FxKind, number>> = {
  spin: 0.55,
  shockwave: 0.7,
  impact: 0.5,
  slash: 0.35,
  fan: 0.45,
  dance: 0.65,
  warcry: 0.8,
  shadow: 0.55,
  hit: 0.3,
  crit: 0.45,
  levelUp: 1.4,
  upgradeOk: 1,
  upgradeFail: 0.8,
  bossSpawn: 1.6,
  stoneBreak: 0.9,
  teleport: 1,
};

/** Where the effect of a skill plays. At the caster it is as large as the skill reaches. */
export const FX_ANCHORS: Readonly<Partial<Record<FxKind, "caster" | "target">>> = {
  spin: "caster",
  shockwave: "caster",
  impact: "target",
  slash: "target",
  fan: "caster",
  dance: "target",
};

const SKILL_KINDS: ReadonlyMap<string, FxKind> = new Map<string, FxKind>([
  ["warrior_cleave", "spin"],
  ["warrior_quake", "shockwave"],
  ["warrior_slam", "impact"],
  ["assassin_stab", "slash"],
  ["assassin_fan", "fan"],
  ["assassin_finisher", "dance"],
  ["assassin_shadowstep", "slash"],
]);

export function meleeFxKind(skillId: string): FxKind | null {
  return SKILL_KINDS.get(skillId) ?? null;
}

export function buffFxKind(skillId: string): FxKind | null {
  return skillId === "warrior_warcry" ? "warcry" : null;
}

/** Colours the star of a hit. "" or nothing for monsters and unknown ids. */
export function hitVariant(cls: string | null | undefined): 0 | 1 | 2 {
  if (!cls) return 0;
  return cls === "assassin" ? 2 : 1;
}
