/** The particle pack. Each picture is seen for only a quarter of a second, so it shows one clear gesture. */
import { mulberry32 } from "#shared/random/rng";
import type { Colour } from "../kit/paint/palette";
import { between } from "../kit/random";
import { clamp, smoothstep } from "../kit/vector";
import { blaze, flame, glow, lineRing, needle, type Paint, polar, puff, slash, sparks, star, twirl } from "./gestures";
import { chords, dots, ring, type Stroke, strokes } from "./rune-lines";
import { type Ink, type Sprite, vignette, wander, wanderRound } from "./sprite";

const burst: Paint = polar((r, angle) => {
  const reach = 0.56 + 0.5 * wanderRound(angle, 5, 2.2) + 0.14 * wanderRound(angle, 8, 6);
  const ray = clamp(1 - r / Math.max(0.16, reach));
  return (ray ** 0.7 + glow(r * 1.7, 2)) * vignette(r, 0.8, 0.98);
});

/** Ribbons that climb round a column: the left edge continues the right one, the top fades away. */
const ribbons: Paint = (x, y) => {
  const up = (y + 1) / 2;
  const turn = (x + 1) * Math.PI;
  let light = 0;
  for (const [waves, height, phase, width] of [
    [1, 0.17, 0.4, 0.045],
    [1, 0.3, 2.6, 0.03],
    [2, 0.47, 2.1, 0.035],
    [1, 0.66, 4.4, 0.025],
  ] as const) {
    const middle = height + 0.085 * Math.sin(turn * waves + phase) + 0.03 * Math.sin(turn * 3 + phase * 2);
    const thick = width * (0.7 + 0.3 * Math.sin(turn * 2 + phase * 3));
    const below = middle - up;
    light += below < 0 ? smoothstep(-thick * 0.4, 0, below) : Math.exp(-below / thick) * 0.8;
  }
  return light * smoothstep(0.96, 0.5, up) * smoothstep(0, 0.08, up);
};

function curtain(): Paint {
  const random = mulberry32(41);
  const rays = Array.from({ length: 13 }, (_, i) => ({
    x: (i + random() * 0.8) / 13,
    width: between(random, 0.006, 0.022),
    top: between(random, 0.5, 0.97),
    foot: random() * 0.16,
    light: between(random, 0.45, 1),
  }));
  return (x, y) => {
    const [u, up] = [(x + 1) / 2, (y + 1) / 2];
    return rays.reduce((light, ray) => {
      const away = Math.abs(u - ray.x - Math.round(u - ray.x)) / ray.width;
      const body = smoothstep(ray.top, ray.foot, up) ** 1.3 * smoothstep(ray.foot, ray.foot + 0.08, up);
      return light + ray.light * body * (smoothstep(1, 0.3, away) + 0.3 * Math.exp(-away * 0.6));
    }, 0);
  };
}

const scorch: Paint = polar((r, angle, x, y) => {
  const reach = 0.72 + 0.3 * wanderRound(angle, 13, 1.6);
  return (
    smoothstep(reach, reach * 0.4, r + wander(x, y, 19, 1.4) * 0.16) *
    (0.86 + 0.2 * wander(x, y, 27, 2)) *
    vignette(r, 0.75, 0.96)
  );
});

/** Broken ground: clods that get smaller and rarer outwards, each with a light top. */
function clods(): Paint {
  const random = mulberry32(23);
  const lumps = Array.from({ length: 46 }, (_, i) => {
    const [angle, out] = [i * 2.4, Math.sqrt(i / 46) * 0.82];
    const size = between(random, 0.1, 0.19) * (1.15 - out * 0.8);
    return {
      x: Math.cos(angle) * out,
      y: Math.sin(angle) * out,
      size,
      light: between(random, 0.72, 0.94),
      turn: random() * 6,
    };
  });
  return (x, y) => {
    let ink: Ink = [0, 0.4];
    for (const { x: cx, y: cy, size, light, turn } of lumps) {
      const [dx, dy] = [(x - cx) / size, (y - cy) / size];
      const side = ((Math.atan2(dy, dx) + turn) / (Math.PI * 2)) * 5;
      const inside = Math.hypot(dx, dy) * Math.cos(((side - Math.round(side)) / 5) * Math.PI * 2) * 1.2;
      if (inside < 1) ink = [smoothstep(1, 0.86, inside), clamp(light + dy * 0.24 - dx * 0.08)];
    }
    return ink;
  };
}

