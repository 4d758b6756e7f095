/** Colours of gear without a model of its own, by level, and the naming scheme of gear in the catalogue. */
import type { RareTier } from "#shared/protocol/words";
import type { Rgb } from "#world/scene/rgb";

/** From each of these levels on, gear has a new look. */
export const LOOK_STEPS: readonly number[] = [1, 10, 20, 30, 40, 50, 60, 70, 80, 90, 99];

/** Suffixes that the keys of looks have for rare gear. */
export const RARITY_SUFFIXES: Readonly<Record<RareTier, string>> = { nadir: "_n", cok_nadir: "_v", mitik: "_m" };

/** Glow colours of weapons, shields and other rare gear. */
export const RARE_WEAPON_GLOWS: Readonly<Record<Exclude<RareTier, "mitik">, Rgb>> = {
  nadir: [0, 0.09, 0.08],
  cok_nadir: [0.14, 0.01, 0.11],
};

export interface GearStyle {
  accent: Rgb;
  leather: Rgb;
}

const GEAR_STYLES: ReadonlyMap<number, GearStyle> = new Map<number, GearStyle>([
  [1, { accent: [1, 0.5, 0.15], leather: [0.55, 0.36, 0.2] }],
  [10, { accent: [0.6, 0.8, 1], leather: [0.32, 0.3, 0.34] }],
  [20, { accent: [0.95, 0.08, 0.1], leather: [0.5, 0.12, 0.1] }],
  [30, { accent: [0.92, 0.88, 0.78], leather: [0.36, 0.33, 0.28] }],
  [40, { accent: [0.45, 1, 0.25], leather: [0.72, 0.56, 0.32] }],
  [50, { accent: [0.45, 0.85, 1], leather: [0.6, 0.68, 0.78] }],
  [60, { accent: [1, 0.4, 0.1], leather: [0.3, 0.16, 0.1] }],
  [70, { accent: [1, 0.12, 0.08], leather: [0.42, 0.06, 0.05] }],
  [80, { accent: [0.65, 0.25, 1], leather: [0.18, 0.14, 0.24] }],
  [90, { accent: [0.8, 0.15, 1], leather: [0.14, 0.08, 0.2] }],
  [99, { accent: [0.25, 0.95, 1], leather: [0.07, 0.15, 0.2] }],
]);

export type GearFamily = "helmet" | "hood" | "shield" | "bracer" | "boots" | "earring" | "bracelet";

export interface GearName {
  family: GearFamily;
  step: number;
  style: GearStyle;
  rarity: Exclude<RareTier, "mitik"> | null;
  /** Null for common gear. */
  glow: Rgb | null;
}

/** Null if the name isn't gear, or has an unknown level. */
export function parseGearName(model: string): GearName | null {
  const match = /^(helmet|hood|shield|bracer|boots|earring|bracelet)_l(\d+)(_n|_v)?$/.exec(model);
  const step = Number(match?.[2]);
  const style = GEAR_STYLES.get(step);
  if (!match || !style || match[2] !== String(step)) return null;
  const rarity = match[3] === undefined ? null : match[3] === "_n" ? "nadir" : "cok_nadir";
  return { family: match[1] as GearFamily, step, style, rarity, glow: rarity && RARE_WEAPON_GLOWS[rarity] };
}
