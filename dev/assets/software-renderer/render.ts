/**
 * Draws models without a graphics card or browser: a low warm sun with its shadows, a soft sky, metal that mirrors
 * both. Good enough for portraits and contact sheets, and the same on every machine.
 */

import sharp from "sharp";
import { add, clamp, cross, dot, lerp, normalise, scale, smoothstep, sub, type Vec3 } from "../kit/vector";
import type { Picture, Surface } from "./model-surface";

export interface View {
  eye: Vec3;
  target: Vec3;
  /** Metres of height that are seen at the target. */
  height: number;
}

const SUN = normalise([0.5, 0.74, 0.62]);
const SUNLIGHT: Vec3 = [2.5, 2.02, 1.46];
const SKYLIGHT: Vec3 = [0.72, 0.78, 0.92];
const EARTHLIGHT: Vec3 = [0.42, 0.3, 0.21];
const SHADOW_SIZE = 768;
/** Each texel of the finished picture is the mean of this many each way. */
const FINER = 2;

/** PNG bytes, see-through where nothing stands. */
export async function render(surfaces: readonly Surface[], view: View, width: number, height = width): Promise<Buffer> {
  const canvas = new Canvas(width * FINER, height * FINER);
  const shade = new Shade(surfaces);
  for (const surface of surfaces) paint(canvas, surface, new Eye(view, canvas), shade);
  return sharp(canvas.pixels, { raw: { width: canvas.width, height: canvas.height, channels: 4 } })
    .resize(width, height)
    .png()
    .toBuffer();
}

/** A view from the front, a little above, that holds the whole model. */
export function wholeView(surfaces: readonly Surface[], turn = 0.6, rise = 0.28): View {
  const { low, high } = boxOf(surfaces);
  const middle = scale(add(low, high), 0.5);
  const size = Math.hypot(...sub(high, low));
  const way: Vec3 = [Math.sin(turn) * Math.cos(rise), Math.sin(rise), Math.cos(turn) * Math.cos(rise)];
  return { eye: add(middle, scale(way, size * 3)), target: middle, height: size * 0.98 };
}

export function boxOf(surfaces: readonly Pick<Surface, "positions">[]): { low: Vec3; high: Vec3 } {
  const low = [Infinity, Infinity, Infinity];
  const high = [-Infinity, -Infinity, -Infinity];
  for (const { positions } of surfaces)
    for (let i = 0; i < positions.length; i++) {
      low[i % 3] = Math.min(low[i % 3]!, positions[i]!);
      high[i % 3] = Math.max(high[i % 3]!, positions[i]!);
    }
  return { low: low as unknown as Vec3, high: high as unknown as Vec3 };
}

class Canvas {
  readonly pixels: Uint8Array;
  readonly depth: Float32Array;

  constructor(
    readonly width: number,
    readonly height: number,
  ) {
    this.pixels = new Uint8Array(width * height * 4);
    this.depth = new Float32Array(width * height).fill(Infinity);
  }
}

/** Projects points; `w` is the distance along the line of sight. */
class Eye {
  readonly forward: Vec3;
  private readonly right: Vec3;
  private readonly up: Vec3;
  private readonly zoom: number;

  constructor(
    private readonly view: View,
    private readonly canvas: Pick<Canvas, "width" | "height">,
  ) {
    const way = sub(view.target, view.eye);
    this.forward = normalise(way);
    this.right = normalise(cross(this.forward, [0, 1, 0]));
    this.up = cross(this.right, this.forward);
    this.zoom = (canvas.height * Math.hypot(...way)) / view.height;
  }

  see(x: number, y: number, z: number): [column: number, row: number, w: number] {
    const from = sub([x, y, z], this.view.eye);
    const w = Math.max(1e-3, dot(from, this.forward));
    return [
      this.canvas.width / 2 + (dot(from, this.right) * this.zoom) / w,
      this.canvas.height / 2 - (dot(from, this.up) * this.zoom) / w,
      w,
    ];
  }
}

type Corner = readonly [column: number, row: number, depth: number];

