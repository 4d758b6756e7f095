/** Pictures of spells and blows. White, for the game to colour, unless fire or blood must keep their own. */

import { mulberry32 } from "#shared/random/rng";
import { type Ramp, ramp } from "../kit/paint/palette";
import { between } from "../kit/random";
import { clamp, lerp, smoothstep } from "../kit/vector";
import { branched, jagged, nearLine, type Segment } from "./cracks";
import { blaze, glow, lineRing, needle, type Paint, polar, puff, slash, star, twirl } from "./gestures";
import { chords, dots, petals, rays, ring, type Stroke, strokes, twigs } from "./rune-lines";
import { type Ink, vignette, wander, wanderRound } from "./sprite";

export interface SpellPicture {
  name: string;
  /** Size of the whole picture. */
  width: number;
  height: number;
  columns?: number;
  rows?: number;
  /**
   * Paints one cell: x to the right, y up, the shorter side from -1 to 1. Cells are counted from the top left.
   */
  paint: (cell: number) => Paint;
  /** From the ink's dark to its light. */
  colours?: Ramp;
  /** Also written without its colours, for skins that give it others. */
  grey?: boolean;
}

const inkOf = (ink: Ink): readonly [opacity: number, light: number] => (typeof ink === "number" ? [ink, 1] : ink);
const always =
  (paint: Paint): SpellPicture["paint"] =>
  () =>
    paint;

const turned =
  (paint: Paint, angle: number): Paint =>
  (x, y) =>
    paint(x * Math.cos(angle) + y * Math.sin(angle), y * Math.cos(angle) - x * Math.sin(angle));

const brighter = (first: Paint, second: Paint): Paint => {
  return (x, y) => Math.max(inkOf(first(x, y))[0], inkOf(second(x, y))[0]);
};

const FIRE = ramp("3c1208 9a2a0c f0641a ffb03a fff0a0 fffbe6");
const BLAST = ramp("241612 4c2a20 a83c14 f88a28 ffd868 fff8dc");
/** Without white: on a sunlit meadow light only adds up, and blood would turn pink. */
const RED = ramp("4a0004 96040a d60c10 f02a1c");

// ---- bursts, rings, cuts

/** Dust and light that a blow drives outwards: few tongues, no two alike, each bent by its own haste. */
const tongues: Paint = (() => {
  const random = mulberry32(18);
  const licks = Array.from({ length: 11 }, (_, k) => ({
    angle: ((k + between(random, -0.3, 0.3)) / 11) * Math.PI * 2,
    reach: k % 3 === 1 ? between(random, 0.88, 0.97) : between(random, 0.66, 0.82),
    half: between(random, 0.14, 0.26),
    bend: between(random, 0.12, 0.34),
  }));
  return polar((r, angle, x, y) => {
    const foot = 0.46 + 0.03 * wanderRound(angle, 8, 2);
    let light = 0.5 * Math.exp(-(((r - foot) / 0.035) ** 2)) * (0.6 + 0.5 * wanderRound(angle, 15, 3));
    for (const lick of licks) {
      const along = (r - foot + 0.06) / (lick.reach - foot + 0.06);
      if (along <= 0 || along >= 1) continue;
      const aside = Math.abs(Math.sin((angle - lick.angle - lick.bend * along ** 1.6) / 2)) * 2;
      const body = smoothstep(lick.half * (1 - along) ** 0.7 + 0.006, 0, aside);
      light += body * (1 - along) ** 0.9 * smoothstep(0, 0.2, along) * (0.85 + 0.4 * wander(x, y, 33, 2.5));
    }
    return light * vignette(r, 0.9, 0.98);
  });
})();

const lightRays: Paint = polar((r, angle) => {
  const beam = Math.max(0, Math.cos(angle * 10)) ** 3 + 0.6 * Math.max(0, Math.cos(angle * 10 + Math.PI)) ** 9;
  return (beam * clamp(1 - r) ** 0.9 + glow(r * 1.9, 2.2)) * vignette(r, 0.6, 0.97);
});

