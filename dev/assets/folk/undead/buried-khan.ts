/** Kara Han: king of a city under the sand. Crown, collar and cloak hold their shape without him. */

import { onHead, strands } from "../../bodies/anatomy";
import { cuff } from "../../bodies/armour";
import { cape, carrySkirt, skirt } from "../../bodies/drape";
import { sash } from "../../bodies/garments";
import { SIDES } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, dye, hide, metal } from "../../kit/paint/dyes";
import { kilim, seljukStar } from "../../kit/paint/ornaments";
import { blended, rigid } from "../../kit/rig/weights";
import { creased } from "../../kit/sculpt/creases";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, cut, egg, layer, melt, rope, thicker, turned, within } from "../../kit/sculpt/shapes";
import { add, type Vec3 } from "../../kit/vector";
import { being, beingSkeleton, both, brawny, clawed, GOLD } from "../beings";
import { EMBER, SPIRIT, skullHead } from "../heads";

/**
 * Builds a robed king with a skull for a head, and no legs: the filled robe skirt runs down to
 * 0.005 and takes their place. Scale armour, sash, shoulder plates and a standing collar are
 * layered around the trunk and arms, then crown, beard and jewel are fitted in head coordinates.
 * The cape and clawed hands join as groups of their own. Patterns are computed from position while
 * painting, using the angle around the body as the sideways measure on robe and scales.
 */
