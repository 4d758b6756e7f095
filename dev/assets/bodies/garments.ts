/** Cloth and leather that fit any build: each is the body grown thicker and kept inside a region. */

import { DYES, hide, type Paint } from "../kit/paint/dyes";
import { noise } from "../kit/paint/solid-noise";
import type { Skeleton } from "../kit/rig/skeleton";
import { blended, type Carry, rigid } from "../kit/rig/weights";
import { creased } from "../kit/sculpt/creases";
import type { Part } from "../kit/sculpt/sculpture";
import {
  ball,
  cut,
  type Distance,
  egg,
  flat,
  layer,
  limb,
  melt,
  rope,
  type Shape,
  softMax,
  stretchOf,
  textured,
  thicker,
  within,
} from "../kit/sculpt/shapes";
import { normalise, smoothstep, sub, type Vec3 } from "../kit/vector";
import type { Anatomy } from "./anatomy";
import type { Side } from "./human";

export function sleeve(
  skeleton: Skeleton,
  body: Anatomy,
  side: Side,
  paint: Paint,
  reach: number,
  loose = 0.015,
): Part {
  const [shoulder, elbow, wrist] = ["upperarm", "lowerarm", "hand"].map((bone) =>
    skeleton.sculptedJoint(`${bone}_${side}`),
  ) as [Vec3, Vec3, Vec3];
  const upper = reach <= 1 ? stretchOf(shoulder, elbow, -0.6, reach) : stretchOf(elbow, wrist, -3, reach - 1);
  return {
    shape: within(
      creased(thicker(body.arm[side], loose), {
        depth: 0.007,
        way: normalise(sub(elbow, shoulder)),
        along: 0.045,
        across: 0.22,
      }),
      { ...upper, box: body.arm[side].box },
      0.014,
    ),
    paint,
    carry: body.carry.arm[side],
    melt: 0.016,
  };
}

/** Baggy trousers gathered below the knee. */
export function trousers(body: Anatomy, side: Side, paint: Paint, end = 0.27, loose = 0.03): Part {
  const leg = body.leg[side];
  const baggy: Shape = {
    distance: (x, y, z) =>
      leg.distance(x, y, z) - loose * smoothstep(end - 0.03, end + 0.09, y) * (1 - 0.85 * smoothstep(0.46, 0.6, y)),
    box: thicker(leg, loose).box,
  };
  return { shape: within(creased(baggy), layer(end, 0.86), 0.02), paint, carry: body.carry.leg[side], melt: 0.03 };
}

/** The low seat of wide trousers. */
export function seat(hips: Carry, paint: Paint, low = 0.6): Part {
  return { shape: creased(egg([0, low + 0.1, -0.004], [0.105, 0.1, 0.098])), paint, carry: hips, melt: 0.05 };
}

/** Wrapped shins, the bands a little askew. */
export function wraps(body: Anatomy, side: Side, paint: Paint, bottom: number, top: number): Part {
  const lean = side === "l" ? 1 : -1;
  const bands: Distance = (x, y, z) => 0.0035 * Math.sin((y + lean * x * 0.5 + z * 0.2) * 190);
  return {
    shape: textured(within(thicker(body.leg[side], 0.009), layer(bottom, top), 0.01), bands, 0.004),
    paint,
    carry: body.carry.leg[side],
  };
}

/** Boots with a turned-up toe; `shaft` is how high they reach, `curl` how proud the toe is. */
export function boot(skeleton: Skeleton, body: Anatomy, side: Side, paint: Paint, shaft: number, curl = 1): Part[] {
  const [x, , z] = skeleton.sculptedJoint(`foot_${side}`);
  const out = side === "l" ? 1 : -1;
  const shoe = melt(
    0.04,
    limb([x, 0.12, z + 0.004], [x, 0.06, z + 0.002], 0.054, 0.054),
    egg([x + out * 0.006, 0.048, z + 0.08], [0.062, 0.05, 0.108]),
    rope(
      [
        [x + out * 0.008, 0.045, z + 0.14],
        [x + out * 0.012, 0.046, z + 0.19],
        [x + out * 0.012, 0.05 + 0.035 * curl, z + 0.212],
      ],
      [0.042, 0.027, 0.011],
    ),
  );
  const carry = rigid(skeleton, `foot_${side}`);
  const top = layer(shaft - 0.03, shaft);
  return [
    { shape: within(shoe, layer(0.002, 0.17), 0.012), paint, carry, melt: 0.012 },
    { shape: within(thicker(shoe, 0.007), layer(0, 0.024), 0.007), paint: hide(DYES.walnut), carry },
    ...(shaft > 0.15
      ? [
          {
            shape: within(
              creased(thicker(body.leg[side], 0.018), { depth: 0.005, along: 0.05, across: 0.2 }),
              layer(0.09, shaft),
              0.01,
            ),
            paint,
            carry: body.carry.leg[side],
            melt: 0.03,
          },
          {
            shape: within(
              thicker(body.leg[side], 0.028),
              { ...top, distance: (px, py, pz) => top.distance(px, py - 0.25 * Math.max(0, pz - z), pz) },
              0.01,
            ),
            paint,
            carry: body.carry.leg[side],
          },
        ]
      : []),
  ];
}