/** Calls back for each texel of a triangle with the shares of its corners. */
function fill(
  corners: readonly Corner[],
  width: number,
  height: number,
  visit: (at: number, a: number, b: number, c: number) => void,
): void {
  const [[ax, ay], [bx, by], [cx, cy]] = corners as [Corner, Corner, Corner];
  const area = (bx - ax) * (cy - ay) - (cx - ax) * (by - ay);
  if (Math.abs(area) < 1e-9) return;
  const left = Math.max(0, Math.floor(Math.min(ax, bx, cx)));
  const right = Math.min(width - 1, Math.ceil(Math.max(ax, bx, cx)));
  const bottom = Math.min(height - 1, Math.ceil(Math.max(ay, by, cy)));
  for (let row = Math.max(0, Math.floor(Math.min(ay, by, cy))); row <= bottom; row++)
    for (let column = left; column <= right; column++) {
      const [x, y] = [column + 0.5, row + 0.5];
      const b = ((x - ax) * (cy - ay) - (cx - ax) * (y - ay)) / area;
      const c = ((bx - ax) * (y - ay) - (x - ax) * (by - ay)) / area;
      if (b >= 0 && c >= 0 && b + c <= 1) visit(row * width + column, 1 - b - c, b, c);
    }
}

/** The shadow map: how far the sun's rays reach. */
class Shade {
  private readonly reach = new Float32Array(SHADOW_SIZE * SHADOW_SIZE).fill(Infinity);
  private readonly across = normalise(cross(SUN, [0, 1, 0]));
  private readonly up = cross(this.across, SUN);
  private readonly middle: Vec3;
  private readonly size: number;

  constructor(surfaces: readonly Surface[]) {
    const { low, high } = boxOf(surfaces);
    this.middle = scale(add(low, high), 0.5);
    this.size = Math.hypot(...sub(high, low)) * 1.02;
    for (const { positions, indices } of surfaces)
      for (let t = 0; t < indices.length; t += 3) {
        const corners = [0, 1, 2].map((k) => {
          const v = indices[t + k]! * 3;
          return this.from(positions[v]!, positions[v + 1]!, positions[v + 2]!);
        });
        fill(corners, SHADOW_SIZE, SHADOW_SIZE, (at, a, b, c) => {
          const depth = corners[0]![2] * a + corners[1]![2] * b + corners[2]![2] * c;
          if (depth < this.reach[at]!) this.reach[at] = depth;
        });
      }
  }

  /** 1 in the sun, 0 in the shadow. */
  at(x: number, y: number, z: number): number {
    const [column, row, depth] = this.from(x, y, z);
    let lit = 0;
    for (const [dx, dy] of TAPS) {
      const [i, j] = [Math.floor(column + dx), Math.floor(row + dy)];
      const inside = i >= 0 && j >= 0 && i < SHADOW_SIZE && j < SHADOW_SIZE;
      if (!inside || depth < this.reach[j * SHADOW_SIZE + i]! + this.size * 0.006) lit++;
    }
    return lit / TAPS.length;
  }

  private from(x: number, y: number, z: number): [number, number, number] {
    const p = sub([x, y, z], this.middle);
    const fit = SHADOW_SIZE / this.size;
    return [SHADOW_SIZE / 2 + dot(p, this.across) * fit, SHADOW_SIZE / 2 + dot(p, this.up) * fit, -dot(p, SUN)];
  }
}

const TAPS = [
  [-1.2, -0.4],
  [0.4, -1.2],
  [1.2, 0.4],
  [-0.4, 1.2],
  [0, 0],
] as const;

const LINEAR = Float32Array.from({ length: 256 }, (_, i) => (i / 255) ** 2.2);

function texel({ width, height, data }: Picture, u: number, v: number, channel: number): number {
  const x = (((u % 1) + 1) % 1) * width - 0.5;
  const y = (((v % 1) + 1) % 1) * height - 0.5;
  const [i, j] = [Math.floor(x), Math.floor(y)];
  const at = (column: number, row: number) =>
    data[(((row + height) % height) * width + ((column + width) % width)) * 4 + channel]!;
  return lerp(lerp(at(i, j), at(i + 1, j), x - i), lerp(at(i, j + 1), at(i + 1, j + 1), x - i), y - j);
}

/** What a mirror shows: bright sky, a band of haze, brown earth, and the sun. */
function mirrored(way: Vec3): Vec3 {
  const sky = smoothstep(-0.15, 0.5, way[1]);
  const sun = 5 * Math.max(0, dot(way, SUN)) ** 24;
  return [0, 1, 2].map(
    (k) => lerp(EARTHLIGHT[k]! * 0.7, SKYLIGHT[k]! * 1.5, sky) + sun * SUNLIGHT[k]! * 0.4,
  ) as unknown as Vec3;
}

