/**
 * A painted sky as the game wants it: a panorama whose upper half is stretched before it is shown, so that clouds
 * near the horizon are painted taller than they will look. All angles here are those that the player sees, in degrees.
 */

import { mulberry32, type Rng } from "#shared/random/rng";
import { type Ramp, ramped } from "../kit/paint/palette";
import { tilingNoise } from "../kit/paint/tiling-noise";
import { between } from "../kit/random";
import { clamp, smoothstep } from "../kit/vector";

/** The exponent with which the game pulls the lower sky down to the horizon. */
const SQUEEZE = 2.3;

export interface SkyLook {
  /** Horizon to zenith. */
  air: Ramp;
  /** Shaded underside to sunlit top. */
  cloud: Ramp;
  /** Place of the sun: share of the picture's width, and degrees above the horizon. */
  sun: { u: number; height: number; glow: readonly [number, number, number] };
  clouds: number;
  stars?: number;
  seed: number;
  /** Light for the surroundings, linear: what comes from above, from the horizon, from the ground, and from the sun. */
  light: { above: readonly number[]; horizon: readonly number[]; ground: readonly number[]; sun: readonly number[] };
}

interface Puff {
  /** Degrees of azimuth and elevation. */
  azimuth: number;
  elevation: number;
  radius: number;
  light: number;
  flat: number;
}

export function paintSky(look: SkyLook, width: number): Uint8Array {
  const height = width / 2;
  const sky = new Float32Array(width * height * 3);
  const shown = Float32Array.from(
    { length: height / 2 },
    (_, y) => 90 * (1 - ((y + 0.5) / (height / 2)) ** (1 / SQUEEZE)),
  );
  const wobble = tilingNoise(512, 24, look.seed, 3);
  const streaks = tilingNoise(512, 3, look.seed + 1, 4, 6);
  const sunAzimuth = look.sun.u * 360;
  const colour = [0, 0, 0];

  for (let y = 0; y < height / 2; y++) {
    const elevation = shown[y] as number;
    for (let x = 0; x < width; x++) {
      const azimuth = (x / width) * 360;
      const streak = streaks[(Math.floor(elevation * 9) % 512) * 512 + (Math.floor((x / width) * 512) % 512)] as number;
      ramped(look.air, (elevation / 90) ** 0.72 + streak * 0.018, colour);
      const away = Math.hypot(
        around(azimuth - sunAzimuth) * Math.cos((elevation * Math.PI) / 180),
        elevation - look.sun.height,
      );
      const glow = Math.exp(-away / 16) * 0.42 + Math.exp(-away / 4.5) * 0.5 + smoothstep(2.6, 1.9, away);
      const wisp = smoothstep(0.25, 0.9, streak) * 0.3 * smoothstep(14, 30, elevation);
      for (let c = 0; c < 3; c++) {
        const air = (colour[c] as number) + (0.98 - (colour[c] as number)) * wisp;
        sky[(y * width + x) * 3 + c] = air + ((look.sun.glow[c] as number) - air) * clamp(glow);
      }
    }
  }
  paintStars(sky, width, shown, mulberry32(look.seed + 3), look.stars ?? 0);
  for (const puff of puffs(mulberry32(look.seed + 2), look.clouds)) paintPuff(sky, width, shown, puff, look, wobble);

  const bytes = new Uint8Array(sky.length);
  for (let i = 0; i < sky.length; i++) bytes[i] = Math.round(clamp(sky[i] as number) * 255);
  return bytes;
}

/** A few bright ones among many faint; none low down, where the haze would eat them. */
function paintStars(sky: Float32Array, width: number, shown: Float32Array, random: Rng, stars: number): void {
  for (let star = 0; star < stars; star++) {
    const [azimuth, elevation] = [random() * 360, between(random, 8, 84)];
    const bright = 0.25 + 0.75 * random() ** 4;
    const size = 0.16 + bright * 0.26;
    const warm = random() * 0.16;
    const reach = (size * 2) / Math.cos((elevation * Math.PI) / 180);
    for (let y = 0; y < shown.length; y++) {
      const dy = (shown[y] as number) - elevation;
      if (Math.abs(dy) > size * 2) continue;
      for (let x = Math.floor(((azimuth - reach) / 360) * width); x <= ((azimuth + reach) / 360) * width; x++) {
        const dx = ((x / width) * 360 - azimuth) * Math.cos((elevation * Math.PI) / 180);
        const light = bright * Math.exp(-((Math.hypot(dx, dy) / size) ** 2) * 2);
        const at = (y * width + ((x + width) % width)) * 3;
        for (let c = 0; c < 3; c++) (sky[at + c] as number) += light * (1 - warm * c * 0.5);
      }
    }
  }
}

const around = (degrees: number): number => ((((degrees + 180) % 360) + 360) % 360) - 180;

