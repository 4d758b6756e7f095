import { type Grip, SHIELD_GRIP } from "#entities/gear/weapon-grips";
import type { Rgb } from "#world/scene/rgb";
import { parseGearName } from "./gear-styles";

/**
 * `file`: path below "/assets/". The tint is multiplied with the texture's colour, the glow is added. Values may exceed
 * 1.
 */
export interface ShieldLook {
  file: string;
  scale: number;
  grip: Grip;
  tint: Rgb | null;
  glow?: Rgb;
}

const ADV = "torvex-adventurers-extra/weapons/";
const SKEL = "torvex-skeletons-extra/weapons/";

const SHIELD_LOOKS: ReadonlyMap<number, ShieldLook> = new Map<number, ShieldLook>([
  [1, { file: `${ADV}shield_round.gltf`, scale: 0.9, grip: SHIELD_GRIP, tint: null }],
  [10, { file: `${ADV}shield_square.gltf`, scale: 0.92, grip: SHIELD_GRIP, tint: null }],
  [20, { file: `${ADV}shield_badge_color.gltf`, scale: 0.95, grip: SHIELD_GRIP, tint: null }],
  [30, { file: `${SKEL}Skeleton_Shield_Large_A.gltf`, scale: 0.95, grip: SHIELD_GRIP, tint: [1.05, 1, 0.92] }],
  [40, { file: `${ADV}shield_round_color.gltf`, scale: 1, grip: SHIELD_GRIP, tint: [1.25, 1.05, 0.6] }],
  [50, { file: `${ADV}shield_square_color.gltf`, scale: 1.02, grip: SHIELD_GRIP, tint: [0.8, 1, 1.35] }],
  [60, { file: `${ADV}shield_badge.gltf`, scale: 1.05, grip: SHIELD_GRIP, tint: [1.5, 0.85, 0.5] }],
  [70, { file: `${ADV}shield_spikes.gltf`, scale: 1.08, grip: SHIELD_GRIP, tint: [1.4, 0.75, 0.55] }],
  [80, { file: `${SKEL}Skeleton_Shield_Large_B.gltf`, scale: 1.1, grip: SHIELD_GRIP, tint: [0.75, 0.68, 1.05] }],
  [90, { file: `${ADV}shield_spikes_color.gltf`, scale: 1.12, grip: SHIELD_GRIP, tint: [0.75, 0.45, 1.25] }],
  [99, { file: `${ADV}shield_spikes_color.gltf`, scale: 1.16, grip: SHIELD_GRIP, tint: [0.55, 1.1, 1.35] }],
]);

export function shieldLook(model: string): ShieldLook | null {
  const gear = parseGearName(model);
  const look = gear?.family === "shield" ? SHIELD_LOOKS.get(gear.step) : undefined;
  if (!gear || !look) return null;
  return gear.glow ? { ...look, glow: gear.glow } : look;
}
