/** The assassin: narrow, hooded, never straight. A scarf hides the face and tells where he was a moment ago. */

import type { Figure } from "../kit/file/figure";
import { cloth, DYES, type Dye, hide, metal, type Paint } from "../kit/paint/dyes";
import { kilim } from "../kit/paint/ornaments";
import type { Skeleton } from "../kit/rig/skeleton";
import { blended, type Carry, rigid } from "../kit/rig/weights";
import { creased } from "../kit/sculpt/creases";
import type { Part, Piece } from "../kit/sculpt/sculpture";
import {
  block,
  cut,
  egg,
  layer,
  limb,
  melt,
  mirrored,
  placed,
  ring,
  rope,
  type Shape,
  thicker,
  within,
} from "../kit/sculpt/shapes";
import { euler, type Vec3 } from "../kit/vector";
import { type Anatomy, anatomy, bareSkin, face, hands, onHead } from "./anatomy";
import { cuff, pauldron } from "./armour";
import { carryShoulders, carrySkirt, carryTail, ribbon, skirt } from "./drape";
import { boot, hood, seat, sleeve, trousers, vest, wraps } from "./garments";
import { BUILDS, HUMAN_HEIGHT, humanSkeleton, SIDES, type Side, TEST_POSE } from "./human";
import { SNOW } from "./pale-dyes";

export const HEAD = 1.14;
const COPPER = metal(DYES.copper);

interface Start {
  skeleton: Skeleton;
  body: Anatomy;
  waist: number;
  neck: number;
  hips: Carry;
}

export function start(chest = 1): Start {
  const skeleton = humanSkeleton(BUILDS.assassin);
  const body = anatomy(skeleton, 0.93, chest);
  const waist = skeleton.sculptedJoint("spine_01")[1] - 0.01;
  return {
    skeleton,
    body,
    waist,
    neck: skeleton.sculptedJoint("neck_01")[1],
    hips: carrySkirt(skeleton, body, waist, 0.05),
  };
}

export const finish = (name: string, skeleton: Skeleton, pieces: readonly Piece[]): Figure => ({
  name,
  skeleton,
  pieces,
  testPose: TEST_POSE,
  height: HUMAN_HEIGHT,
});

/** Level 1: a roof runner of the bazaar. */
export function roofRunner(): Figure {
  const { skeleton, body, waist, neck, hips } = start();
  const hem = 0.55;
  const tunic = cloth(DYES.indigo);
  const parts: Part[] = [
    { shape: creased(body.trunk), paint: tunic, carry: body.carry.trunk },
    ...SIDES.flatMap((side): Part[] => [
      trousers(body, side, cloth(DYES.walnut), 0.3, 0.022),
      wraps(body, side, cloth(DYES.ochre), 0.1, 0.33),
      ...boot(skeleton, body, side, hide(DYES.leather), 0.12, 0.3),
      { shape: body.arm[side], paint: bareSkin(), carry: body.carry.arm[side] },
      sleeve(skeleton, body, side, tunic, 1.1, 0.01),
      cuff(skeleton, body, side, wound(cloth(DYES.ochre)), 0.2, 1.02, 0.012),
    ]),
    seat(hips, cloth(DYES.walnut), 0.63),
    {
      shape: skirt({
        top: waist + 0.02,
        hem,
        waist: 0.146,
        flare: 0.215,
        oval: 0.84,
        folds: 7,
        depth: 0.013,
        open: 0.3,
        lift: 0.07,
      }),
      paint: tunic,
      carry: hips,
    },
    ...belts(skeleton, body, hips, waist, hide(DYES.leather), COPPER),
    ...knives(skeleton, body, neck, hide(DYES.leather)),
  ];
  return finish("roof_runner", skeleton, [
    { name: "body", parts, grain: 0.0085, triangles: 5200 },
    { name: "head", parts: veiledHead(skeleton, cloth(DYES.ochre)), grain: 0.0055, triangles: 2300, sharpness: 1.6 },
    hooded(skeleton, cloth(DYES.walnut), 0.05, 0.02, neck, 0.15),
    ...hands(skeleton, body, bareSkin(), 1),
    scarf(skeleton, cloth(DYES.madder), 0.56, 1.15),
  ]);
}

