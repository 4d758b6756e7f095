/** What dares to grow in the last two lands: saffron between the temple's stones, thorns that drink from the fire. */

import { mulberry32 } from "#shared/random/rng";
import { pole, profile, rod, turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { dyed, FIRE, patches, type Substance } from "../../kit/joinery/substances";
import { type Ramp, ramp } from "../../kit/paint/palette";
import { between } from "../../kit/random";
import { add, type Vec3 } from "../../kit/vector";

/**
 * Grows two kinds of plant as plain lists of solids, which rocks.ts sets among its stones. Both
 * growers seed their own random numbers, so the same arguments give the same clump. Both step
 * around by 2.4 radians, close to the golden angle, which keeps neighbours from lining up in rows.
 */
const STEM = dyed(ramp("2c3a3c 55705c a2b584"));
const SAFFRON = dyed(ramp("8a1f10 e0561c ffb43c"));
const CHAR = ramp("17121c 2c2229 4d3a40 7c5c58");

const shining =
  (colours: Ramp, share: number): Substance =>
  (spot, coat) => {
    coat.ramp = colours;
    coat.light = 0.4 + spot.v * 1.6 + patches(spot.u * 20, spot.v * 9, spot.seed) * 0.1;
    coat.glow = share;
  };
const PETALS = shining(ramp("2c1658 5b34a0 9a6cd8 d9b6f4"), 0.4);

/** Crocuses open at night, and three red threads hang from each. */
export function crocuses(at: Vec3, count: number, seed: number, sparse: boolean): Solid[] {
  const random = mulberry32(seed);
  return Array.from({ length: count }, (_, i): Solid[] => {
    // The square root spreads the flowers evenly over the area: with a count of 4 they stand at
    // 0.05, 0.15, 0.19 and 0.22.
    const out = 0.05 + 0.2 * Math.sqrt(i / count);
    const foot = add(at, [Math.cos(i * 2.4) * out, 0, Math.sin(i * 2.4) * out]);
    const height = between(random, 0.12, 0.24);
    const lean = { roll: -Math.cos(i * 2.4) * out * 1.6, pitch: Math.sin(i * 2.4) * out * 1.6 };
    const top = add(foot, [0, height, 0]);
    // The profile climbs to the rim at 0.19 and then turns back down to 0.07, which gives the cup
    // an inner wall.
    const cup = turned(
      profile("0.015 0, 0.055 0.04, 0.085 0.13, 0.07 0.19, 0.03 0.08, 0 0.07"),
      sparse ? 5 : 6,
      PETALS,
    );
    return [
      rod(add(foot, [0, -0.03, 0]), add(top, [0, 0.02, 0]), 0.013, 3, STEM, null),
      place(cup, { at: top, ...lean }),
      ...(sparse ? [] : [place(rod([0, 0.05, 0], [0.02, 0.23, 0.01], 0.014, 3, SAFFRON), { at: top, ...lean })]),
    ];
  }).flat();
}

/** Black below, and red where another plant would carry its flower. */
const thorn =
  (length: number): Substance =>
  (spot, coat) => {
    // Above 0 the thorn burns. Ramp, light and glow all switch on this value, so they share one
    // ragged border near 0.62 of the given length.
    const heat = spot.v / length - 0.62 + patches(spot.u * 30, spot.v * 16, spot.seed) * 0.08;
    coat.ramp = heat > 0 ? FIRE : CHAR;
    coat.light = heat > 0 ? 0.24 + heat : 0.35 + spot.v * 0.3;
    coat.glow = heat > 0 ? 0.75 : 0;
  };

export function emberThorns(at: Vec3, count: number, seed: number, sparse: boolean): Solid[] {
  const random = mulberry32(seed);
  return Array.from({ length: count }, (_, i): Solid => {
    const turn = i * 2.4 + random() * 0.5;
    // Later thorns are shorter and reach further out: the last of 8 keeps 0.71 of its drawn length
    // and reaches 0.42.
    const length = between(random, 0.5, 0.82) * (1 - i / count / 3);
    const out = 0.16 + (i / count) * 0.3;
    const spike = pole(
      [
        { at: [0, -0.03, 0], girth: 1 },
        ...(sparse ? [] : [{ at: [out * 0.35, length * 0.45, 0] as Vec3, girth: 0.8 }]),
        { at: [out, length * 0.84, 0], girth: 0.5 },
        { at: [out * 0.85, length, 0], girth: 0.05 },
      ],
      0.05,
      sparse ? 3 : 4,
      thorn(length * 1.08),
      null,
    );
    // The spike is bent along x and then turned, so the whole clump springs from one point.
    return place(spike, { at, turn });
  });
}
