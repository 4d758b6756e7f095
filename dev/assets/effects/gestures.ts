/** Shapes of light that several pictures share: each is one clear gesture. */
import { mulberry32 } from "#shared/random/rng";
import { between } from "../kit/random";
import { clamp, smoothstep } from "../kit/vector";
import { type Ink, stroke, vignette, wander, wanderRound } from "./sprite";

export type Paint = (x: number, y: number) => Ink;

export const polar =
  (paint: (radius: number, angle: number, x: number, y: number) => Ink): Paint =>
  (x, y) =>
    paint(Math.hypot(x, y), Math.atan2(y, x), x, y);

export const glow = (radius: number, hard = 2.4): number => clamp(1 - radius / 0.97) ** hard;

/** Points as thin as a needle. `arms` may differ in length, which is what makes a star sparkle. */
export const star = (count: number, sharp: number, arms: (index: number) => number, turn = Math.PI / 2): Paint =>
  polar((radius, angle) => {
    let light = glow(radius * 2.6, 2) * 1.2;
    for (let k = 0; k < count; k++) {
      const away = angle - turn - (k / count) * Math.PI * 2;
      const along = Math.cos(away) * radius;
      const length = arms(k);
      if (along <= 0 || along > length) continue;
      const half = sharp * (1 - along / length) ** 1.6 + 0.006;
      light += smoothstep(half * 1.6, half * 0.3, Math.abs(Math.sin(away) * radius)) * (1 - along / length) ** 0.45;
    }
    return light * vignette(radius, 0.9, 0.99);
  });

/** Splinters of light that fly apart. The middle stays open: whoever is struck must be seen behind it. */
export function sparks(count: number, seed: number): Paint {
  const random = mulberry32(seed);
  const splinters = Array.from({ length: count }, (_, k) => {
    const isLong = k % 3 === 0;
    return {
      angle: ((k + between(random, -0.32, 0.32)) / count) * Math.PI * 2,
      from: between(random, 0.24, 0.38),
      to: isLong ? between(random, 0.84, 0.97) : between(random, 0.52, 0.7),
      half: isLong ? 0.027 : 0.019,
    };
  });
  return polar((radius, angle) => {
    let light = 0.3 * glow(radius * 3, 2);
    for (const { angle: way, from, to, half } of splinters) {
      const along = (Math.cos(angle - way) * radius - from) / (to - from);
      if (along <= 0 || along >= 1) continue;
      const body = Math.min(1, along * 5) * (1 - along) ** 0.8;
      const aside = Math.abs(Math.sin(angle - way) * radius) / (half * body + 0.004);
      light += smoothstep(1.5, 0.3, aside) * (1 - along) ** 0.4 + 0.16 * body * Math.exp(-aside * 0.7);
    }
    return light * vignette(radius, 0.92, 0.99);
  });
}

/** Upright and pointed at both ends, fullest a little above the middle. */
export const needle =
  (width: number, head: number): Paint =>
  (x, y) => {
    const along = (y + 0.96) / 1.92;
    if (along <= 0 || along >= 1) return 0;
    const body = (along / head) ** (head * 2.4) * ((1 - along) / (1 - head)) ** ((1 - head) * 2.4);
    const half = width * body + 0.004;
    return smoothstep(half, half * 0.35, Math.abs(x)) * body ** 0.3 + 0.35 * body * Math.exp(-((x / width / 1.3) ** 2));
  };

/** A cut round the centre: thick in the middle of its way, sharp outside, torn into hairs inside. */
export const slash = (from: number, to: number, radius: number, thick: number, seed: number): Paint =>
  polar((r, angle) => {
    const turned = (((angle - from) % (Math.PI * 2)) + Math.PI * 2) % (Math.PI * 2);
    const along = turned / (to - from);
    if (along >= 1) return 0;
    const body = Math.sin(Math.PI * along ** 0.7) ** 0.8;
    const depth = (radius - r) / (thick * body + 0.001);
    if (depth < 0 || depth > 1) return 0;
    const hairs = 0.55 + 0.45 * wander(depth * 0.8, along * 0.06, seed, 2.5);
    const inside = (1 - depth) ** 1.1 * (0.5 + hairs) + smoothstep(0.22, 0.05, depth) * 0.6;
    return inside * smoothstep(0, 0.06, depth) * smoothstep(0, 0.25, body);
  });