/** Level 30: a night guest in a swallow-tailed coat, one shoulder armoured. */
export function nightGuest(): Figure {
  const { skeleton, body, waist, neck, hips } = start(1.04);
  const hem = 0.34;
  const border = {
    ground: cloth(DYES.walnut),
    figure: cloth(DYES.saffron),
    heart: cloth(DYES.bone),
    line: cloth(DYES.saffron),
  };
  const coat = cloth(DYES.pine);
  const tails = {
    ...coat,
    over: (x: number, y: number, z: number) =>
      Math.abs(y - hem - 0.055 - 0.1 * (1 + Math.cos(Math.atan2(x, z)))) < 0.024
        ? kilim(border, Math.atan2(x, z) * 0.2, y - hem - 0.031 - 0.1 * (1 + Math.cos(Math.atan2(x, z))), 0.048)
        : null,
  };
  const parts: Part[] = [
    { shape: creased(body.trunk), paint: coat, carry: body.carry.trunk },
    ...SIDES.flatMap((side): Part[] => [
      trousers(body, side, cloth(DYES.walnut), 0.34, 0.018),
      ...boot(skeleton, body, side, hide(DYES.walnut), 0.37, 0.4),
      { shape: body.arm[side], paint: cloth(DYES.walnut), carry: body.carry.arm[side] },
      sleeve(skeleton, body, side, coat, 1.2, 0.011),
      cuff(skeleton, body, side, hide(DYES.leather), 0.24, 1, 0.018),
      cuff(skeleton, body, side, COPPER, 0.4, 0.78, 0.022),
    ]),
    seat(hips, cloth(DYES.walnut), 0.63),
    {
      shape: skirt({
        top: waist + 0.02,
        hem,
        waist: 0.148,
        flare: 0.245,
        oval: 0.9,
        folds: 7,
        depth: 0.016,
        open: 0.5,
        lift: 0.2,
      }),
      paint: tails,
      carry: hips,
    },
    vest(body, hide(DYES.leather), waist - 0.02, neck - 0.14, 0.017, 0.012, 0.1),
    ...belts(skeleton, body, hips, waist, hide(DYES.walnut), COPPER),
    ...knives(skeleton, body, neck, hide(DYES.walnut)),
    ...pauldron(skeleton, body, "l", hide(DYES.leather), 1, 2, COPPER),
  ];
  return finish("night_guest", skeleton, [
    { name: "body", parts, grain: 0.0085, triangles: 6000 },
    { name: "head", parts: veiledHead(skeleton, cloth(DYES.saffron)), grain: 0.0055, triangles: 2300, sharpness: 1.6 },
    hooded(skeleton, cloth(DYES.pine), 0.1, 0.035, neck, 0.17),
    ...hands(skeleton, body, hide(DYES.walnut), 1),
    scarf(skeleton, cloth(DYES.saffron), 0.5, 1.15),
  ]);
}

