/** The market woman: flowered trousers, a bright kerchief, and half a mountain's goods on her back. */

import { bareSkin, face, onHead, strands } from "../../bodies/anatomy";
import { carrySkirt, skirt } from "../../bodies/drape";
import { boot, sash, seat, sleeve, trousers, vest } from "../../bodies/garments";
import { SIDES } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, dye, hide } from "../../kit/paint/dyes";
import { kilim } from "../../kit/paint/ornaments";
import { blended, rigid } from "../../kit/rig/weights";
import { creased } from "../../kit/sculpt/creases";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, egg, limb, melt, placed, ring, rope, thicker, turned, within } from "../../kit/sculpt/shapes";
import { add, euler, type Vec3 } from "../../kit/vector";
import { being, beingSkeleton, both, brawny, COPPER, fists, GOLD } from "../beings";
import { TOWN_HEIGHT } from "./held";

/**
 * Builds the market woman in layers from the body outwards: trousers, skirt, apron, vest and sash,
 * then the straps, the loaded basket and a head in a kerchief. Waist and neck heights come from
 * the skeleton and place the clothes as well as the load. The basket and its goods are set out
 * from one point behind the neck and hang on a single bone, while the head pieces are modelled in
 * head space and moved by put. Patterns are computed from the position in the figure, not stored
 * as images.
 */