function paint(canvas: Canvas, surface: Surface, eye: Eye, shade: Shade): void {
  const { positions: p, normals: n, uvs, indices } = surface;
  for (let t = 0; t < indices.length; t += 3) {
    const [a, b, c] = [indices[t]!, indices[t + 1]!, indices[t + 2]!];
    const corners = [a, b, c].map((v) => eye.see(p[v * 3]!, p[v * 3 + 1]!, p[v * 3 + 2]!));
    const slope = surface.relief ? tangents(surface, a, b, c) : null;
    fill(corners, canvas.width, canvas.height, (at, wa, wb, wc) => {
      const [ia, ib, ic] = [wa / corners[0]![2], wb / corners[1]![2], wc / corners[2]![2]];
      const w = 1 / (ia + ib + ic);
      if (w >= canvas.depth[at]!) return;
      const mixed = (list: Float32Array, stride: number, k: number) =>
        (list[a * stride + k]! * ia + list[b * stride + k]! * ib + list[c * stride + k]! * ic) * w;
      const [u, v] = [mixed(uvs, 2, 0), mixed(uvs, 2, 1)];
      if (surface.cutOff && surface.colour && texel(surface.colour, u, v, 3) < surface.cutOff * 255) return;
      canvas.depth[at] = w;

      const place: Vec3 = [mixed(p, 3, 0), mixed(p, 3, 1), mixed(p, 3, 2)];
      let normal = normalise([mixed(n, 3, 0), mixed(n, 3, 1), mixed(n, 3, 2)]);
      if (surface.cutOff && dot(normal, eye.forward) > 0) normal = scale(normal, -1);
      if (slope) {
        const [x, y, z] = [0, 1, 2].map((k) => texel(surface.relief!, u, v, k) / 127.5 - 1) as [number, number, number];
        normal = normalise(add(scale(normal, z), add(scale(slope.across, x), scale(slope.up, y))));
      }
      const open = surface.finish && surface.relief ? texel(surface.finish, u, v, 0) / 255 : 1;
      const metal = surface.finish ? (texel(surface.finish, u, v, 2) / 255) * surface.metal : 0;
      const sun = Math.max(0, dot(normal, SUN)) * shade.at(...place);
      const sky = normal[1] * 0.5 + 0.5;
      const mirror = mirrored(sub(eye.forward, scale(normal, 2 * dot(eye.forward, normal))));
      for (let k = 0; k < 3; k++) {
        const own = (surface.colour ? LINEAR[Math.round(texel(surface.colour, u, v, k))]! : 1) * surface.tint[k]!;
        const light = SUNLIGHT[k]! * sun + lerp(EARTHLIGHT[k]!, SKYLIGHT[k]!, sky) * open;
        const glow = surface.glow ? LINEAR[Math.round(texel(surface.glow, u, v, k))]! * 1.6 : 0;
        const seen = own * lerp(light, mirror[k]! * open, metal * 0.75) + glow;
        canvas.pixels[at * 4 + k] = Math.round(clamp(toned(seen)) * 255);
      }
      canvas.pixels[at * 4 + 3] = 255;
    });
  }
}

/** Tone mapping: highlights are compressed instead of cut off. */
const toned = (light: number): number =>
  (light < 0.6 ? light : 0.6 + 0.4 * (1 - Math.exp((0.6 - light) / 0.55))) ** (1 / 2.2);

/** Directions on the surface in which the picture runs to the right and upwards. */
function tangents({ positions: p, uvs }: Surface, a: number, b: number, c: number): { across: Vec3; up: Vec3 } | null {
  const edge = (from: number, to: number): Vec3 => [
    p[to * 3]! - p[from * 3]!,
    p[to * 3 + 1]! - p[from * 3 + 1]!,
    p[to * 3 + 2]! - p[from * 3 + 2]!,
  ];
  const [du, dv] = [uvs[b * 2]! - uvs[a * 2]!, uvs[b * 2 + 1]! - uvs[a * 2 + 1]!];
  const [eu, ev] = [uvs[c * 2]! - uvs[a * 2]!, uvs[c * 2 + 1]! - uvs[a * 2 + 1]!];
  const area = du * ev - eu * dv;
  if (Math.abs(area) < 1e-12) return null;
  const [first, second] = [edge(a, b), edge(a, c)];
  return {
    across: normalise(sub(scale(first, ev / area), scale(second, dv / area))),
    up: normalise(sub(scale(first, eu / area), scale(second, du / area))),
  };
}