const shockWave: Paint = polar((r, angle) => {
  const edge = 0.88 + wanderRound(angle, 3, 2) * 0.008;
  // Streaks reach inwards: an even band would lie on the ground like a plate.
  const reach = 0.45 + wanderRound(angle, 21, 9) * 0.16;
  return smoothstep(edge + 0.02, edge - 0.02, r) * smoothstep(reach, 0.9, r) ** 3.2;
});

/** An old letter, cut with a chisel: an arrow that flies upwards, with a notch across its shaft. */
const RUNE: readonly Segment[] = [
  { from: [0, -0.82], to: [0, 0.82], width: [0.09, 0.07] },
  { from: [0, 0.8], to: [-0.46, 0.26], width: [0.08, 0.05] },
  { from: [0, 0.8], to: [0.46, 0.26], width: [0.08, 0.05] },
  { from: [-0.34, -0.5], to: [0.34, -0.22], width: [0.05, 0.08] },
];
const lit =
  (lines: readonly Segment[], halo: number): Paint =>
  (x, y) => {
    const { edge, away } = nearLine(lines, x, y);
    return smoothstep(1.25, 0.7, edge) + halo * Math.exp(-away * 9);
  };

/** Wisps that stream along the picture and thin out at both ends. */
const wind: Paint = (x, y) => {
  const along = (x + 2) / 4;
  let light = 0;
  for (const [height, bend, phase, width] of [
    [0.5, 0.22, 0, 0.13],
    [0.05, 0.3, 1.4, 0.2],
    [-0.42, 0.2, 2.9, 0.15],
    [-0.68, 0.1, 4, 0.08],
  ] as const) {
    const middle = height + bend * Math.sin(along * 5 + phase);
    const body = Math.sin(Math.PI * clamp(along * 1.15 - 0.08 * Math.sin(phase * 3))) ** 1.5;
    const away = (y - middle) / (width * (0.25 + body));
    light +=
      body * (away > 0 ? smoothstep(0.5, 0, away) : Math.exp(away * 1.9)) * (0.7 + 0.5 * wander(x * 0.2, y, 4, 2));
  }
  return light * vignette(Math.abs(y), 0.7, 0.97);
};

const lens: Paint = (x, y) => {
  const along = clamp(1 - Math.abs(x) / 3.95);
  const half = 0.62 * along ** 1.5 + 0.01;
  return along ** 0.5 * (smoothstep(half, half * 0.2, Math.abs(y)) + 0.4 * along * Math.exp(-((y / 0.4) ** 2)));
};

const cut = (angle: number, bend: number): Paint =>
  turned((x, y) => needle(0.12, 0.56)(x - bend * (1 - y * y), y * 1.02), angle);

/** What a blade leaves behind: new on the left, brightest at the tip above. */
const trail: Paint = (x, y) => {
  const age = (x + 4) / 8;
  const tip = (y + 1) / 2;
  const hairs = 0.72 + 0.4 * wander(x * 0.1, y * 0.9, 21, 2.4);
  const body =
    tip ** 1.25 * smoothstep(0.99, 0.86, tip) + 0.9 * smoothstep(0.8, 0.9, tip) * smoothstep(0.98, 0.92, tip);
  return body * hairs * smoothstep(1, 0.1, age) ** 1.3 * smoothstep(0, 0.03, age);
};