export function buriedKhan(): Figure {
  const skeleton = beingSkeleton({ shoulders: 0.212, trunk: 0.48, arm: 0.5, legs: 1.02, stoop: [0, -0.01, 0.02] });
  const body = brawny(skeleton, { chest: 1.12, belly: 0.86, upperArm: 0.9, forearm: 0.84, thigh: 0.9, shin: 0.9 });
  const waist = skeleton.sculptedJoint("spine_01")[1] - 0.005;
  const neck = skeleton.sculptedJoint("neck_01")[1];
  const hips = carrySkirt(skeleton, body, waist, 0.25);
  // Used by the robe as it stands; the cape copies it and swaps ground and heart, so a change to
  // figure or line shows on both.
  const border = { ground: cloth(DYES.indigo), figure: GOLD, heart: cloth(DYES.madder), line: GOLD };
  // Tells whether a point lies in a star of a brick-like grid. The angle times 0.24 becomes a
  // length, odd rows shift by half a cell, and the point is then measured from its cell's centre.
  // With every = 0.13 and y = 0.3 the row is 2, its centre is at 0.325, and the height passed on
  // is -0.025.
  const star = (x: number, y: number, z: number, every: number) => {
    const row = Math.floor(y / every);
    const u = (Math.atan2(x, z) * 0.24) / every + (row % 2) * 0.5;
    return seljukStar((u - Math.floor(u) - 0.5) * every, y - (row + 0.5) * every, every * 0.2) < 0;
  };
  // The border is tested first, so no star breaks into it. It occupies y from 0.025 to 0.135,
  // which is the 0.11 passed as its height.
  const robe = cloth(dye("#1b0f2a", "#4d2f5e", "#9a6f9c"), {
    over: (x, y, z) =>
      y < 0.135 ? kilim(border, Math.atan2(x, z) * 0.26, y - 0.025, 0.11) : star(x, y, z, 0.13) ? GOLD : null,
  });
  const scales = metal(dye("#3b2412", "#a97a3a", "#f2cf86"), {
    rough: 0.45,
    // Rows are 0.04 high, with scales 0.036 wide measured at radius 0.16. The relief is greatest,
    // 0.005, at the bottom middle of a scale and fades to 0 at its top and sides, so the lower
    // edge of one row seems to lie over the row beneath. Halfway up the middle it is 0.0025.
    relief: (x, y, z) => {
      const row = Math.floor(y / 0.04);
      const u = (Math.atan2(x, z) * 0.16) / 0.036 + (row % 2) * 0.5;
      const c = Math.abs(u - Math.floor(u) - 0.5) * 2;
      return 0.005 * (1 - (y / 0.04 - row)) * (1 - c * c);
    },
  });
  const grave = hide(dye("#3a3340", "#8d8288", "#d9cbb8"), { rough: 0.7 });
  // Raising the robe's hem would expose empty space, since no leg or foot is among these parts.
  // The scale skirt starts from a wider waist, 0.168 against 0.15, to lie outside the robe.
  const parts: Part[] = [
    { shape: thicker(body.trunk, 0.014), paint: scales, carry: body.carry.trunk },
    {
      shape: skirt({
        top: waist + 0.02,
        hem: 0.005,
        waist: 0.15,
        flare: 0.3,
        oval: 0.9,
        folds: 9,
        depth: 0.018,
        filled: true,
      }),
      paint: robe,
      carry: hips,
    },
    {
      shape: skirt({
        top: waist + 0.03,
        hem: 0.5,
        waist: 0.168,
        flare: 0.265,
        oval: 0.9,
        folds: 6,
        depth: 0.006,
        open: 0.45,
      }),
      paint: scales,
      carry: hips,
    },
    ...SIDES.flatMap((side): Part[] => {
      const s = skeleton.sculptedJoint(`upperarm_${side}`);
      const o = side === "l" ? 1 : -1;
      // Index 0 is the inner, taller spike, with its tip 0.04 out and 0.2 above the shoulder
      // joint; index 1 leans away, with its tip 0.12 out and 0.15 up. The sign o turns the offsets
      // outward on both sides.
      const spike = (i: number) =>
        rope(
          [
            add(s, [o * (0 + i * 0.035), 0.05 - i * 0.01, 0]),
            add(s, [o * (0.03 + i * 0.05), 0.11 - i * 0.02, -0.01]),
            add(s, [o * (0.04 + i * 0.08), 0.2 - i * 0.05, -0.03]),
          ],
          [0.026, 0.018, 0.003],
        );
      // Plate and spikes share an even split between collarbone and upper arm. Different weights
      // would pull the spikes out of the plate when the arm lifts. The wide sleeve is a thicker
      // copy of the arm, kept from 0.3 below the shoulder joint upward.
      return [
        { shape: body.arm[side], paint: robe, carry: body.carry.arm[side] },
        {
          shape: creased(within(thicker(body.arm[side], 0.03), layer(s[1] - 0.3, 9), 0.02)),
          paint: robe,
          carry: body.carry.arm[side],
          melt: 0.02,
        },
        cuff(skeleton, body, side, GOLD, 0.35, 1, 0.018),
        {
          shape: melt(0.02, egg(add(s, [o * 0.012, 0.012, 0]), [0.1, 0.072, 0.1])),
          paint: scales,
          carry: blended(rigid(skeleton, `clavicle_${side}`), rigid(skeleton, `upperarm_${side}`), () => 0.5),
        },
        {
          shape: melt(0, spike(0), spike(1)),
          paint: GOLD,
          carry: blended(rigid(skeleton, `clavicle_${side}`), rigid(skeleton, `upperarm_${side}`), () => 0.5),
        },
      ];
    }),
    ...sash(skeleton, body, hips, cloth(DYES.madder), waist, 0.045, 0.34),
    {
      shape: within(
        cut(
          turned(
            [0, neck, -0.02],
            [
              [0.1, -0.04],
              [0.125, 0.06],
              [0.178, 0.2],
            ],
            0.9,
            0.008,
          ),
          turned(
            [0, neck, -0.02],
            [
              [0.084, -0.06],
              [0.108, 0.06],
              [0.162, 0.24],
            ],
            0.9,
            0.008,
          ),
          0.006,
        ),
        {
          // A slanting cut that opens the collar at the front. At neck height it keeps what lies
          // behind z = 0.01, and 0.2 higher what lies behind -0.09, so the sides sweep back as
          // they rise.
          distance: (_x, y, z) => z - 0.01 + (y - neck) * 0.5,
          box: { min: [-1, neck - 0.06, -1], max: [1, neck + 0.24, 0.1] },
        },
        0.01,
      ),
      paint: {
        ...cloth(DYES.madder),
        // The gold test comes first and so colours the rim on both faces. Adding 0.02 to z
        // measures the radius from the collar's own axis, which stands at z = -0.02.
        over: (x, y, z) => (y > neck + 0.165 ? GOLD : Math.hypot(x, z + 0.02) > 0.135 + (y - neck) * 0.2 ? robe : null),
      },
      carry: body.carry.trunk,
    },
  ];
  const put = onHead(skeleton, 1.12);
  const head = rigid(skeleton, "Head");
  // The inner shape that is cut away reaches lower and higher than the outer one, 0.1 to 0.3
  // against 0.145 to 0.21, so the band is open at both ends instead of closed like a cap.
  const crown = melt(
    0.004,
    cut(
      turned(
        [0, 0, -0.006],
        [
          [0.109, 0.145],
          [0.112, 0.21],
        ],
        1.1,
        0.006,
      ),
      turned(
        [0, 0, -0.006],
        [
          [0.097, 0.1],
          [0.1, 0.3],
        ],
        1.1,
        0.004,
      ),
      0.004,
    ),
    ...Array.from({ length: 8 }, (_, i) => {
      const a = (i / 8) * Math.PI * 2;
      // Repeats the band's stretch of 1.1 and its shift of -0.006, so the points stand on the oval
      // band and not on a circle.
      const at = (r: number, y: number): Vec3 => [Math.sin(a) * r, y, Math.cos(a) * r * 1.1 - 0.006];
      // Even points rise to 0.38 and odd ones to 0.31, which puts tall points at front, back and
      // both sides. Their roots at 0.2 lie below the band's top edge at 0.21, so they grow out of
      // it.
      return rope([at(0.11, 0.2), at(0.122, 0.26), at(0.116, i % 2 ? 0.31 : 0.38)], [0.02, 0.016, 0.003]);
    }),
  );
  const beard = melt(
    0.01,
    rope(
      [
        [0, -0.01, 0.1],
        [0, -0.09, 0.115],
        [0.004, -0.2, 0.1],
      ],
      [0.03, 0.03, 0.004],
    ),
    both(
      rope(
        [
          [0.045, 0, 0.08],
          [0.04, -0.07, 0.1],
          [0.028, -0.14, 0.1],
        ],
        [0.022, 0.021, 0.004],
      ),
    ),
  );
  // The jewel takes a copy of the ember paint with its own glow, so the shared paint stays
  // unchanged for other users.
  return being("buried_khan", skeleton, [
    { name: "body", parts, grain: 0.0088, triangles: 5600 },
    {
      name: "head",
      grain: 0.0056,
      triangles: 3000,
      sharpness: 1.4,
      parts: [
        ...skullHead(skeleton, 1.12, grave, SPIRIT),
        { shape: put(beard), paint: strands(dye("#4a4250", "#a89aa2", "#efe2d2"), 170), carry: head },
        { shape: put(crown), paint: GOLD, carry: head },
        { shape: put(ball([0, 0.178, 0.122], 0.02)), paint: { ...EMBER, glow: 0.8 }, carry: head },
      ],
    },
    cape(
      skeleton,
      cloth(DYES.madder, {
        // The cape's border is laid out by plain x, not by angle. It spans y from 0.07 to 0.19,
        // matching the height of 0.12 handed to kilim.
        over: (x, y) =>
          y < 0.19
            ? kilim({ ...border, ground: cloth(DYES.madder), heart: cloth(DYES.turquoise) }, x, y - 0.07, 0.12)
            : null,
      }),
      0.07,
      [0.19, 0.36],
      7,
      0.05,
    ),
    ...clawed(skeleton, body, grave, GOLD, 1.12),
  ]);
}