/** Level 80: the snow owl. A bone mask over a mantle of white feathers, night blue below. */
export function owl(): Figure {
  const { skeleton, body, waist, neck, hips } = start(1.08);
  const hem = 0.3;
  const leather = hide(DYES.indigo, { rough: 0.5 });
  const coat = cloth(SNOW, { glow: 0.12 });
  const feathers = plumage(SNOW, DYES.indigo);
  const gold = metal(DYES.gold, { glow: 1 });
  const parts: Part[] = [
    { shape: body.trunk, paint: leather, carry: body.carry.trunk },
    ...SIDES.flatMap((side): Part[] => [
      trousers(body, side, cloth(DYES.indigo), 0.34, 0.016),
      ...boot(skeleton, body, side, leather, 0.38, 0.5),
      cuffOnShin(body, side),
      { shape: body.arm[side], paint: leather, carry: body.carry.arm[side] },
      sleeve(skeleton, body, side, coat, 1.15, 0.011),
      cuff(skeleton, body, side, leather, 0.2, 1, 0.018),
      ...[0.3, 0.55, 0.8].map((t) => cuff(skeleton, body, side, gold, t, t + 0.12, 0.024)),
    ]),
    seat(hips, cloth(DYES.indigo), 0.63),
    {
      shape: skirt({
        top: waist + 0.02,
        hem,
        waist: 0.15,
        flare: 0.262,
        oval: 0.92,
        folds: 7,
        depth: 0.02,
        open: 0.55,
        lift: 0.26,
      }),
      paint: feathers,
      carry: hips,
    },
    vest(body, leather, waist - 0.02, neck - 0.14, 0.018, 0.01, 0.08),
    ...belts(skeleton, body, hips, waist, hide(DYES.walnut), gold),
    ...knives(skeleton, body, neck, hide(DYES.walnut)),
  ];
  return finish("owl", skeleton, [
    { name: "body", parts, grain: 0.0085, triangles: 6200 },
    {
      name: "head",
      parts: [...veiledHead(skeleton, cloth(DYES.wine), 0.05), ...owlMask(skeleton)],
      grain: 0.005,
      triangles: 2800,
      sharpness: 1.5,
    },
    {
      ...hooded(skeleton, feathers, 0.06, 0.03, neck, 0.04),
      parts: [
        ...hooded(skeleton, feathers, 0.06, 0.03, neck, 0.04).parts,
        ...mantle(skeleton, neck, feathers),
        ...tufts(skeleton),
      ],
      triangles: 3600,
    },
    ...hands(skeleton, body, hide(DYES.walnut), 1),
    scarf(skeleton, cloth(DYES.wine), 0.34, 1.3, 0.06),
  ]);
}

export const wound = (paint: Paint): Paint => ({
  ...paint,
  relief: (x, y, z) => 0.003 * Math.abs(Math.sin((Math.abs(x) * 0.9 + y * 0.4 + z * 0.25) * 95)),
});

export function cuffOnShin(body: Anatomy, side: Side): Part {
  const shin: Shape = {
    ...layer(0.14, 0.42),
    distance: (_x, y, z) => Math.max(0.14 - y, y - 0.34 - 0.6 * z, 0.004 - z),
  };
  return { shape: within(thicker(body.leg[side], 0.03), shin, 0.008), paint: COPPER, carry: body.carry.leg[side] };
}

export function belts(
  skeleton: Skeleton,
  body: Anatomy,
  hips: Carry,
  waist: number,
  strap: Paint,
  buckle: Paint,
): Part[] {
  const front = skeleton.sculptedJoint("spine_01")[2];
  const band = (lean: number, at: number, half: number): Shape => ({
    ...layer(at - half - 0.05, at + half + 0.05),
    distance: (x, y) => Math.abs(y - at - lean * x) - half,
  });
  return [
    { shape: within(thicker(body.trunk, 0.026), band(0, waist, 0.024), 0.008), paint: strap, carry: body.carry.trunk },
    {
      shape: within(thicker(body.trunk, 0.036), band(0.3, waist - 0.03, 0.016), 0.008),
      paint: strap,
      carry: body.carry.trunk,
    },
    {
      shape: placed(block([0, 0, 0], [0.026, 0.026, 0.01], 0.006), {
        turn: euler(0, 0, 45),
        at: [0.005, waist, front + 0.142],
      }),
      paint: buckle,
      carry: body.carry.trunk,
    },
    { shape: block([-0.128, waist - 0.085, 0.05], [0.03, 0.042, 0.036], 0.014), paint: strap, carry: hips },
    {
      shape: block([-0.132, waist - 0.062, 0.05], [0.034, 0.02, 0.041], 0.01),
      paint: buckle === COPPER ? hide(DYES.walnut) : strap,
      carry: hips,
    },
  ];
}