/** Heaped clouds: back rows first and higher, so that every bright top stands before a shaded foot. */
function puffs(random: Rng, clouds: number): Puff[] {
  const heaps: Puff[][] = [];
  for (let cloud = 0; cloud < clouds; cloud++) {
    const size = between(random, 3.5, 7) * (cloud % 4 === 0 ? 2.1 : 1);
    const azimuth = ((cloud + random() * 0.7) / clouds) * 360;
    const base = cloud % 4 === 0 ? between(random, 6, 12) : between(random, 7, 32);
    const peak = (random() - 0.5) * 0.9;
    const heap: Puff[] = [];
    for (let row = 3; row >= 0; row--) {
      const count = 5 + Math.round((4 - row) * 3.2);
      for (let k = 0; k < count; k++) {
        const across = (k / (count - 1)) * 2 - 1 + (random() - 0.5) * 0.25;
        const tall = Math.max(0.12, 1 - Math.abs(across - peak * 0.7) ** 1.5);
        if (row > 0 && tall < row * 0.2) continue;
        heap.push({
          azimuth: azimuth + (across * size * (1.9 - row * 0.34)) / Math.cos((base * Math.PI) / 180),
          elevation: base + size * tall * (0.06 + row * 0.3) + (random() - 0.5) * size * 0.14,
          radius: size * between(random, 0.16, 0.4) * (0.45 + tall * 0.6),
          light: 0.4 + row * 0.13 + (random() - 0.5) * 0.14,
          flat: base,
        });
      }
    }
    heaps.push(heap);
  }
  return heaps.sort((a, b) => (b[0] as Puff).flat - (a[0] as Puff).flat).flat();
}

function paintPuff(
  sky: Float32Array,
  width: number,
  shown: Float32Array,
  puff: Puff,
  look: SkyLook,
  wobble: Float32Array,
): void {
  const widen = Math.cos((puff.elevation * Math.PI) / 180);
  const toSun = Math.sign(around(look.sun.u * 360 - puff.azimuth)) * 0.45;
  const colour = [0, 0, 0];
  const reach = (puff.radius * 1.25) / widen;
  const first = Math.floor(((puff.azimuth - reach) / 360) * width);
  const last = Math.ceil(((puff.azimuth + reach) / 360) * width);
  for (let y = 0; y < shown.length; y++) {
    const dy = ((shown[y] as number) - puff.elevation) / puff.radius;
    if (Math.abs(dy) > 1.25) continue;
    for (let x = first; x <= last; x++) {
      const dx = (((x / width) * 360 - puff.azimuth) * widen) / puff.radius;
      const column = ((x % width) + width) % width;
      const rough = wobble[
        (Math.floor((shown[y] as number) * 11) % 512) * 512 + (Math.floor((column / width) * 2048) % 512)
      ] as number;
      const distance = Math.hypot(dx, dy) + rough * 0.3;
      const foot = smoothstep(-0.6, 0.7, ((shown[y] as number) - puff.flat) / puff.radius);
      const cover = smoothstep(1, 0.82, distance) * foot;
      if (cover <= 0) continue;
      const facing = dy * 0.66 + dx * toSun + (1 - distance) * 0.2 + rough * 0.3;
      ramped(look.cloud, puff.light + facing * 0.46, colour);
      const at = (y * width + column) * 3;
      // clouds far down drown in the haze of the horizon
      const near = cover * smoothstep(1, 16, shown[y] as number);
      for (let c = 0; c < 3; c++)
        sky[at + c] = (sky[at + c] as number) + ((colour[c] as number) - (sky[at + c] as number)) * near;
    }
  }
}

/** The same sky as light: a Radiance picture of 128 x 64, true to the angles, with the sun where its light comes from. */
export function skyLight(look: SkyLook): Uint8Array {
  const width = 128;
  const height = 64;
  const head = new TextEncoder().encode(`#?RADIANCE\nFORMAT=32-bit_rle_rgbe\n\n-Y ${height} +X ${width}\n`);
  const bytes = new Uint8Array(head.length + width * height * 4);
  bytes.set(head);
  const { above, horizon, ground, sun } = look.light;
  for (let y = 0, at = head.length; y < height; y++) {
    const elevation = 90 - ((y + 0.5) / height) * 180;
    const rise = Math.sin((elevation * Math.PI) / 180);
    for (let x = 0; x < width; x++, at += 4) {
      const aside = around(((x + 0.5) / width) * 360 - look.sun.u * 360) * Math.cos((elevation * Math.PI) / 180);
      const away = Math.hypot(aside, elevation - look.sun.height);
      const glow = Math.exp(-((away / 9) ** 2)) + 0.05 * Math.exp(-away / 40);
      const towards = rise > 0 ? above : ground;
      const part = rise > 0 ? smoothstep(0, 0.75, rise) : smoothstep(0, 0.2, -rise);
      writeRgbe(
        bytes,
        at,
        [0, 1, 2].map(
          (c) =>
            (horizon[c] as number) * (1 - part) +
            (towards[c] as number) * part +
            (rise > 0 ? (sun[c] as number) * glow : 0),
        ),
      );
    }
  }
  return bytes;
}

function writeRgbe(bytes: Uint8Array, at: number, light: number[]): void {
  const exponent = Math.ceil(Math.log2(Math.max(1e-6, ...light)) + 1e-9);
  light.forEach((value, c) => {
    bytes[at + c] = Math.min(255, Math.round((value / 2 ** exponent) * 256));
  });
  bytes[at + 3] = exponent + 128;
}
