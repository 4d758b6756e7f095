/** Metals as a painter shows them: a bright edge, a dark belly, hammer marks in between; and what is set into them. */
import { type Ramp, ramp } from "../paint/palette";
import { smoothstep } from "../vector";
import { patches, type Substance } from "./substances";

export const METALS = {
  iron: ramp("221d21 40383a 6b605a 9c8d7b d5c3a2"),
  steel: ramp("211f2b 3d4252 6b727c a3a49f ece5d2"),
  silver: ramp("2e2f3f 5a6274 929ba3 cdcec6 fcf7e6"),
  copper: ramp("35150f 74331c b4622f e19a58 ffd9a2"),
  brass: ramp("3a220d 7d5117 bb8a30 e6bf62 fff0b8"),
  gold: ramp("4a220a 9a5a12 dc9f2c f9d264 fff5c4"),
  blued: ramp("141527 262b4c 46527e 7f92b4 d5dee0"),
} as const;
export type Metal = keyof typeof METALS;

/** Struck by hand; `bright` lifts the whole piece, for ground edges and polished fittings. */
export const metal =
  (kind: Metal | Ramp, bright = 0): Substance =>
  (spot, coat) => {
    const marks = patches(spot.u * 34, spot.v * 34, spot.seed) * 0.5 + patches(spot.u * 9, spot.v * 7, spot.seed + 3);
    coat.ramp = typeof kind === "string" ? METALS[kind] : kind;
    coat.light = 0.46 + bright + marks * 0.07 + smoothstep(0.012, 0.002, spot.inside) * 0.3;
    coat.roughness = 0.42;
    coat.metal = 0.35;
  };

/** Strips of hide or cord wound round a grip, `width` metres each. */
export const wound =
  (colours: Ramp, width = 0.013): Substance =>
  (spot, coat) => {
    const turn = spot.v / width + spot.u / (width * 7);
    coat.ramp = colours;
    coat.light =
      0.34 + Math.sin((turn - Math.floor(turn)) * Math.PI) * 0.34 + patches(spot.u * 40, spot.v * 40, spot.seed) * 0.08;
  };

/** Stone that holds light: bright at its edges, with a few flaws that catch it. */
export const crystal =
  (colours: Ramp, glow = 0.5): Substance =>
  (spot, coat) => {
    const flaw = smoothstep(0.12, 0.02, Math.abs(patches(spot.u * 13, spot.v * 8, spot.seed)));
    coat.ramp = colours;
    coat.light =
      0.42 +
      patches(spot.u * 5, spot.v * 5, spot.seed + 2) * 0.2 +
      flaw * 0.16 +
      smoothstep(0.014, 0.002, spot.inside) * 0.35;
    coat.glow = glow * (0.45 + flaw * 0.3);
    coat.roughness = 0.22;
  };

const BONE = ramp("4b3426 8d6f4e c9ae80 ead9b0 fbf1d6");

/** Horn, bone and ivory: pale, with long streaks. */
export const bone: Substance = (spot, coat) => {
  coat.ramp = BONE;
  coat.light = 0.62 + patches(spot.u * 60, spot.v * 9, spot.seed) * 0.13 + patches(spot.u * 7, spot.v * 9, 4) * 0.12;
  coat.roughness = 0.5;
};

/** A figure on a surface, as the signed distance to its outline in metres: below 0 inside. */
export type Figure = (x: number, y: number) => number;

/** Another substance let into the ground where the figure lies, with a dark line round it. */
export const inlaid =
  (ground: Substance, figure: Figure, inlay: Substance, line = 0.003): Substance =>
  (spot, coat) => {
    const outside = figure(spot.u, spot.v);
    (outside < 0 ? inlay : ground)(spot, coat);
    coat.light -= smoothstep(line, 0, Math.abs(outside)) * 0.28;
  };

/** Two squares, one turned against the other. */
export const seljukStar =
  (radius: number, x0 = 0, y0 = 0): Figure =>
  (x, y) => {
    const [a, b] = [Math.abs(x - x0), Math.abs(y - y0)];
    return Math.min(Math.max(a, b), (a + b) * Math.SQRT1_2) - radius * 0.765;
  };

/** Pointed at both ends, `long` and `wide` measured from its middle; `tilt` leans it towards +x. */
const petal = (x0: number, y0: number, tilt: number, long: number, wide: number): Figure => {
  const reach = (long * long + wide * wide) / (2 * wide);
  const [cos, sin] = [Math.cos(tilt), Math.sin(tilt)];
  return (x, y) => {
    const across = (x - x0) * cos - (y - y0) * sin;
    const along = (x - x0) * sin + (y - y0) * cos;
    return Math.hypot(Math.abs(across) + reach - wide, along) - reach;
  };
};

const TULIP = [
  petal(0, 0.56, 0, 0.44, 0.15),
  petal(0.19, 0.46, 0.3, 0.45, 0.14),
  petal(0.08, 0.24, 0.1, 0.26, 0.17),
  petal(0, -0.2, 0, 0.32, 0.022),
  petal(0.19, -0.2, 0.62, 0.27, 0.055),
];

/** Three petals, a stem and two leaves; the flower is `size` metres high and stands on `y0`. */
export const tulip =
  (size: number, x0 = 0, y0 = 0): Figure =>
  (px, py) => {
    const [x, y] = [Math.abs(px - x0) / size, (py - y0) / size];
    let near = 9;
    for (const piece of TULIP) near = Math.min(near, piece(x, y));
    return near * size;
  };

export const crescent =
  (radius: number, x0 = 0, y0 = 0): Figure =>
  (x, y) =>
    Math.max(Math.hypot(x - x0, y - y0) - radius, radius * 0.78 - Math.hypot(x - x0 - radius * 0.34, y - y0));