/** A strap across the chest with three throwing knives. */
export function knives(skeleton: Skeleton, body: Anatomy, neck: number, strap: Paint): Part[] {
  const middle = neck - 0.215;
  const across = (x: number, y: number) => (y - middle) * 0.62 - x * 0.78;
  const band: Shape = {
    ...layer(middle - 0.24, neck - 0.18),
    distance: (x, y) => Math.max(Math.abs(across(x, y)) - 0.017, y - neck + 0.18),
  };
  const handles = [-0.145, -0.09, -0.035].map((s): Shape => {
    const at: Vec3 = [s * 0.62 + 0.006, middle + s * 0.78, 0.145 - Math.abs(s) * 0.2];
    return placed(
      melt(0.004, limb([0, 0.012, 0], [0, 0.052, 0], 0.009, 0.011), block([0, 0.004, 0], [0.018, 0.005, 0.008], 0.004)),
      { turn: euler(-8, 0, 28), at },
    );
  });
  return [
    { shape: within(thicker(body.trunk, 0.024), band, 0.008), paint: strap, carry: body.carry.trunk },
    { shape: melt(0, ...handles), paint: COPPER, carry: rigid(skeleton, "spine_02") },
  ];
}

/** Eyes above a cloth that covers nose and mouth. */
export function veiledHead(skeleton: Skeleton, veil: Paint, top = 0.08): Part[] {
  const put = onHead(skeleton, HEAD);
  const carry = rigid(skeleton, "Head");
  const cover = melt(
    0.045,
    egg([0, 0.044, 0.028], [0.086, 0.092, 0.1]),
    limb([0, 0.078, 0.108], [0, 0.0, 0.092], 0.026, 0.03),
    egg([0, 0.0, -0.01], [0.088, 0.065, 0.085]),
  );
  const upTo: Shape = {
    distance: (_x, y, z) => y - top + 0.1 * (0.1 - z),
    box: { min: [-1, -0.08, -1], max: [1, 0.11, 1] },
  };
  return [
    ...face(skeleton, HEAD, {
      skin: bareSkin(),
      hair: DYES.darkHair,
      iris: DYES.pine,
      nose: 0.95,
      brows: 1,
      stern: 10,
    }),
    { shape: put(creased(within(cover, upTo, 0.01), { depth: 0.004 })), paint: veil, carry },
  ];
}

/** The hood and its collar over the shoulders. */
export function hooded(
  skeleton: Skeleton,
  paint: Paint,
  point: number,
  deep: number,
  neck: number,
  fall: number,
): Piece {
  const put = onHead(skeleton, HEAD);
  const collar = skirt({
    top: neck + 0.035,
    hem: neck - fall,
    waist: 0.085,
    flare: Math.min(0.232, 0.1 + fall),
    oval: 0.74,
    folds: 5,
    depth: 0.012,
    lift: -0.04,
    back: -0.012,
    filled: true,
  });
  return {
    name: "hood",
    grain: 0.0075,
    triangles: 2300,
    sharpness: 1.1,
    parts: [
      { shape: creased(collar), paint, carry: carryShoulders(skeleton) },
      { shape: hood(put, point, deep), paint, carry: carryHood(skeleton), melt: 0.03 },
    ],
  };
}

/** The hood turns with the head, its lower edge with the neck. */
const carryHood = (skeleton: Skeleton): Carry => {
  const low = skeleton.sculptedJoint("Head")[1];
  return blended(rigid(skeleton, "neck_01"), rigid(skeleton, "Head"), (_x, y) =>
    Math.min(1, Math.max(0, (y - low + 0.07) * 10)),
  );
};

/** Two loose ends behind the neck. */
export const scarf = (skeleton: Skeleton, paint: Paint, hem: number, wide: number, clear = 0.015): Piece => ({
  name: "scarf",
  whole: true,
  grain: 0.0075,
  triangles: 800,
  parts: [
    ...[
      [0.02, 0.085, hem],
      [-0.025, -0.07, hem + 0.17],
    ].map(([from, to, end]) => ({
      shape: ribbon(skeleton, from!, to!, end!, [0.022 * wide, 0.05 * wide], clear),
      paint,
      carry: carryTail(skeleton),
    })),
    {
      shape: egg([0, skeleton.sculptedJoint("neck_01")[1] + 0.004, -0.064 - clear], [0.036 * wide, 0.026, 0.026]),
      paint,
      carry: rigid(skeleton, "spine_02"),
      melt: 0.012,
    },
  ],
});

