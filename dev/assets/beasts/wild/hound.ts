/** The hound of the steppe, half wolf: low head, high withers, a ruff, and a tail like a brush. */

import type { Figure } from "../../kit/file/figure";
import { DYES, dye, hide, type Paint } from "../../kit/paint/dyes";
import { noise } from "../../kit/paint/solid-noise";
import { blended, rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, cut, egg, limb, rope, type Shape } from "../../kit/sculpt/shapes";
import { smoothstep, type Vec3 } from "../../kit/vector";
import { Clay, claws, type Girth, testBend } from "../build";
import { flesh, ramp } from "../flesh";
import { BOUND_FALLS, prowl } from "../prowl";
import { type BodyPlan, LEGS, quadrupedSkeleton } from "../quadruped";

/**
 * Here y is up, z runs towards the nose and the legs are given for the side where x is positive.
 * The sole offset cancels the ankle's height (0.075 - 0.075 in front, 0.08 - 0.08 behind), so
 * change both together or the paws leave the ground. Bone lengths must add up to at least the way
 * from root to ankle: the fore leg has 0.537 for a distance of about 0.525, which leaves it nearly
 * straight.
 */
export const HOUND_PLAN: BodyPlan = {
  hips: [0, 0.67, -0.33],
  middle: [0, 0.69, -0.04],
  chest: [0, 0.68, 0.22],
  neck: [
    [0, 0.76, 0.36],
    [0, 0.82, 0.46],
  ],
  head: [0, 0.87, 0.56],
  jaw: [0, 0.82, 0.63],
  tail: [
    [0, 0.7, -0.47],
    [0, 0.6, -0.61],
    [0, 0.47, -0.7],
    [0, 0.36, -0.78],
  ],
  fore: {
    root: [0.115, 0.6, 0.25],
    ankle: [0.125, 0.075, 0.26],
    bones: [0.185, 0.21, 0.142],
    sole: [0, -0.075, 0.04],
    knee: [0, 0, -1],
  },
  hind: {
    root: [0.11, 0.62, -0.31],
    ankle: [0.125, 0.08, -0.42],
    bones: [0.21, 0.23, 0.18],
    sole: [0, -0.08, 0.04],
    knee: [0, 0, 1],
  },
};

/**
 * The lists follow the joint counts of the plan: two neck joints have four radii and four tail
 * joints have five. The tail swells again to 0.085 after the thin 0.05, which makes the brush.
 */
const GIRTH: Girth = {
  hips: [0.125, 0.14],
  waist: [0.125, 0.135],
  chest: [0.165, 0.205],
  neck: [0.16, 0.15, 0.135, 0.1],
  tail: [0.07, 0.05, 0.085, 0.085, 0.015],
  fore: [0.085, 0.058, 0.042, 0.04],
  hind: [0.115, 0.075, 0.042, 0.04],
  paw: [0.058, 0.038, 0.07],
  melt: 0.05,
};

/**
 * tailBones is one less than the tail joints in the plan, 3 for four here and 4 for five on the
 * lizard, so a longer tail has to be changed in both places.
 */
export const HOUND_CLIPS = prowl({
  leg: 0.62,
  pace: { speed: 4.8, seconds: 0.48, ground: 0.27, falls: BOUND_FALLS, lift: 0.15, fold: 62 },
  bounds: true,
  tail: [6, 8],
  tailBones: 3,
  neck: 7,
  weight: 0,
  side: 0.15,
  breath: 2.6,
});

/**
 * Soft shapes go into the clay, each with the bones that carry it and a melt width, and become one
 * skin with one fur paint. Nose, eyes, teeth and claws are pushed as parts of their own because
 * they need other paints. Add new muscles before flesh() reads clay.muscles.
 */