/** Blood that is drawn upwards: strands that wind round each other, dark between them. */
const beam: Paint = (x, y) => {
  const up = (y + 2) / 4;
  const sides = smoothstep(0.95, 0.5, Math.abs(x) * (1.25 - 0.25 * up));
  let [body, light] = [0.34 * smoothstep(0.85, 0.1, Math.abs(x)), 0.3];
  for (const [turns, phase, wide, half] of [
    [5.2, 0.3, 0.42, 0.34],
    [4.1, 2.5, 0.55, 0.26],
    [6.4, 4.4, 0.3, 0.3],
  ] as const) {
    const turn = up * turns + phase + 0.5 * wander(0.2, y * 0.2, 9, 1.5);
    const front = 0.5 + 0.5 * Math.cos(turn); // the far side of each turn lies in the shade
    const strand = smoothstep(half * (1.3 - 0.5 * up), 0, Math.abs(x - Math.sin(turn) * wide * (1 - 0.35 * up)));
    body = Math.max(body, strand * (0.5 + 0.5 * front));
    light = Math.max(light, strand * (0.4 + 0.6 * front));
  }
  // faint at its foot, where the circle on the ground shines, too
  const foot = smoothstep(0.02, 0.34, up - 0.06 * x * x);
  return [0.8 * body * sides * foot * smoothstep(1, 0.5, up), light];
};

// ---- ground

const GROUND: readonly Segment[] = (() => {
  const random = mulberry32(61);
  const main = [
    ...jagged([0, 0], [0.97, 0.03], [0.05, 0.008], 0.16, random),
    ...jagged([0, 0], [-0.97, -0.04], [0.05, 0.008], 0.16, random),
  ];
  const others = [0.7, 1.3, 2.2, 3.8, 4.5, 5.4].flatMap((angle, i) => {
    const reach = 0.62 + 0.2 * ((i * 7) % 3) * 0.6;
    return jagged([0, 0], [Math.cos(angle) * reach, Math.sin(angle) * reach], [0.034, 0.004], 0.2, random);
  });
  return [...branched(main, 12, 0.36, 7), ...branched(others, 16, 0.24, 9)];
})();
const broken: Paint = (x, y) => {
  const { edge, away } = nearLine(GROUND, x, y);
  return (smoothstep(1.3, 0.6, edge) + 0.22 * Math.exp(-away * 26)) * vignette(Math.hypot(x, y), 0.86, 0.985);
};
const glowing: Paint = (x, y) => {
  const { edge, away } = nearLine(GROUND, x, y);
  const heat = smoothstep(1.5, 0.3, edge);
  const fade = vignette(Math.hypot(x, y), 0.7, 0.98);
  return [clamp(heat + 0.75 * Math.exp(-away * 15)) * fade, clamp(0.3 + heat * 0.75 - Math.hypot(x, y) * 0.2)];
};

const FEATHERS: readonly Stroke[] = [
  { line: rays(7, 0.02, 0.92), width: 0.05 },
  { line: rays(7, 0.1, 0.66, 0.5), width: 0.036 },
  { line: twigs(7, 0.3, 0.2), width: 0.034 },
  { line: twigs(7, 0.5, 0.2), width: 0.03 },
  { line: twigs(7, 0.7, 0.13), width: 0.026 },
  { line: twigs(7, 0.34, 0.16, 0.5), width: 0.026 },
];
const frost: Paint = (x, y) => {
  const [u, v] = [x + wander(x, y, 5, 1.5) * 0.09, y + wander(x, y, 17, 1.5) * 0.09];
  const radius = Math.hypot(x, y);
  const patch = smoothstep(0.95, 0.2, radius + wander(x, y, 31, 2) * 0.24) * (0.3 + 0.2 * wander(x, y, 8, 4));
  return (strokes(FEATHERS, u, v) * 0.9 + patch) * vignette(radius, 0.82, 0.98);
};

// ---- magic circles: the outer line at 97 %

