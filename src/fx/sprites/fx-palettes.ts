/** The colours that spells, blows and events are drawn in. */
import type { Rgb } from "#world/scene/rgb";

export type School = "arcane" | "fire" | "ice" | "blood" | "lightning";

export const SCHOOL_COLORS: Readonly<Record<School, { glow: Rgb; core: Rgb }>> = {
  arcane: { glow: [0.55, 0.35, 1], core: [0.85, 0.8, 1] },
  fire: { glow: [1, 0.45, 0.1], core: [1, 0.85, 0.5] },
  ice: { glow: [0.3, 0.75, 1], core: [0.85, 0.97, 1] },
  blood: { glow: [0.9, 0.06, 0.1], core: [1, 0.45, 0.4] },
  lightning: { glow: [0.4, 0.65, 1], core: [0.9, 0.95, 1] },
};

export const MELEE_STEEL: Rgb = [0.75, 0.88, 1];
export const MELEE_WHITE: Rgb = [1, 1, 1];
export const MELEE_GOLD: Rgb = [1, 0.72, 0.25];
export const MELEE_EMBER: Rgb = [1, 0.4, 0.08];
export const MELEE_VIOLET: Rgb = [0.62, 0.3, 1];
export const MELEE_LILAC: Rgb = [0.92, 0.82, 1];
export const MELEE_DUSK: Rgb = [0.16, 0.06, 0.24];

export const EVENT_PALE_GOLD: Rgb = [1, 0.95, 0.72];
export const EVENT_GOLD: Rgb = [1, 0.74, 0.26];
export const EVENT_LILAC: Rgb = [0.93, 0.82, 1];
export const EVENT_PURPLE: Rgb = [0.66, 0.34, 1];
export const EVENT_SALMON: Rgb = [1, 0.45, 0.35];
export const EVENT_VIOLET: Rgb = [0.6, 0.22, 0.95];