export function hound(): Figure {
  const skeleton = quadrupedSkeleton(HOUND_PLAN);
  const clay = new Clay(HOUND_PLAN, skeleton, 0.07).body(GIRTH);
  const { head, spine } = clay;
  // The share of the jaw bone grows forwards in z and downwards in y; the second smoothstep has
  // its edges swapped so that it falls as y rises. At z 0.7 a point at y 0.812 follows the jaw
  // fully, at y 0.82 by half, and at y 0.828 it stays with the skull.
  const jaw = blended(
    head,
    rigid(skeleton, "jaw"),
    (_x, y, z) => smoothstep(0.6, 0.68, z) * smoothstep(0.828, 0.812, y),
  );
  const pair = (shape: (side: 1 | -1) => Shape, soft: number) => {
    for (const side of [1, -1] as const) clay.add(shape(side), head, soft);
  };

  clay.add(egg([0, 0.885, 0.585], [0.098, 0.09, 0.105]), head, 0.04);
  clay.add(limb([0, 0.865, 0.63], [0, 0.838, 0.8], 0.058, 0.04), head, 0.04);
  // The melt is 0.012 against 0.04 for the skull and muzzle, so the lower jaw keeps an edge along
  // the mouth.
  clay.add(limb([0, 0.812, 0.62], [0, 0.797, 0.765], 0.04, 0.026), jaw, 0.012);
  pair((s) => egg([0.066 * s, 0.845, 0.6], [0.05, 0.05, 0.06]), 0.03);
  pair(
    (s) =>
      rope(
        [
          [0.034 * s, 0.915, 0.68],
          [0.066 * s, 0.93, 0.65],
          [0.088 * s, 0.905, 0.6],
        ],
        [0.014, 0.019, 0.012],
      ),
    0.014,
  );
  // The egg cut out of the ear sits at z 0.572, before the ear's own line at 0.52 to 0.545, so the
  // hollow opens forwards.
  pair(
    (s) =>
      cut(
        rope(
          [
            [0.055 * s, 0.94, 0.545],
            [0.082 * s, 1.01, 0.535],
            [0.088 * s, 1.075, 0.52],
          ],
          [0.04, 0.036, 0.007],
        ),
        egg([0.088 * s, 1.015, 0.572], [0.02, 0.05, 0.026]),
        0.008,
      ),
    0.018,
  );
  // Ruff: thick tufts round neck and cheeks that point backwards; a ridge of hair down the back.
  for (const [i, angle] of [-150, -118, -84, -50, -16, 16, 50, 84, 118, 150].entries()) {
    const a = (angle * Math.PI) / 180;
    const out = (r: number, y: number, z: number): Vec3 => [Math.sin(a) * r, y + Math.cos(a) * r * 1.08, z];
    // Lengths go 0.15, 0.18, 0.21 and round again. With ten tufts this does not mirror exactly
    // from left to right, so the ruff looks less combed.
    const long = 0.15 + 0.03 * (i % 3);
    clay.add(
      rope([out(0.085, 0.82, 0.47), out(0.165, 0.775, 0.4), out(0.205, 0.735, 0.4 - long)], [0.055, 0.05, 0.006]),
      spine,
      0.018,
    );
  }
  // These cheek tufts hang on the head while the ruff hangs on the spine, so they turn with the
  // face.
  for (const s of [1, -1])
    clay.add(
      rope(
        [
          [0.07 * s, 0.85, 0.58],
          [0.125 * s, 0.82, 0.54],
          [0.17 * s, 0.785, 0.47],
        ],
        [0.045, 0.038, 0.005],
      ),
      head,
      0.018,
    );
  // Tufts start 0.1 apart and reach 0.2 back, so each covers half of the next. The middle point
  // leans 0.012 left and right by turns to break the straight line.
  for (let i = 0; i < 6; i++)
    clay.add(
      rope(
        [
          [0, 0.83 - i * 0.008, 0.3 - i * 0.1],
          [0.012 * (i % 2 ? 1 : -1), 0.9 - i * 0.016, 0.2 - i * 0.1],
          [0, 0.88 - i * 0.016, 0.1 - i * 0.1],
        ],
        [0.05, 0.034, 0.005],
      ),
      spine,
      0.025,
    );
  for (const s of [1, -1])
    clay.add(
      rope(
        [
          [0.05 * s, 0.52, -0.66],
          [0.075 * s, 0.43, -0.74],
          [0.02 * s, 0.31, -0.83],
        ],
        [0.055, 0.045, 0.006],
      ),
      clay.tail,
      0.02,
    );

  const parts: Part[] = [flesh(clay.muscles, fur())];
  // Without a soft value the melt key is left out altogether, not stored as undefined.
  const put = (shape: Shape, paint: Paint, carry = head, soft?: number) =>
    parts.push({ shape, paint, carry, ...(soft === undefined ? {} : { melt: soft }) });
  put(
    egg([0, 0.856, 0.838], [0.027, 0.021, 0.02]),
    hide(dye("#120c0d", "#2c1d1c", "#6a4a42"), { rough: 0.25 }),
    head,
    0.004,
  );
  for (const s of [1, -1]) {
    put(
      ball([0.058 * s, 0.9, 0.662], 0.0185),
      hide(dye("#6a3208", "#e89a24", "#ffe27a"), {
        rough: 0.15,
        brush: 0,
        glow: 0.5,
        // Taking the absolute x lets one test serve both eyes. The pupil's centre lies about
        // 0.0176 from the centre of the ball, just under its radius of 0.0185, so the dark spot
        // shows on the surface, looking forwards. A null keeps the amber.
        over: (x, y, z) =>
          Math.hypot(Math.abs(x) - 0.062, y - 0.902, z - 0.679) < 0.0075
            ? hide(dye("#120808", "#1c0e0c", "#3a2018"), { brush: 0, rough: 0.1 })
            : null,
      }),
    );
    // The front fang reaches 0.034 down and the one behind it 0.02. Both keep the default head
    // carry, so they stay up when the jaw drops.
    for (const [z, long] of [
      [0.785, 0.034],
      [0.745, 0.02],
    ] as const) {
      put(
        limb([0.026 * s, 0.825, z], [0.028 * s, 0.825 - long, z + 0.004], 0.0085, 0.0025),
        hide(DYES.bone, { rough: 0.35 }),
      );
    }
  }
  // The claws take the same paw girth as the body, so a change of paw size moves them along, and
  // each follows its own foot bone.
  for (const id of LEGS)
    for (const claw of claws(HOUND_PLAN, id, GIRTH.paw, 0.028))
      put(claw, hide(dye("#1d1310", "#43302a", "#8a6c58")), rigid(skeleton, `foot_${id}`));

  return {
    name: "hound",
    skeleton,
    pieces: [{ name: "hound", parts, grain: 0.0086, triangles: 7500 }],
    testPose: testBend(HOUND_PLAN),
    height: 1.05,
  };
}

