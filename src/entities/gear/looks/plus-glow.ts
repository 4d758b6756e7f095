/** Colours of the outlines of upgraded gear: it glows from +4 on, and pulses from +9. `seconds`: any clock. */
import type { Color3 } from "@babylonjs/core/Maths/math.color";

export function plusTier(plus: number): 0 | 1 | 2 | 3 {
  if (plus >= 9) return 3;
  if (plus >= 7) return 2;
  return plus >= 4 ? 1 : 0;
}

function glowPulse(seconds: number): number {
  return Math.sin(0.9 * Math.PI * seconds) ** 2;
}

/** Writes the colour into `out` and returns it. */
export function weaponPlusGlow(plus: number, seconds: number, out: Color3): Color3 {
  switch (plusTier(plus)) {
    case 0:
      return out.set(0, 0, 0);
    case 1:
      return out.set(0.42, 0.3, 0.1);
    case 2:
      return out.set(0.72, 0.5, 0.15).scaleToRef(plus === 7 ? 0.86 : 1, out);
    case 3:
      return out.set(1, 0.86, 0.42).scaleToRef(1.1 * glowPulse(seconds), out);
  }
}

export function armorPlusGlow(plus: number, seconds: number, out: Color3): Color3 {
  if (plusTier(plus) === 3) return out.set(1, 0.86, 0.42).scaleToRef(0.85 * glowPulse(seconds), out);
  return weaponPlusGlow(plus, seconds, out).scaleToRef(0.6, out);
}
