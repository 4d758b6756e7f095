/**
 * The assassin's smaller outfits, for the levels between those in `assassin.ts`: a dust walker, a rope dancer without a
 * hood, a cobra in copper scales.
 */

import { ragged } from "../folk/beings";
import type { Figure } from "../kit/file/figure";
import { cloth, DYES, dye, hide, metal, type Paint } from "../kit/paint/dyes";
import { kilim } from "../kit/paint/ornaments";
import { rigid } from "../kit/rig/weights";
import { creased } from "../kit/sculpt/creases";
import type { Part } from "../kit/sculpt/sculpture";
import { cut, egg, melt, mirrored, ring, rope, type Shape, thicker, within } from "../kit/sculpt/shapes";
import { bareSkin, hands, onHead } from "./anatomy";
import { cuff, pauldron } from "./armour";
import { belts, cuffOnShin, finish, HEAD, hooded, knives, scarf, start, veiledHead, wound } from "./assassin";
import { cape, skirt } from "./drape";
import { boot, seat, sleeve, trousers, turban, vest, wraps } from "./garments";
import { SIDES } from "./human";

const COPPER = metal(DYES.copper);
const GOLD = metal(DYES.gold, { rough: 0.36 });
const both = (shape: Shape): Shape => melt(0, shape, mirrored(shape));

/** Level 10: a dust walker; his half cloak has seen three deserts. */
export function dustWalker(): Figure {
  const { skeleton, body, waist, neck, hips } = start();
  const tunic = cloth(DYES.wool, { over: (_x, y) => (y < 0.52 && y > 0.49 ? cloth(DYES.madder) : null) });
  const sand = cloth(dye("#6b3f1c", "#c18a4b", "#f0c988"));
  const parts: Part[] = [
    { shape: creased(body.trunk), paint: tunic, carry: body.carry.trunk },
    ...SIDES.flatMap((side): Part[] => [
      trousers(body, side, cloth(DYES.madder), 0.32, 0.034),
      wraps(body, side, cloth(DYES.wool), 0.1, 0.36),
      ...boot(skeleton, body, side, hide(DYES.walnut), 0.12, 0.5),
      { shape: body.arm[side], paint: bareSkin(), carry: body.carry.arm[side] },
      sleeve(skeleton, body, side, tunic, 1.05, 0.013),
      cuff(skeleton, body, side, wound(cloth(DYES.madder)), 0.15, 1.02, 0.013),
    ]),
    seat(hips, cloth(DYES.madder), 0.62),
    {
      shape: skirt({
        top: waist + 0.02,
        hem: 0.47,
        waist: 0.146,
        flare: 0.23,
        oval: 0.84,
        folds: 7,
        depth: 0.014,
        open: 0.34,
        lift: 0.05,
      }),
      paint: tunic,
      carry: hips,
    },
    ...belts(skeleton, body, hips, waist, hide(DYES.walnut), COPPER),
    ...knives(skeleton, body, neck, hide(DYES.walnut)),
  ];
  const cloak = cape(skeleton, sand, 0.5, [0.13, 0.22], 6, 0.05, 0.05);
  return finish("dust_walker", skeleton, [
    { name: "body", parts, grain: 0.0085, triangles: 5200 },
    { name: "head", parts: veiledHead(skeleton, cloth(DYES.madder)), grain: 0.0055, triangles: 2300, sharpness: 1.6 },
    hooded(skeleton, sand, 0.14, 0.03, neck, 0.19),
    {
      ...cloak,
      parts: cloak.parts.map((part) => ({ ...part, shape: ragged(part.shape, 0.5, 0.09, 26) })),
      triangles: 1000,
    },
    ...hands(skeleton, body, bareSkin(), 1),
  ]);
}