export function marketWoman(): Figure {
  const skeleton = beingSkeleton({ shoulders: 0.162, trunk: 0.42, arm: 0.43, legs: 0.97, stride: 1.1 });
  const body = brawny(skeleton, { chest: 1.02, belly: 1.02, upperArm: 0.84, forearm: 0.86, thigh: 1.1, shin: 0.95 });
  const waist = skeleton.sculptedJoint("spine_01")[1] + 0.02;
  const neck = skeleton.sculptedJoint("neck_01")[1];
  // Seat, skirt, apron and sash share these weights, so the layers move together and do not slide
  // through one another at the hips.
  const hips = carrySkirt(skeleton, body, waist, 0.1);
  const skin = bareSkin(dye("#93472f", "#dc9a6c", "#fccfa6"));
  const flowers = cloth(DYES.turquoise, {
    over: (x, y, z) => {
      const every = 0.075;
      // Cells are 0.075 square, with every other row shifted by half a cell. The angle is taken
      // round the middle of the body, not round each leg, so one pattern runs over both legs and
      // the seat.
      const row = Math.floor(y / every);
      const u = (Math.atan2(x, z) * 0.2) / every + (row % 2) * 0.5;
      // Offset from the middle of the cell. At the front, y = 0.1125 is row 1 and gives px = 0, py
      // = 0, a flower's heart; y = 0.0375 in row 0 gives px = -0.0375, the plain edge.
      const px = (u - Math.floor(u) - 0.5) * every,
        py = y - (row + 0.5) * every;
      const r = Math.hypot(px, py);
      // Five petals reach between 0.010 and 0.020 from the middle. That is more than the heart's
      // 0.007 and less than the half cell of 0.0375, so the heart is always ringed and no flower
      // is cut off. The heart is tested first because it lies inside the petal outline too.
      return r < 0.007
        ? cloth(DYES.ochre)
        : r < 0.015 + 0.005 * Math.cos(Math.atan2(px, py) * 5)
          ? cloth(DYES.bone)
          : null;
    },
  });
  const apronBorder = {
    ground: cloth(DYES.madder),
    figure: cloth(DYES.ochre),
    heart: cloth(DYES.turquoise),
    line: cloth(DYES.bone),
  };
  // The half turn brings the cloth of the open skirt to the front and its gap to the back. Its hem
  // at 0.4 hangs lower than the skirt's 0.58.
  const apron = placed(
    skirt({ top: waist + 0.01, hem: 0.4, waist: 0.15, flare: 0.235, oval: 0.92, folds: 7, depth: 0.012, open: 1.75 }),
    { turn: euler(0, 180, 0), at: [0, 0, 0] },
  );
  const parts: Part[] = [
    { shape: creased(body.trunk), paint: cloth(DYES.bone), carry: body.carry.trunk },
    {
      shape: both(egg([0.058, neck - 0.19, 0.085], [0.06, 0.058, 0.05])),
      paint: cloth(DYES.bone),
      carry: body.carry.trunk,
      melt: 0.05,
    },
    ...SIDES.flatMap((side): Part[] => [
      trousers(body, side, flowers, 0.13, 0.062),
      ...boot(skeleton, body, side, hide(DYES.madder), 0.1, 1.4),
      { shape: body.arm[side], paint: skin, carry: body.carry.arm[side] },
      sleeve(skeleton, body, side, cloth(DYES.bone), 1.25, 0.022),
    ]),
    seat(hips, flowers, 0.56),
    {
      shape: skirt({ top: waist + 0.02, hem: 0.58, waist: 0.14, flare: 0.215, oval: 0.9, folds: 8, depth: 0.014 }),
      paint: cloth(DYES.wine),
      carry: hips,
    },
    {
      shape: apron,
      paint: cloth(DYES.madder, {
        // The woven border fills exactly 0.1 above the hem, so 0.4, 0.5 and 0.1 must change along
        // with the apron's hem. Higher up, one strip in four is ochre. Adding 9 keeps the number
        // positive, as a negative remainder would upset the count: a length of 0.02 gives strip
        // 644, which divides by four and is ochre.
        over: (x, y, z) =>
          y < 0.5
            ? kilim(apronBorder, Math.atan2(x, z) * 0.2, y - 0.4, 0.1)
            : Math.floor((Math.atan2(x, z) * 0.2 + 9) / 0.014) % 4 === 0
              ? cloth(DYES.ochre)
              : null,
      }),
      carry: hips,
    },
    vest(
      body,
      cloth(DYES.wine, { over: (x, _y, z) => (z > 0.02 && Math.abs(x) < 0.066 ? GOLD : null) }),
      waist - 0.01,
      neck - 0.02,
      0.024,
      0.045,
      0.06,
    ),
    ...sash(skeleton, body, hips, cloth(DYES.ochre), waist, 0.03, -0.16),
    // Straps of the basket.
    {
      shape: within(
        thicker(body.trunk, 0.036),
        {
          // Two bands 0.028 wide at x = 0.1 and -0.1, starting 0.08 above the waist. With no test
          // on z they run over the shoulders, down both chest and back.
          distance: (x, y) => Math.max(Math.abs(Math.abs(x) - 0.1) - 0.014, waist + 0.08 - y),
          box: { min: [-9, waist, -9], max: [9, 9, 9] },
        },
        0.008,
      ),
      paint: hide(DYES.leather),
      carry: body.carry.trunk,
    },
  ];
  const cane = hide(dye("#5b3214", "#c08a45", "#f0ca80"), {
    rough: 0.8,
    // The product of two waves gives bumps and hollows in turn, like plaited cane. The 0.27 must
    // match the one in back, since it centres the angle on the basket; 15 is whole so that the
    // weave closes.
    relief: (x, y, z) => 0.004 * Math.cos(y * 190) * Math.cos(Math.atan2(x, z + 0.27) * 15),
  });
  // Turns a height and depth relative to the basket into figure space: back(0.15, -0.08) lies 0.15
  // above the neck joint at z = -0.35. Sideways shifts are added by the caller.
  const back = (y: number, z: number): Vec3 => [0, neck + y, z - 0.27];
  // Pairs are radius and height from the neck joint, so it widens from 0.115 at the bottom to
  // 0.185 just above the neck. The leather rim repeats the 0.82 flattening to fit the mouth.
  const basket = turned(
    back(0, 0),
    [
      [0.115, -0.36],
      [0.15, -0.18],
      [0.185, 0.02],
    ],
    0.82,
    0.01,
  );
  // Each piece follows spine_02 alone, so the load stays stiff and together when the back bends.
  const goods: Part[] = [
    { shape: basket, paint: cane, carry: rigid(skeleton, "spine_02") },
    { shape: ring(back(0.022, 0), 0.186, 0.0165, 0.82), paint: hide(DYES.leather), carry: rigid(skeleton, "spine_02") },
    {
      shape: melt(
        0,
        ...(
          [
            [-0.1, 0.06, 0.03],
            [-0.03, 0.075, 0.07],
            [-0.12, 0.05, -0.05],
            [-0.05, 0.1, -0.01],
          ] as Vec3[]
        ).map(([x, y, z]) =>
          melt(
            0.004,
            ball(add(back(y, z), [x, 0, 0]), 0.052),
            limb(add(back(y + 0.045, z), [x, 0, 0]), add(back(y + 0.066, z), [x, 0, 0]), 0.011, 0.017),
          ),
        ),
      ),
      paint: hide(DYES.madder, { rough: 0.45 }),
      carry: rigid(skeleton, "spine_02"),
    },
    {
      shape: placed(
        turned(
          [0, 0, 0],
          [
            [0.05, -0.05],
            [0.068, 0.03],
            [0.03, 0.115],
            [0.036, 0.17],
          ],
          1,
          0.006,
        ),
        { turn: euler(0, 0, -10), at: add(back(0.06, -0.03), [0.085, 0, 0]) },
      ),
      paint: COPPER,
      carry: rigid(skeleton, "spine_02"),
    },
    {
      shape: placed(
        turned(
          [0, 0, 0],
          [
            [0.034, -0.2],
            [0.034, 0.2],
          ],
          1,
          0.008,
        ),
        { turn: euler(-10, 0, 16), at: add(back(0.15, -0.08), [-0.015, 0, 0]) },
      ),
      paint: {
        ...cloth(DYES.cobalt),
        // Slanting stripes, 0.025 of ochre in every 0.07. The second remainder brings negative
        // values into range: a sum of 1.42 leaves 0.02 and is ochre, 1.45 leaves 0.05 and stays
        // cobalt.
        over: (x, y) => ((((y + x * 0.28) % 0.07) + 0.07) % 0.07 < 0.025 ? cloth(DYES.ochre) : null),
      },
      carry: rigid(skeleton, "spine_02"),
    },
  ];
  const put = onHead(skeleton, 1.14);
  const head = rigid(skeleton, "Head");
  const kerchief = within(
    thicker(
      melt(0.03, egg([0, 0.13, -0.01], [0.1, 0.112, 0.114]), egg([0, 0.01, -0.015], [0.088, 0.075, 0.085])),
      0.013,
    ),
    {
      // Leaves the face free: up to y = 0.128 the cloth ends near z = 0.034, then its edge runs
      // forward quickly, to about 0.11 at y = 0.16, and covers the forehead.
      distance: (x, y, z) => Math.max(z - 0.034 - 2.4 * Math.max(0, y - 0.128) + 0.12 * Math.abs(x), -0.07 - y),
      box: { min: [-1, -0.08, -1], max: [1, 1, 0.2] },
    },
    0.01,
  );
  // Paint and weights see figure space, so they need the joint's height. The kerchief follows the
  // neck at hy - 0.08, about where it ends, and the head fully from hy + 0.02.
  const [, hy] = skeleton.sculptedJoint("Head");
  // The coins hang in an arc: the middle one at 0.152, the outermost, where i is 3, at 0.1205.
  return being(
    "market_woman",
    skeleton,
    [
      { name: "body", parts, grain: 0.0088, triangles: 5200 },
      { name: "basket", parts: goods, whole: true, grain: 0.0085, triangles: 1500, sharpness: 0.8 },
      {
        name: "head",
        grain: 0.0052,
        triangles: 2500,
        sharpness: 1.5,
        parts: [
          ...face(skeleton, 1.14, {
            skin,
            hair: DYES.darkHair,
            iris: DYES.pine,
            nose: 0.72,
            brows: 0.6,
            stern: -12,
          }),
          // A round forehead takes the sternness out of the common face.
          {
            shape: put(egg([0, 0.154, 0.03], [0.078, 0.036, 0.078])),
            paint: skin,
            carry: head,
            melt: 0.02,
          },
          {
            shape: put(egg([0, 0.031, 0.0915], [0.021, 0.0085, 0.012])),
            paint: hide(DYES.madder),
            carry: head,
            melt: 0.004,
          },
          {
            shape: put(
              within(
                egg([0, 0.125, -0.008], [0.097, 0.108, 0.11]),
                {
                  // The hair is slightly smaller than the kerchief and reaches z = 0.065, so it
                  // can show past the cloth's edge only up to about y = 0.14.
                  distance: (_x, y, z) => Math.max(z - 0.065, 0.09 - y),
                  box: { min: [-1, 0.08, -1], max: [1, 1, 0.12] },
                },
                0.012,
              ),
            ),
            paint: strands(DYES.darkHair),
            carry: head,
          },
          {
            shape: creased(put(kerchief), { depth: 0.004 }),
            paint: cloth(DYES.saffron, {
              over: (x, y, z) => {
                const row = Math.floor((y - hy) / 0.042);
                // Below the joint odd rows give -0.5 in place of 0.5, but only the fraction of u
                // counts, so the dots stay staggered.
                const u = (Math.atan2(x, z) * 0.12) / 0.046 + (row % 2) * 0.5;
                const dot = Math.hypot((u - Math.floor(u) - 0.5) * 0.046, y - hy - (row + 0.5) * 0.042) < 0.008;
                // Dots and lower border share one colour, so a dot that meets the border simply
                // joins it.
                return dot || y < hy - 0.045 ? cloth(DYES.madder) : null;
              },
            }),
            carry: blended(rigid(skeleton, "neck_01"), head, (_x, y) => Math.min(1, Math.max(0, (y - hy + 0.08) * 10))),
          },
          // Coins along the forehead.
          {
            shape: put(
              melt(
                0,
                ...[-3, -2, -1, 0, 1, 2, 3].map((i) =>
                  egg(
                    [Math.sin(i * 0.3) * 0.103, 0.152 - 0.0035 * i * i, Math.cos(i * 0.3) * 0.11 + 0.006],
                    [0.0105, 0.012, 0.006],
                  ),
                ),
              ),
            ),
            paint: GOLD,
            carry: head,
          },
          {
            shape: put(
              melt(
                0.008,
                ball([0, -0.03, 0.075], 0.022),
                rope(
                  [
                    [0, -0.03, 0.08],
                    [0.035, -0.07, 0.095],
                    [0.05, -0.11, 0.09],
                  ],
                  [0.016, 0.021, 0.006],
                ),
                rope(
                  [
                    [0, -0.03, 0.08],
                    [-0.03, -0.07, 0.095],
                    [-0.04, -0.1, 0.09],
                  ],
                  [0.016, 0.021, 0.006],
                ),
              ),
            ),
            paint: cloth(DYES.saffron),
            carry: head,
            melt: 0.01,
          },
        ],
      },
      ...fists(skeleton, body, skin, 0.98),
    ],
    TOWN_HEIGHT,
  );
}
