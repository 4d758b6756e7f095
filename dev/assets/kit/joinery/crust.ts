/** Rock of whole landscapes: beds of an old sea floor, what grows or lies on them, fire below. */
import type { Ramp } from "../paint/palette";
import { clamp, smoothstep } from "../vector";
import { FIRE, hash, lumps, type Substance, worn } from "./substances";

export interface Cover {
  colours: Ramp;
  /** From 0, only where it lies flat, to 1, nearly everywhere. */
  amount: number;
  /** Only above this share of the model's height: snow on a peak. */
  above?: number;
}

export interface CrustLook {
  /** One ramp is plain rock, several lie on each other in beds. */
  beds: readonly Ramp[];
  /** Metres from one bed to the next. Patches, chips and worn edges grow with it. */
  grain: number;
  /** How far it has split along its planes: 0 for soft tuff, 1 for crags. */
  broken?: number;
  cover?: Cover;
  /** Cracks that burn, up to this share of the model's height. */
  fire?: number;
}

/** Moss, snow, sand or leaves wherever something can lie; `grain` is the size of its patches in metres. */
export const overgrown =
  (under: Substance, { colours, amount, above = 0 }: Cover, grain: number): Substance =>
  (spot, coat) => {
    const [x, y, z] = [spot.x / grain, spot.y / grain, spot.z / grain];
    const broad = lumps(x * 0.8, y * 0.8, z * 0.8, 3);
    const chips = lumps(x * 3.6, y * 3.6, z * 3.6, 5) * 0.6 + lumps(x * 9, y * 9, z * 9, 6) * 0.4;
    const low = above > 0 ? smoothstep(above + 0.08, above - 0.08, spot.rise + broad * 0.07) * 2 : 0;
    const growth = spot.up * 0.8 + broad * 0.4 + chips * 0.16 + amount - 0.95 - low;
    if (growth <= 0) {
      under(spot, coat);
      coat.light -= smoothstep(-0.1, 0, growth) * 0.12 * (1 - coat.glow);
      return;
    }
    coat.ramp = colours;
    coat.light = 0.45 + clamp(growth * 2.4) * 0.28 + chips * 0.12;
  };

/**
 * The planes along which rock breaks: every place belongs to the nearest of scattered points. `shade` is the plane's
 * own light, `gap` how far its edge is, 0 in the crack.
 */
function fracture(x: number, y: number, z: number): { shade: number; gap: number } {
  const [column, row, layer] = [Math.round(x), Math.round(y), Math.round(z)];
  let [first, second, shade] = [9, 9, 0];
  for (let i = column - 1; i <= column; i++) {
    for (let j = row - 1; j <= row; j++) {
      for (let k = layer - 1; k <= layer; k++) {
        const seed = hash(i, j, k + 300);
        const away = Math.hypot(
          i + 0.2 + seed * 0.6 - x,
          j + 0.2 + ((seed * 7.3) % 1) * 0.6 - y,
          k + 0.2 + ((seed * 13.7) % 1) * 0.6 - z,
        );
        if (away < first) [second, first, shade] = [first, away, (seed * 29.1) % 1];
        else if (away < second) second = away;
      }
    }
  }
  return { shade, gap: second - first };
}

export function crust({ beds, grain, broken = 0.5, cover, fire = 0 }: CrustLook): Substance {
  const stone: Substance = (spot, coat) => {
    const [x, y, z] = [spot.x / grain, spot.y / grain, spot.z / grain];
    const broad = lumps(x * 0.8, y * 0.8, z * 0.8, 3);
    const chips = lumps(x * 3.6, y * 3.6, z * 3.6, 5) * 0.6 + lumps(x * 9, y * 9, z * 9, 6) * 0.4;
    // rain runs down and leaves long marks
    const streaks = lumps(x * 3.2, y * 0.4, z * 3.2, 9) * 0.6 + lumps(x * 8, y * 0.9, z * 8, 10) * 0.4;
    const { shade, gap } = fracture(x * 1.5 + chips * 0.12, y * 1.15 + broad * 0.2, z * 1.5 + chips * 0.1);
    const split = broken * clamp(0.45 + lumps(x * 0.9, y * 0.7, z * 0.9, 21) * 1.3);
    const level = y + x * 0.13 - z * 0.07 + broad * 0.3 + chips * 0.03;
    const bed = Math.floor(level);
    const above = level - bed;
    const joint = smoothstep(0.08, 0.02, above) * (beds.length > 1 ? 1 : 0.6);
    const lip = smoothstep(0.05, 0.1, above) * smoothstep(0.2, 0.1, above) * 0.07;
    coat.ramp = beds[Math.floor(hash(bed, 2, 7) * beds.length)] as Ramp;
    coat.light =
      0.46 +
      (hash(bed, 5, 1) - 0.5) * 0.14 +
      broad * 0.09 +
      chips * 0.1 +
      streaks * 0.11 +
      split * ((shade - 0.5) * 0.2 - smoothstep(0.11, 0.01, gap) * 0.13 + smoothstep(0.3, 0.12, gap) * 0.05) +
      lip +
      worn(spot.inside, grain * 0.13) * clamp(0.3 + chips * 1.2 + broad * 0.8) * 0.17 -
      joint * 0.17;
    if (fire === 0 || spot.rise > fire) return;
    // the same net as in the burning ground: wide and bright at the foot, closed towards the top
    const heat = smoothstep(fire, fire * 0.1, spot.rise + 0.05 - lumps(x * 0.45, y * 0.3, z * 0.45, 31) * 0.5 * fire);
    const crack = smoothstep(0.03 + heat * 0.07, 0.012, gap) * smoothstep(0.08, 0.6, heat);
    if (crack < 0.12) return;
    coat.ramp = FIRE;
    coat.light = 0.18 + crack * (0.3 + heat * 0.32);
    coat.glow = crack;
  };
  return cover ? overgrown(stone, cover, grain) : stone;
}