const CIRCLES: Readonly<Record<string, readonly Stroke[]>> = {
  circle_arcane: [
    { line: ring(0.955), width: 0.026 },
    { line: ring(0.86), width: 0.012 },
    { line: chords(8, 3, 0.85), width: 0.02 },
    { line: ring(0.52), width: 0.014 },
    { line: chords(8, 2, 0.5, 0.5), width: 0.014 },
    { line: ring(0.22), width: 0.018 },
    { line: dots(16, 0.908, 0.014), width: 0.012 },
    { line: dots(8, 0.68, 0.026, 0.5), width: 0.014 },
  ],
  circle_fire: [
    { line: ring(0.955), width: 0.026 },
    { line: petals(18, 0.78, 0.93, 1.6), width: 0.02 },
    { line: ring(0.74), width: 0.014 },
    { line: petals(9, 0.44, 0.71, 1.9, 0.5), width: 0.024 },
    { line: chords(3, 1, 0.42), width: 0.02 },
    { line: ring(0.2), width: 0.016 },
  ],
  circle_ice: [
    { line: ring(0.955), width: 0.026 },
    { line: chords(6, 1, 0.94), width: 0.016 },
    { line: rays(6, 0.1, 0.9), width: 0.02 },
    { line: twigs(6, 0.6, 0.2), width: 0.018 },
    { line: twigs(6, 0.4, 0.18), width: 0.016 },
    { line: ring(0.24), width: 0.014 },
    { line: dots(12, 0.89, 0.014, 0.5), width: 0.012 },
  ],
  circle_blood: [
    { line: ring(0.955), width: 0.026 },
    { line: chords(7, 3, 0.93), width: 0.018 },
    { line: petals(7, 0.5, 0.7, 2.6, 0.5), width: 0.02 },
    { line: ring(0.46), width: 0.014 },
    { line: petals(7, 0.16, 0.42, 0.7), width: 0.016 },
    { line: dots(7, 0.82, 0.03, 0.5), width: 0.016 },
  ],
};

// ---- cells

function bolt(cell: number): Paint {
  const random = mulberry32(100 + cell * 7);
  const trunk = jagged(
    [between(random, -0.3, 0.3), 3.98],
    [between(random, -0.2, 0.2), -3.98],
    [0.07, 0.05],
    0.13,
    random,
    6,
  );
  const lines = branched(trunk, 7, 1.3, 40 + cell);
  return (x, y) => {
    const { edge, away } = nearLine(lines, x, y);
    return (smoothstep(1.2, 0.5, edge) + 0.5 * Math.exp(-away * 8)) * smoothstep(0.98, 0.7, Math.abs(x));
  };
}

function arc(cell: number): Paint {
  const random = mulberry32(200 + cell * 5);
  const trunk = jagged([-7.98, 0], [7.98, 0], [0.09, 0.09], 0.045, random, 6);
  const lines = branched(trunk, 9, 1.3, 80 + cell);
  return (x, y) => {
    const { edge, away } = nearLine(lines, x, y);
    return (smoothstep(1.2, 0.5, edge) + 0.45 * Math.exp(-away * 6)) * smoothstep(0.96, 0.7, Math.abs(y));
  };
}

function sparks(cell: number): Paint {
  const random = mulberry32(300 + cell * 11);
  const count = 6 + cell;
  const arms = Array.from({ length: count }, (_, i) => {
    const angle = ((i + random() * 0.6) / count) * Math.PI * 2;
    const reach = between(random, 0.5, 0.92);
    return jagged([0, 0], [Math.cos(angle) * reach, Math.sin(angle) * reach], [0.05, 0.006], 0.24, random, 4);
  });
  const lines = branched(arms.flat(), 8, 0.3, 60 + cell);
  return (x, y) => {
    const { edge, away } = nearLine(lines, x, y);
    const radius = Math.hypot(x, y);
    return (
      (smoothstep(1.3, 0.5, edge) + 0.4 * Math.exp(-away * 14) + glow(radius * 2.2, 2)) * vignette(radius, 0.75, 0.97)
    );
  };
}

