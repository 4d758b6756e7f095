/** Shields: board and hide for beginners, wound cane and brass later, spikes and glazed stars at the end. Front +z. */

import { rim } from "../../kit/joinery/blade";
import { bone, crescent, type Figure, inlaid, metal, seljukStar, tulip } from "../../kit/joinery/metals";
import { rod, sheet, turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { dyed, glaze, kilimCloth, planking, type Substance, walnut } from "../../kit/joinery/substances";
import { type Ramp, ramp } from "../../kit/paint/palette";
import type { Model } from "../model";
import { ball, COBALT, held, MADDER, OCHRE, rope, TURQUOISE } from "./held";
import { VARNISH } from "./shield-varnish";

const BONE = ramp("8a6c4c c7ab7e ead9b0 fbf1d6");

/** Half the width at a height from 0 (foot) to 1 (top), as a share of the widest place. */
type Outline = (rise: number) => number;

const SQUARE: Outline = (rise) => 0.94 + 0.06 * Math.sin(rise * Math.PI);
const HEATER: Outline = (rise) => (rise > 0.5 ? 1 - (rise - 0.5) * 0.06 : Math.max(0.03, 1 - (1 - rise / 0.5) ** 2.1));
const OVAL: Outline = (rise) => Math.max(0.12, Math.sqrt(1 - (rise * 2 - 1) ** 2 * 0.985) ** 0.8);

/** A board bent round the arm, with its rim. Figures on it are drawn round its middle. */
function board(
  half: number,
  tall: number,
  bulge: number,
  outline: Outline,
  front: Substance,
  edge: Substance,
  thick = 0.03,
): Solid[] {
  const at = (u: number, v: number): readonly [number, number, number] => {
    const width = half * outline(1 - v);
    const x = (u * 2 - 1) * width;
    return [x, (0.5 - v) * tall, bulge * (1 - (x / half) ** 2) * (0.6 + 0.4 * Math.sin(v * Math.PI))];
  };
  const rows = 10;
  const side = (u: number, from: number, to: number) =>
    Array.from({ length: rows + 1 }, (_, i) => at(u, from + ((to - from) * i) / rows));
  const top = [0.25, 0.5, 0.75].map((u) => at(u, 0));
  const foot = [0.75, 0.5, 0.25].map((u) => at(u, 1));
  return [
    place(sheet(6, rows, half * 2, tall, at, front), {}),
    rim([...top, ...side(1, 0, 1), ...foot, ...side(0, 1, 0)], thick, thick * 1.1, edge),
  ];
}

/** Converts a figure that is drawn around the middle, with y up, to the coordinates of a sheet. */
const centred =
  (half: number, tall: number, figure: Figure): Figure =>
  (u, v) =>
    figure(u - half, tall / 2 - v);

/** A shallow bowl that faces the foe. `paint` gets the distance from its middle and the angle. */
function bowl(radius: number, deep: number, paint: (reach: number, angle: number) => Substance): Solid[] {
  const steps = [1, 0.82, 0.62, 0.42, 0.2, 0.001].map((reach) => [radius * reach, deep * (1 - reach ** 2)] as const);
  const length = Math.hypot(radius, deep);
  const front: Substance = (spot, coat) => paint(1 - spot.v / length, spot.u / radius)(spot, coat);
  const towards = { pitch: Math.PI / 2 };
  return [
    place(turned(steps, 20, front), towards),
    place(
      turned(
        [...steps].reverse().map(([r, y]) => [r, y - 0.018] as const),
        12,
        walnut,
      ),
      towards,
    ),
  ];
}

const hoop = (radius: number, width: number, depth: number, substance: Substance, z = 0): Solid =>
  rim(
    Array.from({ length: 24 }, (_, i) => [
      Math.sin((i / 12) * Math.PI) * radius,
      Math.cos((i / 12) * Math.PI) * radius,
      z,
    ]),
    width,
    depth,
    substance,
  );

const boss = (radius: number, z: number, substance: Substance): Solid =>
  ball([0, 0, z], radius, substance, [1, 1, 0.75]);

const studs = (places: readonly (readonly [number, number, number])[], size: number, substance: Substance): Solid[] =>
  places.map((at) => ball(at, size, substance, [1, 1, 0.7]));

const spikes = (count: number, radius: number, length: number, substance: Substance): Solid[] =>
  Array.from({ length: count }, (_, i) => {
    const turn = (i / count) * Math.PI * 2;
    const [x, y] = [Math.sin(turn), Math.cos(turn)];
    return rope(
      `${x * radius} ${y * radius} 0.01 1, ${x * (radius + length * 0.5)} ${y * (radius + length * 0.5)} 0.02 0.6, ${x * (radius + length)} ${y * (radius + length)} 0.045 0.05`,
      0.03,
      6,
      substance,
    );
  });

const plankShield = (): Solid[] => [
  ...board(0.27, 0.6, 0.055, SQUARE, planking(0.108, walnut), metal("iron", 0.08)),
  ...[0.15, -0.15].map((y) =>
    rope(
      `-0.27 ${y} 0.012 1, -0.14 ${y} 0.058 1, 0 ${y} 0.07 1, 0.14 ${y} 0.058 1, 0.27 ${y} 0.012 1`,
      0.018,
      5,
      metal("iron", 0.08),
    ),
  ),
  boss(0.068, 0.06, metal("iron", 0.1)),
  ...studs(
    [-0.2, 0.2].flatMap((x) => [0.15, -0.15].map((y) => [x, y, 0.052] as const)),
    0.019,
    metal("iron", 0.2),
  ),
];

/** A kilim stretched over boards. */
const rugShield = (): Solid[] => [
  ...board(0.28, 0.62, 0.065, SQUARE, kilimCloth(0.0205), metal("brass")),
  ...[1, -1].flatMap((x) =>
    [1, -1].map((y) =>
      place(ball([0, 0, 0], 0.055, metal("brass"), [1, 1, 0.4]), { at: [x * 0.242, y * 0.272, 0.022] }),
    ),
  ),
  boss(0.075, 0.065, metal("brass")),
  boss(0.036, 0.115, glaze(TURQUOISE)),
];

/** A star with a second one drawn round it. */
const ringedStar: Figure = (x, y) =>
  Math.min(seljukStar(0.135, 0, 0.06)(x, y), Math.abs(seljukStar(0.19, 0, 0.06)(x, y)) - 0.009);

const badge = (ground: Substance, figure: Figure, mark: Substance, edge: Substance): Solid[] => [
  ...board(0.29, 0.68, 0.075, HEATER, inlaid(ground, centred(0.29, 0.68, figure), mark, 0.006), edge, 0.036),
];

/** Threads wound round cane, ring by ring; every second ring is cut into teeth by another colour. */
const cane =
  (bands: readonly Ramp[], teeth: Ramp, count: number) =>
  (reach: number, angle: number): Substance => {
    const place = Math.min(bands.length - 0.001, Math.max(0, reach * bands.length));
    const band = Math.floor(place);
    const tooth = Math.abs((((angle / Math.PI / 2) * count * (band + 1)) % 1) - 0.5) * 2;
    const colours = band % 2 === 1 && place - band < tooth ? teeth : (bands[band] as Ramp);
    return (spot, coat) => {
      coat.ramp = colours;
      coat.light = 0.5 + Math.sin(spot.v * 480) * 0.13 + (place - band) * 0.1;
    };
  };

export const caneShield = (): Solid[] => [
  ...bowl(0.33, 0.085, cane([OCHRE, MADDER, BONE, TURQUOISE, OCHRE, MADDER], BONE, 4)),
  hoop(0.33, 0.034, 0.034, metal("brass")),
  boss(0.085, 0.075, metal("brass")),
  ...studs(
    Array.from(
      { length: 6 },
      (_, i) => [Math.sin((i / 3) * Math.PI) * 0.2, Math.cos((i / 3) * Math.PI) * 0.2, 0.056] as const,
    ),
    0.026,
    metal("brass"),
  ),
];

/** Long as the body; a moon of bone on dark hide. */
const moonShield = (): Solid[] => [
  ...board(
    0.27,
    0.76,
    0.085,
    OVAL,
    inlaid(dyed(ramp("2c2338 4c4060 7d6f92 b9abc0")), centred(0.27, 0.76, crescent(0.15, -0.02, 0.02)), bone, 0.006),
    metal("silver"),
    0.036,
  ),
  boss(0.05, 0.085, metal("silver")),
  ...[1, -1].map((side) =>
    rope(`${side * 0.1} 0.35 0.02 1, ${side * 0.19} 0.41 0.03 0.9, ${side * 0.2} 0.5 0.05 0.1`, 0.034, 7, bone),
  ),
  rope("0 -0.36 0.01 1, 0 -0.46 0.04 0.05", 0.032, 6, bone),
];

/** The last one: a tile star that throws the light back, and teeth of steel all round. */
const starShield = (): Solid[] => {
  const star = seljukStar(0.2);
  const face = (reach: number, angle: number): Substance => {
    const [x, y] = [Math.sin(angle) * reach * 0.34, Math.cos(angle) * reach * 0.34];
    const outside = star(x, y);
    if (Math.abs(outside) < 0.011) return metal("gold", 0.1);
    if (outside < 0) return glaze(reach < 0.36 ? COBALT : TURQUOISE);
    return reach > 0.84 ? metal("steel", -0.02) : glaze(COBALT);
  };
  return [
    ...bowl(0.34, 0.09, face),
    hoop(0.345, 0.04, 0.042, metal("steel", 0.06)),
    ...spikes(8, 0.35, 0.15, metal("steel", 0.12)),
    boss(0.07, 0.085, metal("gold")),
    place(rod([0, 0, 0.1], [0, 0, 0.14], 0.034, 7, metal("gold")), {}),
    rope("0 0 0.13 1, 0 0.001 0.24 0.05", 0.028, 6, metal("steel", 0.15)),
  ];
};

const varnished =
  (substance: Substance): Substance =>
  (spot, coat) => {
    substance(spot, coat);
    coat.metal = Math.max(coat.metal, VARNISH.leastMetal);
    coat.roughness = Math.min(coat.roughness, VARNISH.mostRoughness);
  };

const shield = (path: string, make: () => readonly Solid[]): Model => ({
  ...held(path, 0.48, 512, () =>
    make().map((solid) => solid.map((chart) => ({ ...chart, substance: varnished(chart.substance) }))),
  ),
  ending: "gltf",
  single: true,
});

const ADVENTURERS = "torvex-adventurers-extra/weapons/";

export const SHIELDS: readonly Model[] = [
  shield(`${ADVENTURERS}shield_square`, plankShield),
  shield(`${ADVENTURERS}shield_badge_color`, () =>
    badge(dyed(MADDER, 0.04), tulip(0.36, 0, -0.13), dyed(BONE), metal("copper")),
  ),
  shield(`${ADVENTURERS}shield_round_color`, caneShield),
  shield(`${ADVENTURERS}shield_square_color`, rugShield),
  shield(`${ADVENTURERS}shield_badge`, () => [
    ...badge(metal("silver", -0.02), ringedStar, dyed(MADDER), metal("brass")),
    place(boss(0.062, 0.075, metal("brass")), { at: [0, 0.06, 0] }),
    ...studs(
      [-0.2, 0.2].flatMap((x) => [0.25, -0.06].map((y) => [x, y, 0.045] as const)),
      0.022,
      metal("brass"),
    ),
  ]),
  shield("torvex-skeletons-extra/weapons/Skeleton_Shield_Large_B", moonShield),
  shield(`${ADVENTURERS}shield_spikes_color`, starShield),
];
