/** Variant, rotation and glow of the rune stones. */
import { clamp01 } from "#shared/clamp";
import type { Point } from "#shared/protocol/words";

export type RuneKind = "wisdom" | "fire" | "power" | "nature";
export type RuneVariant = 1 | 2 | 3;

export function runeStonePath(rune: RuneKind, variant: RuneVariant, low: boolean): string {
  return `vip-runestones/${rune}_${variant}${low ? "_low" : ""}.glb`;
}

/** Computed from a hash of the position, so that all players see the same stone. `yaw`: in [0, 2π). */
export function runeStonePlacement(x: number, z: number, face: Readonly<Point>): { variant: RuneVariant; yaw: number } {
  let hash = Math.imul(Math.round(2 * x), 73856093) ^ Math.imul(Math.round(2 * z), 19349663);
  hash ^= hash >>> 13;
  hash = Math.imul(hash, 1540483477);
  hash = (hash ^ (hash >>> 15)) >>> 0;

  const dx = face.x - x;
  const dz = face.z - z;
  const base = Math.hypot(dx, dz) < 1 ? degrees((hash >>> 4) % 360) : Math.atan2(dx, dz);
  const yaw = (base + degrees(((hash >>> 8) % 61) - 30)) % (2 * Math.PI);
  return { variant: (1 + (hash % 3)) as RuneVariant, yaw: yaw < 0 ? yaw + 2 * Math.PI : yaw };
}

/** Brightness of the runes. `hit`: falls from 1 to 0 after each hit. */
export function runeGlow(nowMs: number, phase: number, hit: number, dead: boolean): number {
  if (dead) return 0;
  return 2.6 + 0.7 * Math.sin(0.0021 * nowMs + phase) + 4.5 * clamp01(hit);
}

function degrees(angle: number): number {
  return (angle * Math.PI) / 180;
}