/** Arms like wind that whirls: combed into hairs along their way, frayed where they leave. */
export const twirl = (arms: number, tight: number, seed: number): Paint =>
  polar((r, angle, x, y) => {
    const phase = arms * angle + Math.log(r + 0.06) * tight + wander(x * 0.4, y * 0.4, seed) * 0.7;
    const hairs = 0.5 + 0.75 * wander(phase / Math.PI, r * 0.25, seed + 5, 2);
    const arm = smoothstep(0.05, 1, Math.cos(phase) + wander(r * 0.6, 0.3, seed, 2) * 0.3);
    const frayed = smoothstep(0.45, 0.95, r) * 0.5;
    const body = arm ** 1.4 * smoothstep(frayed, frayed + 0.4, hairs + 0.25 * arm) * (0.55 + 0.6 * hairs);
    return (body * smoothstep(0.05, 0.4, r) + 0.1 * glow(r)) * vignette(r, 0.7, 0.98);
  });

/** Lumps of light and shade, the light from above: reads as a puff at any size. Light, or dust would look like soot. */
export function puff(seed: number, lumps: number, ragged: number): Paint {
  const random = mulberry32(seed);
  const balls = Array.from({ length: lumps }, (_, i) => {
    const angle = i * 2.4 + random();
    const out = i === 0 ? 0 : between(random, 0.2, 0.46);
    return { x: Math.cos(angle) * out, y: Math.sin(angle) * out * 0.9, size: between(random, 0.28, 0.46) };
  });
  return (x, y) => {
    const rough = wander(x, y, seed, 1.6) * ragged;
    let [opacity, light] = [0, 0.86];
    for (const ball of balls) {
      const [dx, dy] = [(x - ball.x) / ball.size, (y - ball.y) / ball.size];
      const cover = smoothstep(1.35, 0.1, Math.hypot(dx, dy) + rough);
      light += (clamp(0.97 + dy * 0.16 - dx * 0.05 + rough * 0.12) - light) * cover;
      opacity += (1 - opacity) * cover * 0.8;
    }
    return [opacity * vignette(Math.hypot(x, y), 0.55, 0.97), light];
  };
}

/** One tall tongue between two short ones that lick to the side; hottest low in the middle. */
export const flame =
  (width: number, lean: number): Paint =>
  (x, y) => {
    let [opacity, heat] = [0, 0];
    for (const [foot, tall, thick, side] of [
      [-0.42, 0.58, 0.5, -1.9],
      [0.44, 0.72, 0.46, 1.7],
      [0.02, 1, 0.86, 0],
    ] as const) {
      const along = (y + 0.92) / (1.84 * tall);
      if (along <= 0 || along >= 1) continue;
      const sway = foot * width + lean * (side * along ** 2 + Math.sin(along * 5.2 + 0.5) * along * 0.9);
      const half = width * thick * Math.sin(Math.PI * along ** 0.66) ** 0.7 * (1 - along * 0.45) + 0.002;
      const across = Math.abs(x - sway) / half;
      opacity = Math.max(opacity, smoothstep(1, 0.74, across));
      heat = Math.max(heat, smoothstep(1.15, 0.25, across + along * 0.8));
    }
    return [opacity * (0.7 + heat * 0.3), 0.58 + heat * 0.42];
  };

/**
 * Fire that is drawn as many pictures over each other, so each has no outline: round below and torn above. `age` from 0
 * to 1 tears it to shreds.
 */
export function blaze(seed: number, age = 0): Paint {
  return (x, y) => {
    const up = (y + 0.94) / 1.88;
    if (up <= 0 || up >= 1) return 0;
    const sway = 0.3 * up * wander(0.3, y * 0.35 - age, seed, 1.5);
    const foot = clamp(1 - up / 0.36);
    const half = 0.62 * (1 - clamp((up - 0.36) / 0.64) ** 1.3) + 0.02;
    const body = (1 - ((x - sway) / half) ** 2 - foot ** 2) * (1.1 - 0.75 * up);
    const licks = wander(x * 1.15, y * 0.42 - age * 0.9, seed + 3, 1.5);
    const fire = body + licks * (0.22 + 0.55 * up + 0.3 * age) - 0.62 * age;
    return [smoothstep(0.02, 0.6, fire) * vignette(Math.hypot(x, y), 0.8, 0.98), 0.5 + 0.5 * clamp(fire)];
  };
}

export const lineRing = (radius: number, width: number, seed: number): Paint =>
  polar((r, angle) => {
    const [shift, swell] = [wanderRound(angle, seed, 2) * 0.012, wanderRound(angle, seed + 3, 3) * 0.3];
    return stroke(r - radius - shift, width * (1 + swell)) * vignette(r, 0.95, 1);
  });