/** A thrown drop: one fat body, tongues that run out of it, and what flew off. */
function splash(cell: number): Paint {
  const random = mulberry32(400 + cell * 13);
  const tongues = Array.from({ length: 9 + cell }, (_, i) => ({
    angle: ((i + random() * 0.7) / (9 + cell)) * Math.PI * 2,
    reach: between(random, 0.4, 0.88),
    thick: between(random, 0.05, 0.1),
  }));
  const drops = tongues.flatMap(({ angle, reach, thick }) =>
    [0.35, 0.5, 0.65, 0.8, 1].map((share, i) => ({
      x: Math.cos(angle) * reach * share,
      y: Math.sin(angle) * reach * share,
      size: thick * (i === 4 ? 0.95 : 1.1 - share * 0.75), // each ends in a bead
    })),
  );
  return (x, y) => {
    let sum = (0.26 / Math.max(0.05, Math.hypot(x, y))) ** 3.2;
    for (const drop of drops) sum += (drop.size / Math.max(0.01, Math.hypot(x - drop.x, y - drop.y))) ** 3.2;
    const body = smoothstep(0.8, 1.25, sum);
    return [body * vignette(Math.hypot(x, y), 0.84, 0.97), clamp(0.62 + 0.12 * Math.min(3, sum) + 0.18 * (y - x))];
  };
}

/** Splinters that stand on their broken end: three sides, the light one to the left. */
function shard(cell: number): Paint {
  const [lean, wide, ridge, low] = (
    [
      [0.06, 0.34, 0.1, -0.92],
      [-0.14, 0.27, -0.12, -0.88],
      [0.16, 0.4, 0.02, -0.8],
      [0, 0.22, 0.16, -0.94],
    ] as const
  )[cell]!;
  return (x, y) => {
    const up = (y - low) / (0.95 - low);
    if (up < 0 || up > 1) return 0;
    const half = wide * Math.min(1, up * 5 + 0.35) * (1 - up ** 1.7);
    const across = (x - lean * up) / (half + 0.001);
    const jag = up < 0.12 ? smoothstep(0, 0.12, up + 0.05 * Math.sin(x * 40)) : 1;
    const side = across < ridge ? 0.98 - 0.2 * up : 0.66 + 0.14 * up;
    const edge = smoothstep(0.09, 0.02, Math.abs(across - ridge)) * 0.3;
    return [smoothstep(1, 0.88, Math.abs(across)) * jag * 0.94, clamp(side + edge)];
  };
}

/** Grows, turns and thins out over its frames. */
const shadowPuff = (cell: number): Paint => {
  const t = cell / 15;
  const body = puff(31, 8, 0.5);
  const size = lerp(0.45, 1, t ** 0.5);
  return (x, y) => {
    const radius = Math.hypot(x, y);
    const [u, v] = [x / size, y / size - 0.12 * t];
    const swirl = (1.2 - radius) * 1.6 * t;
    const [opacity, light] = inkOf(turned(body, swirl)(u, v));
    const worn = smoothstep(t * 1.25 - 0.7, t * 1.25 - 0.25, 0.5 + 0.6 * wander(u, v, 44, 1.6));
    return [opacity * worn * smoothstep(0, 0.12, t + 0.06) * (1 - t * 0.5) * vignette(radius, 0.8, 0.97), light];
  };
};

/** A flame from its first lick to its last shreds. It only adds light: smoke would be a brown haze. */
const burning = (cell: number): Paint => {
  const t = cell / 15;
  const size = 0.62 + 0.38 * Math.sin(Math.PI * Math.min(1, 0.15 + t * 0.8));
  const fire = blaze(12, t ** 1.4 * 0.9);
  return (x, y) => {
    const [opacity, light] = inkOf(fire(x / size, (y + 0.94) / size - 0.94));
    return [0.5 * opacity, light - 0.2]; // many lie over each other: white ones would turn pink
  };
};

/** Flash, ball, and the smoke that eats it from outside. */
const exploding = (cell: number): Paint => {
  const t = cell / 8;
  const ball = puff(73, 10, 0.55);
  const size = lerp(0.42, 0.98, t ** 0.45);
  return (x, y) => {
    const radius = Math.hypot(x, y);
    const [opacity, tone] = inkOf(turned(ball, t * 0.7)(x / size, y / size));
    const boil = 0.5 + 0.6 * wander(x / size, y / size, 66, 1.7);
    const heat = clamp(1.25 - t * 1.5 - (radius / size) * 0.55 + boil * 0.5 - 0.1);
    const worn = smoothstep(t * 1.3 - 0.95, t * 1.3 - 0.45, boil);
    const flash = cell === 0 ? glow(radius * 1.2, 1.5) : 0;
    return [
      clamp(opacity * 1.1 * worn * (1 - 0.7 * smoothstep(0.7, 1, t)) + flash) * vignette(radius, 0.85, 0.98),
      clamp(heat * 0.9 + tone * 0.16 + flash),
    ];
  };
};