/** Level 20: a rope dancer of the fairs, all stripes and one loose end. */
export function ropeDancer(): Figure {
  const { skeleton, body, waist, neck, hips } = start(1.02);
  const stripes: Paint = cloth(DYES.wine, {
    over: (x, _y, z) =>
      Math.floor((Math.atan2(z, Math.abs(x) - 0.11) * 0.07 + 9) / 0.027) % 2 === 0 ? cloth(DYES.ochre) : null,
  });
  const border = {
    ground: cloth(DYES.turquoise),
    figure: cloth(DYES.ochre),
    heart: cloth(DYES.madder),
    line: cloth(DYES.bone),
  };
  const jacket = cloth(DYES.turquoise, {
    over: (x, y, z) =>
      y < 0.5
        ? kilim(border, Math.atan2(x, z) * 0.2, y - 0.43, 0.07)
        : Math.abs(x) < 0.07 && z > 0 && y > waist
          ? cloth(DYES.ochre)
          : null,
  });
  const parts: Part[] = [
    { shape: creased(body.trunk), paint: cloth(DYES.wine), carry: body.carry.trunk },
    ...SIDES.flatMap((side): Part[] => [
      trousers(body, side, stripes, 0.2, 0.04),
      ...boot(skeleton, body, side, hide(DYES.madder), 0.16, 1.6),
      { shape: body.arm[side], paint: bareSkin(), carry: body.carry.arm[side] },
      cuff(skeleton, body, side, wound(cloth(DYES.bone)), 0.25, 1.02, 0.011),
      {
        shape: within(
          thicker(body.arm[side], 0.01),
          {
            distance: (x, y, z) =>
              Math.abs(
                Math.hypot(
                  x - skeleton.sculptedJoint(`upperarm_${side}`)[0],
                  y - skeleton.sculptedJoint(`upperarm_${side}`)[1],
                  z,
                ) - 0.13,
              ) - 0.014,
            box: thicker(body.arm[side], 0.01).box,
          },
          0.006,
        ),
        paint: COPPER,
        carry: body.carry.arm[side],
      },
    ]),
    seat(hips, stripes, 0.6),
    {
      shape: skirt({
        top: waist + 0.02,
        hem: 0.43,
        waist: 0.148,
        flare: 0.24,
        oval: 0.88,
        folds: 8,
        depth: 0.016,
        open: 0.6,
        lift: 0.1,
      }),
      paint: jacket,
      carry: hips,
    },
    vest(body, jacket, waist - 0.02, neck, 0.02, 0.03, 0.1),
    ...belts(skeleton, body, hips, waist, cloth(DYES.madder), COPPER),
    ...knives(skeleton, body, neck, hide(DYES.leather)),
  ];
  const put = onHead(skeleton, HEAD);
  const head = rigid(skeleton, "Head");
  const wrap: Part[] = [
    { shape: put(turban([0, 0.168, -0.01], [0.126, 0.084, 0.136], 6)), paint: cloth(DYES.saffron), carry: head },
    {
      shape: put(
        creased(melt(0.02, egg([0, 0.08, -0.06], [0.1, 0.1, 0.07]), egg([0, -0.03, -0.02], [0.098, 0.06, 0.098])), {
          depth: 0.005,
        }),
      ),
      paint: cloth(DYES.saffron),
      carry: head,
    },
    {
      shape: put(
        rope(
          [
            [0.08, 0.18, -0.09],
            [0.15, 0.2, -0.13],
            [0.2, 0.11, -0.16],
            [0.21, -0.02, -0.15],
          ],
          [0.022, 0.026, 0.03, 0.012],
        ),
      ),
      paint: cloth(DYES.saffron),
      carry: head,
      melt: 0.01,
    },
    { shape: put(ring([0, 0.13, 0], 0.112, 0.008, 1.1)), paint: cloth(DYES.wine), carry: head },
  ];
  return finish("rope_dancer", skeleton, [
    { name: "body", parts, grain: 0.0085, triangles: 5600 },
    {
      name: "head",
      parts: [...veiledHead(skeleton, cloth(DYES.wine)), ...wrap],
      grain: 0.0055,
      triangles: 3300,
      sharpness: 1.5,
    },
    ...hands(skeleton, body, bareSkin(), 1),
    scarf(skeleton, cloth(DYES.saffron), 0.42, 1.3),
  ]);
}