/** A wound sash with a hanging end. */
export function sash(
  skeleton: Skeleton,
  body: Anatomy,
  hips: Carry,
  paint: Paint,
  waist: number,
  high: number,
  end: number,
): Part[] {
  const wound: Distance = (x, y, z) => 0.0045 * Math.cos((y + x * 0.12 + z * 0.05) * (6.28 / 0.031));
  const side = Math.sign(end);
  const l = Math.abs(end);
  const front = skeleton.sculptedJoint("spine_01")[2] + 0.165;
  const fall: Vec3[] = [
    [side * 0.08, waist - 0.02, front + 0.005],
    [side * 0.095, waist - l * 0.5, front + 0.03 + 0.1 * l],
    [side * 0.1, waist - l - 0.01, front + 0.03 + 0.24 * l],
  ];
  const hanging = flat(rope(fall, [0.022, 0.034, 0.048]), front + 0.02, 0.6);
  return [
    {
      shape: textured(within(thicker(body.trunk, 0.041), layer(waist - high, waist + high), 0.024), wound, 0.005),
      paint,
      carry: body.carry.trunk,
    },
    {
      shape: melt(
        0.01,
        ball([side * 0.075, waist - 0.01, front], 0.03),
        within(hanging, layer(waist - l, waist), 0.008),
      ),
      paint,
      carry: blended(body.carry.trunk, hips, () => 0.6),
      melt: 0.008,
    },
  ];
}

/** A vest, coat front or breastplate round the trunk, open in front by `gap` metres at the bottom and wider above. */
export function vest(
  body: Anatomy,
  paint: Paint,
  bottom: number,
  top: number,
  thick: number,
  gap = -1,
  spread = 0.14,
  height?: Distance,
): Part {
  const neckline = ball([0, top + 0.015, 0.05], 0.088);
  const region: Shape = {
    ...layer(bottom, top + 0.04),
    distance: (x, y, z) =>
      softMax(
        softMax(Math.max(bottom - y, y - top - 0.04), -neckline.distance(x, y, z), 0.01),
        z > 0 && gap >= 0 ? gap + (y - bottom) * spread - Math.abs(x) : -1,
        0.01,
      ),
  };
  const shape = within(thicker(body.trunk, thick), region, 0.014);
  return { shape: height ? textured(shape, height, 0.01) : shape, paint, carry: body.carry.trunk };
}

/** Curly fleece. */
export const fleece: Distance = (x, y, z) =>
  0.0065 * noise(x * 62, y * 62, z * 62) + 0.0035 * noise(x * 130, y * 130, z * 130);

/** A hood: a soft shell with a face opening and a point that falls back. */
export function hood(put: (shape: Shape) => Shape, point: number, deep: number): Shape {
  const shell = melt(
    0.05,
    egg([0, 0.112, -0.012], [0.119, 0.13, 0.13]),
    egg([0, 0.02, -0.02], [0.108, 0.1, 0.108]),
    rope(
      [
        [0, 0.2, 0.02],
        [0, 0.214, -0.07],
        [0, 0.17, -0.12 - point * 0.6],
        [0, 0.12, -0.13 - point],
      ],
      [0.045, 0.045, 0.034, 0.008],
    ),
    rope(
      [
        [-0.075, 0.13, 0.075 + deep],
        [0, 0.196, 0.1 + deep],
        [0.075, 0.13, 0.075 + deep],
      ],
      [0.026, 0.03, 0.026],
    ),
  );
  const opening = egg([0, 0.062, 0.14 + deep], [0.082, 0.112, 0.125]);
  return put(creased(cut(shell, opening, 0.014), { depth: 0.004, across: 0.13 }));
}

/** Cloth wound round the head: soft coils that cross at the front. */
export function turban(at: Vec3, radii: Vec3, coils: number): Shape {
  const wound: Distance = (x, y, z) => {
    const around = Math.atan2(x - at[0], z - at[2]);
    const lean = (0.5 * Math.abs(around)) / Math.PI;
    return 0.0075 * (Math.abs(Math.cos(((y - at[1]) / radii[1] + lean) * coils)) - 0.35);
  };
  return textured(egg(at, radii), wound, 0.008);
}