export const SPELLS: readonly SpellPicture[] = [
  { name: "glow_ball", width: 128, height: 128, paint: always(polar((r) => glow(r, 1.7) * 1.15)), grey: true },
  {
    name: "flare",
    width: 256,
    height: 256,
    paint: always(
      brighter(
        star(6, 0.075, (k) => (k % 3 ? 0.66 : 0.97)),
        polar((r) => glow(r * 1.3, 2.6)),
      ),
    ),
    grey: true,
  },
  { name: "star", width: 64, height: 64, paint: always(star(4, 0.13, () => 0.92)), grey: true },
  { name: "ring_thin", width: 256, height: 256, paint: always(lineRing(0.88, 0.04, 6)), grey: true },
  { name: "ring_wave", width: 256, height: 256, paint: always(shockWave), grey: true },
  { name: "ring_spiky", width: 256, height: 256, paint: always(tongues), grey: true },
  { name: "rune_glyph", width: 128, height: 128, paint: always(lit(RUNE, 0.35)) },
  {
    name: "spike_burst",
    width: 256,
    height: 256,
    paint: always(star(13, 0.075, (k) => 0.55 + 0.42 * Math.abs(Math.sin(k * 2.6 + 0.4)))),
  },
  { name: "burst_rays", width: 256, height: 256, paint: always(lightRays) },
  { name: "crescent", width: 256, height: 256, paint: always(slash(0.12, Math.PI - 0.12, 0.93, 0.46, 5)) },
  { name: "vortex", width: 256, height: 256, paint: always(twirl(4, 3.2, 8)) },
  { name: "wind_strip", width: 256, height: 128, paint: always(wind) },
  { name: "streak", width: 256, height: 64, paint: always(lens) },
  { name: "x_slash", width: 256, height: 256, paint: always(brighter(cut(0.74, 0.07), cut(-0.84, -0.05))) },
  { name: "smoke", width: 128, height: 128, paint: always(puff(27, 8, 0.45)) },
  { name: "frost", width: 256, height: 256, paint: always(frost), grey: true },
  { name: "ground_crack", width: 256, height: 256, paint: always(broken), grey: true },
  { name: "fire_crack", width: 256, height: 256, paint: always(glowing), colours: FIRE, grey: true },
  ...Object.entries(CIRCLES).map(([name, lines]) => ({
    name,
    width: 512,
    height: 512,
    paint: always((x, y) => strokes(lines, x, y)),
  })),
  { name: "beam_red", width: 128, height: 256, paint: always(beam), colours: RED, grey: true },
  { name: "slash_strip2", width: 256, height: 64, paint: always(trail) },
  { name: "lightning_4x1", width: 512, height: 512, columns: 4, paint: bolt, grey: true },
  { name: "electro_1x4", width: 512, height: 256, rows: 4, paint: arc, grey: true },
  { name: "electric_splat_2x2", width: 256, height: 256, columns: 2, rows: 2, paint: sparks, grey: true },
  { name: "blood_2x2", width: 256, height: 256, columns: 2, rows: 2, paint: splash, grey: true },
  { name: "ice_shards_2x2", width: 256, height: 256, columns: 2, rows: 2, paint: shard, grey: true },
  { name: "shadow_4x4", width: 256, height: 256, columns: 4, rows: 4, paint: shadowPuff },
  { name: "fire_4x4", width: 256, height: 256, columns: 4, rows: 4, paint: burning, colours: FIRE, grey: true },
  { name: "explosion_3x3", width: 384, height: 384, columns: 3, rows: 3, paint: exploding, colours: BLAST, grey: true },
];
