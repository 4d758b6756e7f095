/** Heads that are not people's: ogres with one eye or two, skulls with live sparks. */

import { onHead } from "../bodies/anatomy";
import { DYES, type Dye, dye, hide, type Paint } from "../kit/paint/dyes";
import type { Skeleton } from "../kit/rig/skeleton";
import { rigid } from "../kit/rig/weights";
import type { Part } from "../kit/sculpt/sculpture";
import { ball, egg, limb, melt, rope, type Shape } from "../kit/sculpt/shapes";
import type { Vec3 } from "../kit/vector";
import { both } from "./beings";

/**
 * Offers paints and two head builders for figures to share. Each builder returns a list of parts,
 * already placed and weighted to the Head bone, to be spread into a figure's head piece: ogreHead
 * from adjustable proportions, skullHead from a bone paint and a spark paint. Shapes are written
 * round the Head joint at size 1 and moved by onHead. Paints that go by position get figure
 * coordinates instead, and have to undo size and joint position themselves.
 */
export const EMBER: Paint = { dye: dye("#c2410c", "#ff9b2e", "#ffe38a"), rough: 0.4, metal: 0, glow: 1, brush: 0.3 };

export const SPIRIT: Paint = { dye: dye("#0f7f86", "#4fe0d0", "#d6fff2"), rough: 0.4, metal: 0, glow: 1, brush: 0.3 };

export const GUMS: Paint = hide(dye("#1f0809", "#5a1717", "#8c3226"));

/**
 * Lines the sockets and nose holes of the skull and draws the gaps between its teeth.
 */
export const HOLLOW: Paint = hide(dye("#160a0c", "#2a1512", "#4a2a1c"), { brush: 0.4 });

export const TOOTH: Paint = hide(dye("#8a6a3c", "#e4cf9e", "#fff4d8"), { rough: 0.4 });

export interface Ogre {
  skin: Paint;
  eye: Paint;
  /** One in the middle of the forehead, or two. */
  eyes?: 1 | 2;
  /**
   * Changes widths only: chin, mouth and tusk positions follow it in full, the cheeks by half, so
   * 1.22 makes the cheeks 1.11 times as wide.
   */
  jaw?: number;
  tusks?: number;
  /**
   * At 0 or less the ears are left out.
   */
  ears?: number;
  nose?: number;
  /**
   * One side only, at size 1 round the Head joint; ogreHead mirrors it. The radii go with the
   * points one by one.
   */
  horns?: { points: readonly Vec3[]; radii: readonly number[]; paint: Paint };
}

export function ogreHead(skeleton: Skeleton, size: number, o: Ogre): Part[] {
  const { eyes = 2, jaw = 1, tusks = 1, ears = 1, nose = 1 } = o;
  const put = onHead(skeleton, size);
  const carry = rigid(skeleton, "Head");
  // A melt of 0 is kept, since the test is against undefined; an absent value leaves the key out
  // altogether.
  const part = (shape: Shape, paint: Paint, melted?: number, carve?: boolean): Part => ({
    shape: put(shape),
    paint,
    carry,
    ...(melted === undefined ? {} : { melt: melted }),
    ...(carve ? { carve } : {}),
  });
  const skull = melt(
    0.045,
    egg([0, 0.142, -0.012], [0.088, 0.082, 0.1]),
    egg([0, 0.062, 0.03], [0.078 * (0.5 + 0.5 * jaw), 0.075, 0.085]),
    egg([0, 0.004, 0.052], [0.066 * jaw, 0.044, 0.064]),
  );
  // Over a single eye the brow arches up to 0.168. With two eyes it dips to 0.108 in the middle,
  // below the 0.128 on either side, which gives a scowl.
  const brow =
    eyes === 1
      ? rope(
          [
            [-0.074, 0.106, 0.07],
            [-0.046, 0.152, 0.088],
            [0, 0.168, 0.094],
            [0.046, 0.152, 0.088],
            [0.074, 0.106, 0.07],
          ],
          [0.012, 0.018, 0.02, 0.018, 0.012],
        )
      : rope(
          [
            [-0.082, 0.136, 0.052],
            [-0.042, 0.128, 0.098],
            [0, 0.108, 0.108],
            [0.042, 0.128, 0.098],
            [0.082, 0.136, 0.052],
          ],
          [0.013, 0.019, 0.015, 0.019, 0.013],
        );
  const sockets =
    eyes === 1 ? egg([0, 0.112, 0.112], [0.044, 0.034, 0.03]) : both(egg([0.038, 0.094, 0.104], [0.025, 0.016, 0.02]));
  // An eye paint that goes by position, like the iris of the one-eyed giant, has to match these
  // centres.
  const balls = eyes === 1 ? ball([0, 0.112, 0.07], 0.036) : both(ball([0.038, 0.094, 0.08], 0.0195));
  // Only the height of the tip answers to tusks: 0.07 at 1 and 0.091 at 1.7.
  const tusk = rope(
    [
      [0.036 * jaw, 0.008, 0.102],
      [0.042 * jaw, 0.034, 0.12],
      [0.044 * jaw, 0.04 + 0.03 * tusks, 0.112],
    ],
    [0.0125, 0.011, 0.003],
  );
  const ear = rope(
    [
      [0.084, 0.088, -0.004],
      [0.084 + 0.034 * ears, 0.104, -0.02],
      [0.084 + 0.09 * ears, 0.1 + 0.05 * ears, -0.05],
    ],
    [0.019, 0.021, 0.003],
  );
  // A carved part paints what it opens: the sockets stay skin, the mouth shows gums.
  return [
    part(skull, o.skin),
    part(brow, o.skin, 0.02),
    part(sockets, o.skin, 0.012, true),
    part(balls, o.eye),
    part(
      melt(
        0.014,
        limb([0, 0.09, 0.1], [0, 0.062, 0.112 + 0.012 * nose], 0.012, 0.018 * nose),
        both(ball([0.02 * nose, 0.058, 0.106], 0.0135 * nose)),
      ),
      o.skin,
      0.014,
    ),
    part(egg([0, 0.024, 0.112], [0.05 * jaw, 0.0085, 0.03]), GUMS, 0.006, true),
    part(both(tusk), TOOTH),
    ...(ears > 0 ? [part(both(ear), o.skin, 0.012)] : []),
    ...(o.horns ? [part(both(rope(o.horns.points, o.horns.radii)), o.horns.paint)] : []),
  ];
}

