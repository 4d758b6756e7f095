/** The veiled woman: no face, hair to the knees, a bride's crown gone cold. */

import { onHead, strands } from "../../bodies/anatomy";
import { cape, carrySkirt, skirt } from "../../bodies/drape";
import { sash } from "../../bodies/garments";
import { SIDES } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, dye, hide } from "../../kit/paint/dyes";
import { seljukStar } from "../../kit/paint/ornaments";
import { blended, rigid } from "../../kit/rig/weights";
import { creased } from "../../kit/sculpt/creases";
import type { Part } from "../../kit/sculpt/sculpture";
import { egg, limb, melt, ring, rope, textured, thicker, within } from "../../kit/sculpt/shapes";
import { add, lerp, smoothstep } from "../../kit/vector";
import { being, beingSkeleton, brawny, clawed, GOLD, ragged } from "../beings";
import { SPIRIT } from "../heads";

/**
 * Builds the veiled bride from a narrow, stooping skeleton: a gown down to the ground, pale arms
 * in hanging sleeves, and a head hidden by hair, veil and crown. Heights and joints are read from
 * the skeleton first, then the gown parts are gathered, and the head pieces are modelled round the
 * head's own origin before put moves them into place. Paint functions work in figure space
 * instead, so the veil's paint has to undo that move and its scale to find the eyes and the hem.
 */