/** Dark along the back and on the mask, ochre below. Nowhere pale: dyed red by the client it would look like bare skin. */
function fur(): Paint {
  // The noise runs 95 per unit across but 26 along z, so the bumps are drawn out along the body
  // like hair.
  const relief = (x: number, y: number, z: number) => 0.0013 * noise(x * 95, y * 80, z * 26);
  const middle = hide(dye("#3a2a22", "#84664a", "#c4a47e"), { rough: 0.85, relief });
  const toBack = ramp(middle, hide(dye("#1b1415", "#443431", "#826a5e"), { rough: 0.85 }));
  const toBelly = ramp(middle, hide(dye("#583e28", "#967049", "#c29e72"), { rough: 0.85 }));
  return {
    ...middle,
    over: (x, y, z) => {
      // This is added to the coordinates before the steps below, so the borders between colours
      // fray instead of running as straight lines.
      const ragged = 0.03 * noise(x * 34, y * 34, z * 16);
      const aside = Math.abs(x);
      // The dark back sinks with distance from the middle line: at x 0.1 and y 0.79 the height
      // counts as 0.76, which gives half dark. The second step fades it out before the face.
      const back = smoothstep(0.7, 0.82, y + ragged - aside * 0.3) * smoothstep(0.66, 0.5, z);
      const tail = smoothstep(-0.68, -0.78, z + ragged);
      // A stripe on each side of the muzzle, drawing inwards as it runs forwards: its middle is at
      // 0.05 for z 0.65 and at 0.025 for z 0.75.
      const mask =
        z > 0.58
          ? smoothstep(0.035, 0.012, Math.abs(aside - 0.05 + (z - 0.65) * 0.25)) * smoothstep(0.865, 0.89, y)
          : 0;
      const ear = smoothstep(0.985, 1.04, y);
      const dark = Math.max(back, tail, mask * 0.75, ear * 0.85);
      // Dark wins over light, and a spot is never mixed with both. Shares up to 0.05 fall through
      // to the light colours.
      if (dark > 0.05) return toBack(dark);
      const cheek = smoothstep(0.56, 0.62, z) * smoothstep(0.85, 0.825, y);
      const breast = smoothstep(0.24, 0.38, z - aside * 0.6 + ragged) * smoothstep(0.78, 0.68, y);
      const belly = smoothstep(0.6, 0.53, y + ragged) * smoothstep(0.12, 0.05, aside);
      const socks = smoothstep(0.24, 0.1, y + ragged);
      // The largest share is taken, not the sum, so places where breast and belly overlap stay
      // within 1. Flanks that get 0 keep the middle colour.
      return toBelly(Math.max(cheek, breast, belly, socks));
    },
  };
}
