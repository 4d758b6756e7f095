/** What distinguishes one horse from another: hair, markings, and the colours of its harness. */

import { DYES, type Dye, dye, hide, type Paint } from "../../kit/paint/dyes";
import { noise } from "../../kit/paint/solid-noise";
import { smoothstep } from "../../kit/vector";
import { ramp } from "../flesh";
import type { LegId } from "../quadruped";

export interface Coat {
  hair: Dye;
  mane: Dye;
  /** Lower legs; like the mane when absent. */
  points?: Dye;
  hoof: Dye;
  /** White legs up to this height, by leg; white on the face; pale dapples. */
  socks?: Partial<Record<LegId, number>>;
  blaze?: boolean;
  dapples?: Dye;
  muzzle: Dye;
  rug: Dye;
  rugLine: Dye;
  rugFigure: Dye;
  leather: Dye;
  trim: Dye;
  /** Beads and ribbons, or the plates of a war horse. */
  dress?: "festive" | "armoured";
  /** Cracks of fire under the hair. */
  ember?: boolean;
}

const WHITE = dye("#a08a70", "#eadbc0", "#fffaf0");
const BROWN_TACK = {
  rug: DYES.madder,
  rugLine: DYES.ochre,
  rugFigure: DYES.turquoise,
  leather: DYES.walnut,
  trim: DYES.copper,
};
const GOLD_TACK = {
  rug: DYES.cobalt,
  rugLine: DYES.gold,
  rugFigure: DYES.turquoise,
  leather: DYES.wine,
  trim: DYES.gold,
  dress: "festive",
} as const;
const FIRE_TACK = {
  rug: DYES.wine,
  rugLine: DYES.saffron,
  rugFigure: DYES.bone,
  leather: DYES.walnut,
  trim: DYES.gold,
  dress: "armoured",
} as const;

/** By texture name. */
// biome-ignore format: a coat stands on one line
export const COATS: Readonly<Record<string, Coat>> = {
  horse1_c1: { hair: dye("#3c1a0e", "#8a4a25", "#c98550"), mane: dye("#160c0b", "#38221a", "#7a5138"), hoof: DYES.walnut, muzzle: dye("#2b1611", "#5a3526", "#94664c"), socks: { hl: 0.4, fr: 0.34 }, blaze: true, ...BROWN_TACK },
  horse1_c2: { hair: dye("#120d12", "#352b30", "#786a6c"), mane: dye("#0d090d", "#241c22", "#5a4b50"), hoof: DYES.walnut, muzzle: dye("#1a1216", "#41343a", "#78676a"), blaze: true, socks: { hr: 0.3 }, ...BROWN_TACK, rug: DYES.ochre, rugLine: DYES.madder, leather: DYES.leather },
  horse1_c3: { hair: dye("#45130b", "#9a3c1c", "#dd8046"), mane: dye("#5a2a10", "#c4803a", "#f3c681"), hoof: DYES.bone, muzzle: dye("#451d14", "#8a4a34", "#c08464"), socks: { hl: 0.44, hr: 0.4, fl: 0.34, fr: 0.3 }, blaze: true, ...BROWN_TACK, rug: DYES.turquoise, rugFigure: DYES.madder },
  horse1_c4: { hair: dye("#8d7a6a", "#ddd0bb", "#fffaee"), mane: dye("#8a7a70", "#cfc2b0", "#fff8ea"), hoof: DYES.walnut, muzzle: dye("#5a4444", "#9c827a", "#d0b8a8"), dapples: dye("#6f6264", "#b5a9a0", "#e6dccd"), ...BROWN_TACK },
  horse2_c1: { hair: dye("#7c5420", "#d9ae62", "#fde6ab"), mane: dye("#a08050", "#f0dcb0", "#fffbec"), hoof: DYES.bone, muzzle: dye("#5c3a28", "#a37a58", "#d4ae88"), socks: { hl: 0.4, hr: 0.42, fl: 0.32, fr: 0.34 }, blaze: true, ...GOLD_TACK },
  horse2_c2: { hair: dye("#1b130f", "#493a2e", "#907a5e"), mane: dye("#7c5a2a", "#dcb468", "#fff0c0"), hoof: DYES.walnut, muzzle: dye("#241914", "#55443a", "#8a7464"), ...GOLD_TACK },
  horse2_c3: { hair: dye("#545463", "#a9a9b2", "#eeeae2"), mane: dye("#6a6872", "#d4d0d0", "#fffcf4"), hoof: DYES.walnut, muzzle: dye("#3c3842", "#77707a", "#b0a6a8"), dapples: dye("#8c8a96", "#d2cfd0", "#fcf8ee"), ...GOLD_TACK },
  horse3_c1: { hair: dye("#171114", "#43363a", "#8a7672"), mane: dye("#4a0f0c", "#a82c1a", "#ee7038"), points: dye("#16090a", "#3c1a18", "#80453a"), hoof: DYES.walnut, muzzle: dye("#1a1216", "#41343a", "#78676a"), ...FIRE_TACK },
  horse3_c2: { hair: dye("#85602f", "#dcbd88", "#fff0cc"), mane: dye("#5a170c", "#b8401f", "#f28a48"), points: dye("#3a160e", "#7c3c22", "#b8754a"), hoof: DYES.walnut, muzzle: dye("#5c3a28", "#a37a58", "#d4ae88"), ...FIRE_TACK },
  horse3_kor: { hair: dye("#1f0c0c", "#5a1d14", "#a8452a"), mane: dye("#a8260c", "#f0701c", "#ffd468"), hoof: dye("#3a0f0a", "#8a2c14", "#e0662a"), muzzle: dye("#1a0a0c", "#43181a", "#7a3a30"), ember: true, ...FIRE_TACK },
};

/** Hair with its markings: dark points, white socks, a blaze, dapples, or fire under the skin. */
export function hair(coat: Coat): Paint {
  const base = hide(coat.hair, { rough: 0.58 });
  const white = hide(WHITE, { rough: 0.62 });
  const toMuzzle = ramp(base, hide(coat.muzzle, { rough: 0.5 }));
  const toPoints = ramp(base, hide(coat.points ?? coat.mane, { rough: 0.6 }));
  const toDapple = ramp(base, hide(coat.dapples ?? coat.hair));
  const fire = hide(DYES.saffron, { glow: 1, rough: 0.5, brush: 0 });
  return {
    ...base,
    over: (x, y, z) => {
      const sock = coat.socks?.[`${z > 0.1 ? "f" : "h"}${x > 0 ? "l" : "r"}` as LegId];
      if (sock && y < sock + 0.03 * noise(x * 22, 0, z * 22 + 4)) return white;
      const muzzle = smoothstep(0.21, 0.1, Math.hypot(x, y - 1.63, z - 1.53));
      if (
        coat.blaze &&
        y > 1.6 &&
        z > 1.2 + (2 - y) * 0.55 &&
        Math.abs(x + 0.008 * Math.sin(y * 22)) < 0.024 + 0.026 * smoothstep(1.84, 1.98, y)
      )
        return white;
      if (muzzle > 0) return toMuzzle(muzzle);
      if (y < 0.8) return toPoints(0.8 * smoothstep(0.8, 0.42, y));
      if (coat.ember && Math.abs(noise(x * 6 + 3, y * 6, z * 6) + 0.35 * noise(x * 17, y * 17, z * 17)) < 0.05)
        return fire;
      if (coat.dapples && z < 0.95) return toDapple(smoothstep(0.12, 0.42, noise(x * 13, y * 13, z * 13)));
      return null;
    },
  };
}