/** A skull with live sparks in its sockets. */
export function skullHead(skeleton: Skeleton, size: number, bone: Paint, spark: Paint): Part[] {
  const put = onHead(skeleton, size);
  const carry = rigid(skeleton, "Head");
  const teeth: Paint = {
    ...TOOTH,
    over: (x, y) => {
      // Place across one tooth, from 0 to 1, with 0.0135 to a tooth; the first 0.16 is the gap.
      // The second remainder is for negative x: -0.2 % 1 stays -0.2 and becomes 0.8.
      const u = (((x / size / 0.0135) % 1) + 1) % 1;
      const v = (y - skeleton.sculptedJoint("Head")[1]) / size;
      // The dark line at 0.016 runs through the middle of the teeth's egg and parts the upper row
      // from the lower.
      return u < 0.16 || Math.abs(v - 0.016) < 0.0026 ? HOLLOW : null;
    },
  };
  // Everything inside a socket gets the paint of the socket.
  const [, hy, hz] = skeleton.sculptedJoint("Head");
  // Reaches 0.018 round the centre of a spark whose ball has a radius of 0.0155, so the socket
  // wall close to it lights up too. The absolute x serves both sides.
  const inSocket = (x: number, y: number, z: number): Paint | null =>
    Math.hypot(Math.abs(x) / size - 0.0375, (y - hy) / size - 0.094, (z - hz) / size - 0.082) < 0.018 ? spark : null;
  // Ends at x 0, so the two mirrored halves meet at the chin.
  const jaw = rope(
    [
      [0.074, 0.07, 0.006],
      [0.062, 0.008, 0.03],
      [0.03, -0.018, 0.082],
      [0, -0.02, 0.092],
    ],
    [0.012, 0.0165, 0.0165, 0.018],
  );
  return [
    {
      shape: put(
        melt(0.03, egg([0, 0.142, -0.012], [0.094, 0.094, 0.11]), egg([0, 0.085, 0.045], [0.066, 0.05, 0.062])),
      ),
      paint: bone,
      carry,
    },
    {
      shape: put(
        both(
          rope(
            [
              [0.03, 0.062, 0.1],
              [0.064, 0.07, 0.07],
              [0.084, 0.088, 0.01],
            ],
            [0.013, 0.0155, 0.01],
          ),
        ),
      ),
      paint: bone,
      carry,
      melt: 0.012,
    },
    { shape: put(egg([0, 0.016, 0.068], [0.044, 0.034, 0.034])), paint: teeth, carry, melt: 0.004 },
    { shape: put(both(jaw)), paint: bone, carry, melt: 0.008 },
    {
      shape: put(both(egg([0.0375, 0.096, 0.1], [0.0265, 0.0245, 0.034]))),
      paint: { ...HOLLOW, over: inSocket },
      carry,
      carve: true,
      melt: 0.008,
    },
    {
      shape: put(both(limb([0.005, 0.07, 0.12], [0.008, 0.056, 0.12], 0.007, 0.009))),
      paint: HOLLOW,
      carry,
      carve: true,
      melt: 0.003,
    },
    { shape: put(both(ball([0.0375, 0.094, 0.082], 0.0155))), paint: spark, carry },
  ];
}

/** Horn with rings that show only as relief. */
export const horny = (color: Dye = DYES.bone): Paint =>
  hide(color, { rough: 0.5, relief: (x, y, z) => 0.0016 * Math.cos((Math.abs(x) * 0.7 + y + z * 0.6) * 300) });