/** Bright only where it is hottest. Hundreds of them lie over each other in the breath of a dragon. */
const wisp: Paint = (x, y) => {
  const ink = blaze(7, 0.3)(x, y);
  return typeof ink === "number" ? ink : [0.6 * ink[0] * ink[1] ** 6, ink[1]];
};

const SIGN: readonly Stroke[] = [
  { line: ring(0.92), width: 0.05 },
  { line: ring(0.82), width: 0.022 },
  { line: chords(8, 3, 0.8), width: 0.034 },
  { line: ring(0.3), width: 0.026 },
  { line: chords(8, 2, 0.29), width: 0.022 },
  { line: dots(8, 0.62, 0.035, 0.5), width: 0.03 },
];

/** Some twenty lie over each other, each up to four times as bright as its picture: they must not add up to white. */
const tongue: Paint = (x, y) => {
  const [opacity, light] = flame(0.48, 0.17)(x, y) as readonly [number, number];
  return [opacity * 0.7, light * 0.64];
};
/**
 * Balances the red that the game gives to fires: more red here makes the heart of camp fires pink, less makes torches
 * green.
 */
const GOLDEN = [0.73, 1, 0.15] as const;

const PAINTS: Readonly<Record<string, readonly [size: 128 | 256, paint: Paint, tint?: Colour]>> = {
  light_01: [256, polar((r) => glow(r))],
  flare_01: [
    256,
    (x, y) => {
      const r = Math.hypot(x, y);
      const ray = (along: number, across: number) => Math.exp(-Math.abs(across) * 30) * clamp(1 - Math.abs(along)) ** 2;
      return (glow(r, 2) + glow(r * 2.6, 1.3) + ray(x, y) * 0.6 + ray(y, x) * 0.5) * vignette(r, 0.85, 0.99);
    },
  ],
  star_01: [128, star(4, 0.1, (k) => (k % 2 ? 0.72 : 0.92))],
  star_04: [256, sparks(10, 5)],
  star_06: [128, star(6, 0.09, (k) => (k % 3 ? 0.74 : 0.94))],
  muzzle_02: [256, burst],
  spark_01: [128, needle(0.13, 0.66)],
  spark_04: [128, needle(0.08, 0.5)],
  spark_05: [128, (x, y) => (needle(0.1, 0.75)(x, y) as number) * smoothstep(-0.5, 0.15, wander(0.1, y, 6, 1.2) + 0.1)],
  magic_01: [
    128,
    (x, y) =>
      Math.max(strokes([{ line: chords(8, 3, 0.84), width: 0.09 }], x, y) * 0.75, glow(Math.hypot(x, y), 3) * 1.3),
  ],
  magic_03: [256, ribbons],
  trace_02: [256, (x, y) => needle(0.24, 0.34)(x, y)],
  trace_04: [256, curtain()],
  slash_01: [256, slash(-0.5, 1.9, 0.92, 0.32, 3)],
  slash_02: [256, slash(-0.1, Math.PI + 0.1, 0.94, 0.36, 7)],
  slash_04: [
    256,
    (x, y) => Math.max(slash(0.2, 2.5, 0.94, 0.16, 9)(x, y) as number, slash(0.5, 2.9, 0.7, 0.13, 12)(x, y) as number),
  ],
  circle_02: [256, lineRing(0.9, 0.045, 2)],
  circle_03: [256, polar((r) => smoothstep(0.97, 0.88, r) * smoothstep(0.4, 0.9, r) ** 2)],
  circle_05: [
    256,
    (x, y) => Math.max(lineRing(0.9, 0.06, 4)(x, y) as number, 0.8 * (lineRing(0.74, 0.03, 8)(x, y) as number)),
  ],
  twirl_01: [256, twirl(3, 5.2, 3)],
  twirl_02: [256, twirl(5, 4, 11)],
  symbol_01: [256, (x, y) => strokes(SIGN, x, y)],
  scorch_02: [256, scorch],
  dirt_02: [256, clods()],
  smoke_01: [128, puff(4, 7, 0.3)],
  smoke_04: [128, puff(15, 9, 0.55)],
  fire_01: [128, wisp],
  flame_04: [256, tongue, GOLDEN],
};

export const PARTICLES: readonly Sprite[] = Object.entries(PAINTS).map(([name, [size, paint, tint]]) => ({
  path: `marlok-particle-pack/${name}`,
  size,
  paint,
  ...(tint && { tint }),
}));
