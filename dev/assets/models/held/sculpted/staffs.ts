/** Staffs of a man's height; the eye bead, the crescent and the sun keep harm away. */

import { cloth, DYES, type Dye, hide, metal, type Paint } from "../../../kit/paint/dyes";
import { noise } from "../../../kit/paint/solid-noise";
import {
  ball,
  cut,
  egg,
  limb,
  melt,
  placed,
  ring,
  rope,
  type Shape,
  textured,
  turned,
} from "../../../kit/sculpt/shapes";
import { euler, type Vec3 } from "../../../kit/vector";
import { part, type Thing } from "./thing";

const wood: Paint = hide(DYES.walnut, { rough: 0.8, relief: (x, y, z) => 0.0014 * noise(x * 120, y * 16, z * 120) });
const shaft = (unit: number, gnarl: number): Shape => {
  const at = (y: number, s: number): Vec3 => [
    gnarl * Math.sin(y * 7 + s),
    y * unit,
    gnarl * Math.cos(y * 5 + s) - gnarl,
  ];
  return rope(
    [[0, -0.45 * unit, 0], at(-0.2, 0), [0, 0, 0], at(0.2, 2), [0, 0.36 * unit, 0]],
    [0.013, 0.0165, 0.0145, 0.0165, 0.019],
  );
};

/** Rings of white and blue round a dark middle, facing front and back: the bead against the evil eye. */
function eyeBead(at: Vec3, r: number): { shape: Shape; paint: Paint } {
  const glass = (color: Dye, glow: number): Paint => ({ dye: color, rough: 0.15, metal: 0, glow, brush: 0.3 });
  return {
    shape: egg(at, [r, r, r * 0.55]),
    paint: {
      ...glass(DYES.cobalt, 0.35),
      over: (x, y) => {
        const d = Math.hypot(x - at[0], y - at[1]) / r;
        return d < 0.2
          ? glass({ dark: [0.03, 0.03, 0.08], mid: [0.05, 0.05, 0.14], light: [0.1, 0.1, 0.25] }, 0)
          : d < 0.42
            ? glass(DYES.turquoise, 0.8)
            : d < 0.66
              ? glass(DYES.bone, 0.6)
              : null;
      },
    },
  };
}

export const walkingStaff: Thing = (() => {
  const u = 1.5,
    top = 0.36 * u;
  const crook = rope(
    [
      [0, top - 0.03, 0],
      [-0.045, top + 0.07, 0],
      [-0.05, top + 0.17, 0],
      [0.01, top + 0.25, 0],
      [0.075, top + 0.21, 0],
      [0.08, top + 0.14, 0],
    ],
    [0.021, 0.021, 0.02, 0.019, 0.015, 0.009],
  );
  const bead = eyeBead([0.015, top + 0.115, 0], 0.038);
  return {
    name: "walking_staff",
    unit: u,
    grain: 0.0065,
    triangles: 1300,
    parts: [
      part(
        textured(melt(0.02, shaft(u, 0.006), crook), (x, y, z) => 0.002 * noise(x * 40, y * 18, z * 40), 0.003),
        wood,
      ),
      part(limb([0.013, top + 0.23, 0], [0.015, top + 0.14, 0], 0.0045), cloth(DYES.madder)),
      part(bead.shape, bead.paint),
      part(
        turned(
          [0, top - 0.08, 0],
          [
            [0.021, -0.028],
            [0.023, 0],
            [0.021, 0.028],
          ],
          1,
          0.002,
        ),
        cloth(DYES.madder, { relief: (_x, y) => 0.002 * Math.cos(y * 700) }),
      ),
    ],
  };
})();

export const crescentStaff: Thing = (() => {
  const u = 1.575,
    top = 0.36 * u;
  const moon = cut(
    placed(
      turned(
        [0, 0, 0],
        [
          [0.098, -0.009],
          [0.1, 0],
          [0.098, 0.009],
        ],
        1,
        0.003,
      ),
      { turn: euler(90, 0, 0), at: [0, top + 0.13, 0] },
    ),
    limb([0, top + 0.168, -0.1], [0, top + 0.168, 0.1], 0.083),
    0.005,
  );
  const bead = eyeBead([0, top + 0.16, 0], 0.04);
  return {
    name: "crescent_staff",
    unit: u,
    grain: 0.0062,
    triangles: 1500,
    parts: [
      part(shaft(u, 0.002), wood),
      part(moon, metal(DYES.copper, { rough: 0.3 })),
      part(
        turned(
          [0, top, 0],
          [
            [0.02, -0.05],
            [0.031, -0.01],
            [0.022, 0.03],
          ],
          1,
          0.002,
        ),
        metal(DYES.copper),
      ),
      part(bead.shape, bead.paint),
      part(limb([0, top + 0.05, 0], [0, top + 0.12, 0], 0.007), metal(DYES.copper)),
      part(
        turned(
          [0, -0.45 * u, 0],
          [
            [0.008, 0],
            [0.02, 0.03],
            [0.018, 0.08],
          ],
          1,
          0.002,
        ),
        metal(DYES.copper),
      ),
      part(
        rope(
          [
            [0.024, top - 0.01, 0],
            [0.05, top - 0.08, 0.006],
            [0.046, top - 0.17, 0],
          ],
          [0.005, 0.009, 0.014],
        ),
        cloth(DYES.turquoise),
      ),
    ],
  };
})();

export const heavenStaff: Thing = (() => {
  const u = 1.675,
    top = 0.34 * u,
    middle = top + 0.165;
  const gold = metal(DYES.gold, { rough: 0.28 });
  const rays = Array.from({ length: 12 }, (_, i) => {
    const a = (i / 12) * Math.PI * 2;
    const long = i % 2 ? 0.142 : 0.168;
    return limb(
      [Math.sin(a) * 0.11, middle + Math.cos(a) * 0.11, 0],
      [Math.sin(a) * long, middle + Math.cos(a) * long, 0],
      0.0095,
      0.003,
    );
  });
  const hoop = (r: number, x: number, y: number) =>
    placed(ring([0, 0, 0], r, 0.0082), { turn: euler(x, y, 0), at: [0, middle, 0] });
  return {
    name: "heaven_staff",
    unit: u,
    grain: 0.0062,
    triangles: 2600,
    parts: [
      part(shaft(u, 0), hide(DYES.wine, { rough: 0.4 })),
      part(melt(0.004, hoop(0.11, 90, 0), ...rays), gold),
      part(hoop(0.082, 35, 20), gold),
      part(hoop(0.082, 145, 40), metal(DYES.copper)),
      part(ball([0, middle, 0], 0.046), { dye: DYES.turquoise, rough: 0.1, metal: 0, glow: 1, brush: 0.4 }),
      part(
        turned(
          [0, top, 0],
          [
            [0.022, -0.07],
            [0.036, -0.03],
            [0.022, 0.01],
            [0.03, 0.045],
          ],
          1,
          0.002,
        ),
        gold,
      ),
      part(
        turned(
          [0, -0.03, 0],
          [
            [0.019, -0.09],
            [0.021, 0],
            [0.019, 0.09],
          ],
          1,
          0.001,
        ),
        hide(DYES.leather),
      ),
      part(
        turned(
          [0, -0.45 * u, 0],
          [
            [0.006, 0],
            [0.022, 0.04],
            [0.018, 0.1],
          ],
          1,
          0.002,
        ),
        gold,
      ),
    ],
  };
})();