/** Level 50: the cobra. Scales that lie like a river, and a hood that stands wide behind the face. */
export function cobra(): Figure {
  const { skeleton, body, waist, neck, hips } = start(1.06);
  const high = 0.034,
    wide = 0.034;
  const scale = (x: number, y: number, z: number) => {
    const row = Math.floor(y / high);
    const u = (Math.atan2(x, z) * 0.18) / wide + (row % 2) * 0.5;
    return { u: Math.abs(u - Math.floor(u) - 0.5) * 2, v: y / high - row, row };
  };
  const scales: Paint = hide(dye("#08302f", "#1d766c", "#7ad0a8"), {
    rough: 0.34,
    metal: 0.25,
    relief: (x, y, z) => {
      const { u, v } = scale(x, y, z);
      return 0.004 * (1 - v) * (1 - u * u);
    },
    over: (x, y, z) => {
      const { u, v, row } = scale(x, y, z);
      return v < 0.2 + 0.3 * u * u ? hide(dye("#06201f", "#0f4a46", "#2e8a78")) : row % 5 === 0 ? COPPER : null;
    },
  });
  const leather = hide(DYES.walnut, { rough: 0.5 });
  const parts: Part[] = [
    { shape: thicker(body.trunk, 0.006), paint: scales, carry: body.carry.trunk },
    ...SIDES.flatMap((side): Part[] => [
      trousers(body, side, cloth(DYES.wine), 0.36, 0.016),
      ...boot(skeleton, body, side, leather, 0.38, 0.9),
      cuffOnShin(body, side),
      { shape: body.arm[side], paint: scales, carry: body.carry.arm[side] },
      cuff(skeleton, body, side, leather, 0.2, 1, 0.014),
      ...[0.34, 0.58, 0.82].map((t) => cuff(skeleton, body, side, GOLD, t, t + 0.06, 0.02)),
      ...pauldron(skeleton, body, side, leather, 0.98, 2, GOLD),
    ]),
    seat(hips, cloth(DYES.wine), 0.63),
    {
      shape: skirt({
        top: waist + 0.02,
        hem: 0.26,
        waist: 0.15,
        flare: 0.255,
        oval: 0.92,
        folds: 6,
        depth: 0.018,
        open: 0.6,
        lift: 0.3,
      }),
      paint: scales,
      carry: hips,
    },
    ...belts(skeleton, body, hips, waist, leather, GOLD),
    ...knives(skeleton, body, neck, leather),
  ];
  const put = onHead(skeleton, HEAD);
  const head = rigid(skeleton, "Head");
  // Wide behind the cheeks, narrow at the throat: seen from afar it is a snake that rose.
  const spread: Shape = cut(
    melt(
      0.05,
      egg([0, 0.11, -0.035], [0.118, 0.13, 0.105]),
      both(egg([0.1, 0.045, -0.045], [0.085, 0.14, 0.034])),
      egg([0, -0.03, -0.04], [0.1, 0.1, 0.07]),
    ),
    egg([0, 0.058, 0.12], [0.082, 0.108, 0.135]),
    0.012,
  );
  const hoodPaint: Paint = {
    ...scales,
    over: (x, y, z) => (z > -0.02 && Math.abs(x) > 0.09 ? cloth(DYES.ochre) : (scales.over?.(x, y, z) ?? null)),
  };
  const crest = both(egg([0.034, 0.212, 0.062], [0.012, 0.016, 0.008]));
  return finish("cobra", skeleton, [
    { name: "body", parts, grain: 0.0085, triangles: 6200 },
    {
      name: "head",
      grain: 0.0058,
      triangles: 3800,
      sharpness: 1.4,
      parts: [
        ...veiledHead(skeleton, cloth(DYES.wine), 0.07),
        { shape: put(spread), paint: hoodPaint, carry: head },
        { shape: put(crest), paint: { ...GOLD, glow: 0.3 }, carry: head },
        {
          shape: put(
            rope(
              [
                [-0.07, 0.19, 0.06],
                [0, 0.222, 0.075],
                [0.07, 0.19, 0.06],
              ],
              [0.006, 0.011, 0.006],
            ),
          ),
          paint: GOLD,
          carry: head,
        },
      ],
    },
    ...hands(skeleton, body, leather, 1),
    scarf(skeleton, cloth(DYES.wine), 0.36, 1.2, 0.04),
  ]);
}
