/** Tepegöz: one eye, sheep's fleece on one shoulder, a shepherds' fright the size of a poplar. */

import { onHead, strands } from "../../bodies/anatomy";
import { cuff } from "../../bodies/armour";
import { carryShoulders, carrySkirt, skirt } from "../../bodies/drape";
import { fleece, sash } from "../../bodies/garments";
import { SIDES } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, dye, hide, metal, type Paint } from "../../kit/paint/dyes";
import type { Skeleton } from "../../kit/rig/skeleton";
import { rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { egg, melt, placed, ring, rope, type Shape, textured, thicker, within } from "../../kit/sculpt/shapes";
import { add, euler } from "../../kit/vector";
import { being, beingSkeleton, brawny, fists, limbsOf, ragged } from "../beings";
import { GUMS, ogreHead, TOOTH } from "../heads";

/**
 * Assembles the one_eye figure: a bare-skinned brawny body, woollen garments over it, and a head
 * built on ogreHead with a single eye. Skeleton and body come first, since joint heights, garments
 * and bone weights are taken from them. The head size 1.24 is given to onHead, ogreHead and
 * eyeball alike, and the three must agree, or hair, skull and iris drift apart.
 */
export function oneEye(): Figure {
  const skeleton = beingSkeleton({
    shoulders: 0.31,
    trunk: 0.53,
    arm: 0.61,
    legs: 0.84,
    stride: 1.42,
    stoop: [0, -0.1, 0.09],
  });
  const body = brawny(skeleton, { chest: 1.66, belly: 1.85, upperArm: 1.6, forearm: 1.95, thigh: 1.45, shin: 1.5 });
  const waist = skeleton.sculptedJoint("spine_01")[1] - 0.04;
  const neck = skeleton.sculptedJoint("neck_01")[1];
  // One set of weights for the woollen skirt and the sash, so the two move together.
  const hips = carrySkirt(skeleton, body, waist, 0.2);
  const skin = hide(dye("#5f2f22", "#c08458", "#f3c795"), { rough: 0.68 });
  const wool = cloth(DYES.wool, { rough: 0.97 });
  const put = onHead(skeleton, 1.24);
  const head = rigid(skeleton, "Head");
  // One whole sheep, from the left shoulder to the right hip.
  const across: Shape = {
    // A slanting band, its middle at neck - 0.15 where x is 0 and at about neck + 0.044 where x is
    // 0.2. As 0.72² + 0.7² is near 1, the result is close to a true distance, with a half width
    // that the cosine moves between 0.078 and 0.102. Depth is ignored, so the band crosses chest
    // and back alike.
    distance: (x, y) => Math.abs((y - neck + 0.15) * 0.72 - x * 0.7) - 0.09 - 0.012 * Math.cos(y * 40),
    box: { min: [-9, waist, -9], max: [9, 9, 9] },
  };
  // The copper cuffs are given 0.022 against 0.014 for the leather under them, so they stand out.
  // The slanting wool is cut from the trunk grown by 0.028, which keeps it clear of the skin. Only
  // the left shoulder gets the extra clump of fleece.
  const parts: Part[] = [
    ...limbsOf(skeleton, body, skin, TOOTH, 1.45),
    ...SIDES.flatMap((side): Part[] => [
      cuff(skeleton, body, side, hide(DYES.leather), 0.42, 0.98, 0.014),
      cuff(skeleton, body, side, metal(DYES.copper), 0.48, 0.58, 0.022),
      cuff(skeleton, body, side, metal(DYES.copper), 0.82, 0.92, 0.022),
    ]),
    {
      shape: textured(
        ragged(
          skirt({ top: waist + 0.03, hem: 0.36, waist: 0.245, flare: 0.35, oval: 0.9, folds: 7, depth: 0.014 }),
          0.36,
          0.1,
        ),
        fleece,
        0.01,
      ),
      paint: wool,
      carry: hips,
    },
    ...sash(skeleton, body, hips, cloth(DYES.madder), waist, 0.05, 0.2),
    {
      shape: textured(within(thicker(body.trunk, 0.028), across, 0.016), fleece, 0.01),
      paint: wool,
      carry: body.carry.trunk,
    },
    {
      shape: textured(
        melt(
          0.05,
          egg(add(skeleton.sculptedJoint("upperarm_l"), [-0.02, 0.03, -0.01]), [0.155, 0.115, 0.155]),
          egg([0.06, neck - 0.05, -0.12], [0.2, 0.12, 0.1]),
        ),
        fleece,
        0.01,
      ),
      paint: wool,
      carry: carryShoulders(skeleton),
    },
  ];
  // One lock; the head uses it straight and turned by 16 and -18 degrees.
  const beard = rope(
    [
      [0, -0.02, 0.1],
      [0.01, -0.09, 0.115],
      [-0.006, -0.16, 0.1],
    ],
    [0.05, 0.038, 0.005],
  );
  // Four tufts that fan out as they run back: x -0.05 goes to -0.075 and then to -0.11.
  const top = melt(
    0.02,
    ...[-0.05, -0.015, 0.022, 0.055].map((x, i) =>
      rope(
        [
          [x, 0.2, -0.01],
          [x * 1.5, 0.245 + 0.01 * i, -0.03],
          [x * 2.2, 0.235, -0.075],
        ],
        [0.026, 0.02, 0.004],
      ),
    ),
  );
  return being("one_eye", skeleton, [
    { name: "body", parts, grain: 0.0095, triangles: 5200 },
    {
      name: "head",
      grain: 0.0058,
      triangles: 2600,
      sharpness: 1.4,
      parts: [
        ...ogreHead(skeleton, 1.24, {
          skin,
          eye: eyeball(skeleton, 1.24),
          eyes: 1,
          jaw: 1.22,
          tusks: 1.3,
          ears: 0.5,
          nose: 1.35,
        }),
        {
          shape: put(
            melt(
              0.01,
              beard,
              placed(beard, { turn: euler(0, 0, 16), at: [0.01, 0, -0.01] }),
              placed(beard, { turn: euler(0, 0, -18), at: [-0.01, 0, -0.01] }),
            ),
          ),
          paint: strands(DYES.darkHair, 150),
          carry: head,
        },
        { shape: put(top), paint: strands(DYES.darkHair, 150), carry: head },
        {
          shape: put(placed(ring([0, 0, 0], 0.02, 0.0055), { turn: euler(90, 0, 0), at: [0.118, 0.055, -0.02] })),
          paint: metal(DYES.gold),
          carry: head,
        },
      ],
    },
    ...fists(skeleton, body, skin, 1.66),
  ]);
}

/** A great yellow eye with a ring and a black heart. */
function eyeball(skeleton: Skeleton, size: number): Paint {
  const [, hy] = skeleton.sculptedJoint("Head");
  const white = hide(dye("#b98a4a", "#f6e3b0", "#fffbe8"), { rough: 0.25, brush: 0.3 });
  const iris: Paint = { dye: dye("#a8480c", "#f19a24", "#ffd968"), rough: 0.2, metal: 0, glow: 0.55, brush: 0.3 };
  return {
    ...white,
    // The highlight has to be tested first: its centre is hypot(0.008, 0.009) = 0.012 from that of
    // the pupil and its radius 0.0045, so it covers r from 0.0075 to 0.0165, across the pupil's
    // edge at 0.0095 and into the iris, which ends at 0.0225. Null beyond that leaves the white.
    // The centre at 0.111 goes with the ball that ogreHead sets at 0.112, so move both together.
    over: (x, y) => {
      const r = Math.hypot(x, y - hy - 0.111 * size) / size;
      return Math.hypot(x - 0.008 * size, y - hy - 0.12 * size) < 0.0045 * size
        ? white
        : r < 0.0095
          ? GUMS
          : r < 0.0225
            ? iris
            : null;
    },
  };
}