/** Overlapping feathers in rows. */
function plumage(dark: Dye, bright: Dye): Paint {
  const high = 0.085,
    wide = 0.066;
  const pale = cloth(DYES.bone, { rough: 0.6, glow: 1 });
  const barred = cloth(bright, { rough: 0.6 });
  const feather = (x: number, y: number, z: number) => {
    const row = Math.floor(y / high);
    const u = (Math.atan2(x, z) * 0.2) / wide + (row % 2) * 0.5;
    return { u: Math.abs(u - Math.floor(u) - 0.5) * 2, v: y / high - row };
  };
  return {
    ...cloth(dark, { rough: 0.55 }),
    relief: (x, y, z) => {
      const { u, v } = feather(x, y, z);
      return 0.0045 * (1 - v) * (1 - u * u) + 0.001 * Math.cos((u * 8 + v * 6) * 3);
    },
    over: (x, y, z) => {
      const { u, v } = feather(x, y, z);
      // Barred as an eagle owl's, with a pale tip.
      const edge = v - 0.34 * u * u;
      return edge < 0.1 ? pale : u < 0.06 || Math.abs(edge - 0.42) < 0.07 ? barred : null;
    },
  };
}

/** Tiers of feathers that stand off the shoulders. */
function mantle(skeleton: Skeleton, neck: number, paint: Paint): Part[] {
  return [0, 1].map((i) => ({
    shape: skirt({
      top: neck + 0.03 - i * 0.012,
      hem: neck - 0.13 - i * 0.06,
      waist: 0.12,
      flare: 0.275 + i * 0.03,
      oval: 0.66,
      folds: 13,
      depth: 0.016,
      lift: -0.03,
      back: -0.014,
      filled: true,
    }),
    paint,
    carry: carryShoulders(skeleton),
  }));
}

/** Two feathered ears on the hood: the owl is known by its outline. */
function tufts(skeleton: Skeleton): Part[] {
  const put = onHead(skeleton, HEAD);
  const ear = rope(
    [
      [0.056, 0.15, 0.085],
      [0.092, 0.215, 0.06],
      [0.136, 0.292, 0.0],
    ],
    [0.03, 0.034, 0.003],
  );
  const tip = skeleton.sculptedJoint("Head")[1] + 0.262 * HEAD;
  const barred = cloth(DYES.walnut, {
    over: (x, y) =>
      y > tip ? cloth(DYES.bone) : Math.sin((y - 0.6 * Math.abs(x)) * 210) > 0.55 ? cloth(DYES.ochre) : null,
  });
  return [{ shape: put(melt(0, ear, mirrored(ear))), paint: barred, carry: rigid(skeleton, "Head"), melt: 0.012 }];
}

/** A white face with a beak and two dark rings. */
function owlMask(skeleton: Skeleton): Part[] {
  const put = onHead(skeleton, HEAD);
  const carry = rigid(skeleton, "Head");
  const both = (shape: Shape) => melt(0, shape, mirrored(shape));
  const front = within(
    thicker(
      melt(0.03, egg([0, 0.085, 0.03], [0.083, 0.09, 0.088]), egg([0, 0.06, 0.055], [0.056, 0.075, 0.09])),
      0.012,
    ),
    {
      distance: (x, y, z) => Math.max(0.045 - z, 0.036 + Math.abs(x) * 0.35 - y, y - 0.17),
      box: { min: [-1, 0.03, 0.04], max: [1, 0.17, 1] },
    },
    0.008,
  );
  const holes = both(egg([0.0365, 0.0925, 0.13], [0.027, 0.022, 0.06]));
  return [
    { shape: put(cut(front, holes, 0.006)), paint: hide(DYES.bone, { rough: 0.5 }), carry },
    {
      shape: put(both(placed(ring([0, 0, 0], 0.034, 0.0068), { turn: euler(86, 16, 0), at: [0.041, 0.0935, 0.117] }))),
      paint: COPPER,
      carry,
    },
    {
      shape: put(
        melt(
          0.008,
          limb([0, 0.088, 0.142], [0, 0.044, 0.168], 0.015, 0.005),
          limb([0, 0.145, 0.124], [0, 0.09, 0.14], 0.006, 0.012),
        ),
      ),
      paint: COPPER,
      carry,
    },
  ];
}