export function veiledBride(): Figure {
  const skeleton = beingSkeleton({ shoulders: 0.15, trunk: 0.43, arm: 0.5, legs: 1.06, stoop: [0, -0.02, 0.035] });
  const body = brawny(skeleton, { chest: 0.8, belly: 0.74, upperArm: 0.62, forearm: 0.62, thigh: 0.8, shin: 0.8 });
  const waist = skeleton.sculptedJoint("spine_01")[1] + 0.02;
  const neck = skeleton.sculptedJoint("neck_01")[1];
  const hips = carrySkirt(skeleton, body, waist, 0.3);
  const pale = hide(dye("#5f6a86", "#b9c0cc", "#f4efe2"), { rough: 0.6 });
  const gown = cloth(dye("#4a4568", "#a79bb4", "#f1e4dc"), {
    over: (x, y, z) => {
      // Stars sit in cells of 0.12, with the angle turned into a length as if the gown had a
      // radius of 0.2. Odd rows shift by half a cell: at the front middle, y = 0.18 is row 1 and
      // hits a star's centre, while y = 0.30 in row 2 falls between two.
      const row = Math.floor(y / 0.12);
      const u = (Math.atan2(x, z) * 0.2) / 0.12 + (row % 2) * 0.5;
      // The limit 0.62 passes between rows, so the highest row, centred on 0.54, keeps its stars
      // whole.
      return y < 0.62 && seljukStar((u - Math.floor(u) - 0.5) * 0.12, y - (row + 0.5) * 0.12, 0.017) < 0
        ? cloth(dye("#6a2a38", "#b0505a", "#e8978a"))
        : null;
    },
  });
  // The hem comes down to 0.005, which is why no legs or shoes are among the parts.
  const dress = ragged(
    skirt({
      top: waist + 0.02,
      hem: 0.005,
      waist: 0.118,
      flare: 0.285,
      oval: 0.92,
      folds: 10,
      depth: 0.026,
      filled: true,
    }),
    -0.05,
    0.16,
    21,
  );
  const parts: Part[] = [
    { shape: creased(thicker(body.trunk, 0.008)), paint: gown, carry: body.carry.trunk },
    { shape: dress, paint: gown, carry: hips, melt: 0.02 },
    ...SIDES.flatMap((side): Part[] => {
      const [e, w] = [skeleton.sculptedJoint(`lowerarm_${side}`), skeleton.sculptedJoint(`hand_${side}`)];
      // Lowest point of the hanging sleeve, 0.24 under the wrist; its x is later pulled halfway
      // back to the elbow.
      const end = add(w, [0, -0.24, -0.02]);
      // The close sleeve stops 0.05 below the elbow, and the loose one covers the forearm from
      // there. The 9s in the box only mean no limit on that side.
      return [
        { shape: body.arm[side], paint: pale, carry: body.carry.arm[side] },
        {
          shape: creased(
            within(
              thicker(body.arm[side], 0.014),
              { distance: (_x, y) => e[1] - 0.05 - y, box: { min: [-9, e[1] - 0.06, -9], max: [9, 9, 9] } },
              0.02,
            ),
          ),
          paint: gown,
          carry: body.carry.arm[side],
          melt: 0.02,
        },
        // Sleeves like wet leaves, hanging from the elbow.
        {
          shape: creased(
            melt(
              0.03,
              limb(e, add(e, [0, -0.16, -0.02]), 0.05, 0.04),
              limb(add(e, [0, -0.1, 0]), [lerp(e[0], end[0], 0.5), end[1], end[2]], 0.04, 0.012),
              limb(e, w, 0.045, 0.04),
            ),
          ),
          paint: gown,
          carry: body.carry.arm[side],
          melt: 0.02,
        },
      ];
    }),
    ...sash(skeleton, body, hips, cloth(DYES.wine), waist, 0.024, -0.34),
  ];
  const put = onHead(skeleton, 1.1);
  const head = rigid(skeleton, "Head");
  const hair = strands(dye("#1c1428", "#3c2f4c", "#77688c"), 190);
  // The third number is the drop below y = 0.1, so 0.62 ends at -0.52. Four different drops keep
  // the ends from lining up. Further down, these locks follow spine_02 below the neck and the head
  // above it, with a gradual change between.
  const falls = (
    [
      [-0.075, 0.02, 0.5],
      [0.075, 0.02, 0.42],
      [-0.1, -0.03, 0.62],
      [0.1, -0.03, 0.58],
    ] as const
  ).map(([x, z, long]) =>
    rope(
      [
        [x * 0.7, 0.2, z * 0.6],
        [x * 1.25, 0.09, z + 0.03],
        [x * 1.45, -0.1, z + 0.05],
        [x * 1.2, 0.1 - long, z + 0.06],
      ],
      [0.03, 0.034, 0.032, 0.004],
    ),
  );
  // Fills the gap between the head and the tresses on the back.
  const nape = rope(
    [
      [0, 0.08, -0.07],
      [0, -0.03, -0.095],
      [0, -0.13, -0.115],
      [0, -0.24, -0.12],
    ],
    [0.085, 0.085, 0.085, 0.06],
  );
  // Pleats are absent above y = 0.19 and full below -0.08. Their count, 17, must be whole, or they
  // would break at the back where the angle jumps.
  const veil = within(
    textured(
      melt(0.06, egg([0, 0.115, 0], [0.116, 0.122, 0.13]), egg([0, -0.06, 0.05], [0.1, 0.2, 0.085])),
      (x, y, z) => 0.006 * Math.cos(Math.atan2(x, z) * 17 + 2 * y) * smoothstep(0.19, -0.08, y),
      0.007,
    ),
    {
      // The first term cuts a scalloped hem that rises towards the sides, from -0.186 in the
      // middle. The second keeps only the front, and lets the cloth reach further back above y =
      // 0.12.
      distance: (x, y, z) =>
        Math.max(-0.2 + 0.014 * Math.cos(x * 95) + 0.5 * Math.abs(x) - y, 0.012 - z - 0.35 * Math.max(0, y - 0.12)),
      box: { min: [-1, -0.22, -0.2], max: [1, 1, 1] },
    },
    0.008,
  );
  // Five spikes, 0.42 radians apart, lean outwards. Their tips stand at 0.285 in the middle, then
  // 0.243 and 0.231 to each side.
  const crown = melt(
    0.003,
    ring([0, 0.182, -0.004], 0.108, 0.009, 1.1),
    ...[-2, -1, 0, 1, 2].map((i) =>
      limb(
        [Math.sin(i * 0.42) * 0.112, 0.19, Math.cos(i * 0.42) * 0.12 - 0.004],
        [Math.sin(i * 0.42) * 0.128, 0.255 - 0.012 * Math.abs(i) + (i ? 0 : 0.03), Math.cos(i * 0.42) * 0.132 - 0.004],
        0.009,
        0.003,
      ),
    ),
  );
  // This is a whole group, not one part. Below, name and parts come after the spread so that they
  // replace its own.
  const tresses = cape(skeleton, hair, 0.42, [0.1, 0.16], 9, 0.03, 0.05);
  return being("veiled_bride", skeleton, [
    { name: "body", parts, grain: 0.0086, triangles: 4800 },
    {
      name: "head",
      grain: 0.006,
      triangles: 2400,
      sharpness: 1.3,
      parts: [
        { shape: put(egg([0, 0.11, -0.02], [0.108, 0.125, 0.118])), paint: hair, carry: head },
        {
          shape: put(melt(0.03, nape, ...falls)),
          paint: hair,
          carry: blended(rigid(skeleton, "spine_02"), head, (_x, y) => smoothstep(neck - 0.12, neck + 0.08, y)),
          melt: 0.02,
        },
        {
          shape: creased(put(veil), { depth: 0.004 }),
          paint: cloth(dye("#611722", "#b03a3c", "#ef8f74"), {
            rough: 0.7,
            over: (x, y, z) => {
              const [, hy] = skeleton.sculptedJoint("Head");
              // Divides by the scale given to onHead, so that v is in the units the veil was
              // modelled in.
              const v = (y - hy) / 1.1;
              // Two flat ovals, 0.017 in half-width and about 0.008 in half-height; |x| makes the
              // pair and the z test keeps them off the back.
              if (Math.hypot(Math.abs(x) / 1.1 - 0.037, (v - 0.094) * 2.2) < 0.017 && z > 0.05) return SPIRIT;
              // Has the same slope as the hem cut, so the gold follows the edge: in the middle it
              // runs from -0.186 up to -0.155.
              return v < -0.155 + 0.5 * Math.abs(x) ? GOLD : null;
            },
          }),
          carry: head,
        },
        { shape: put(crown), paint: GOLD, carry: head },
      ],
    },
    {
      ...tresses,
      name: "hair",
      parts: tresses.parts.map((part) => ({ ...part, shape: ragged(part.shape, 0.42, 0.3, 60) })),
    },
    ...clawed(skeleton, body, pale, pale, 1.02),
  ]);
}
