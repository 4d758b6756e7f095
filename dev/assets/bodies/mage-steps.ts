/**
 * The mage's smaller outfits, for the levels between those in `mage.ts`: a patched wanderer, a reader of flames, a
 * builder of domes, the Simurgh's own.
 */

import type { Figure } from "../kit/file/figure";
import { cloth, DYES, hide, metal, type Paint } from "../kit/paint/dyes";
import { kilim, seljukStar, tulip } from "../kit/paint/ornaments";
import { rigid } from "../kit/rig/weights";
import { creased } from "../kit/sculpt/creases";
import type { Part, Piece } from "../kit/sculpt/sculpture";
import {
  ball,
  egg,
  limb,
  melt,
  placed,
  ring,
  rope,
  type Shape,
  softMax,
  solid,
  textured,
  turned,
} from "../kit/sculpt/shapes";
import { euler, type Vec3 } from "../kit/vector";
import { bareSkin, hands, onHead } from "./anatomy";
import { cape, carryShoulders, carrySkirt, skirt } from "./drape";
import { fleece, sash, turban } from "./garments";
import { SIDES } from "./human";
import { coat, collar, elder, finish, HEAD, limbs, start, wideSleeve } from "./mage";

/**
 * Sculpts four robed mages from mathematical shapes and returns them as named pieces. A builder
 * first calls start for the skeleton, the body and the heights of waist and neck, because much of
 * the rest is measured from these. It gathers body parts, joining a shape, a paint and a carry
 * that ties it to the skeleton, then head parts, which pass through put to land on the head.
 * finish takes the pieces last. Paints pick a colour by position, null leaving the base dye, so
 * heights recur in shape and paint and must change together.
 */
const GOLD = metal(DYES.gold, { rough: 0.36 });

/** Level 23: a wanderer. Every patch on the coat was a night's lodging. */
export function patchedWanderer(): Figure {
  const { skeleton, body, waist, neck } = start();
  // The inner skirt ends here, while the coat is given hem + 0.07 = 0.19, so a strip of the bone
  // skirt shows below the patches.
  const hem = 0.12;
  // The skirt, the sash and the begging bowl share this one carry, so they swing together and the
  // bowl does not drift off the cloth.
  const hips = carrySkirt(skeleton, body, waist, 0.2);
  // Six dyes for seven possible picks. Pick 6 finds nothing here and falls through to null, which
  // leaves the madder of the coat, so madder covers two picks out of seven.
  const colors = [DYES.madder, DYES.turquoise, DYES.ochre, DYES.pine, DYES.wine, DYES.bone].map((d) => cloth(d));
  const patched = cloth(DYES.madder, {
    over: (x, y, z) => {
      const row = Math.floor(y / 0.115);
      // The angle round the body times a radius of 0.24 gives a length along the cloth, counted
      // here in patches 0.11 wide. Odd rows shift by half a patch, like bricks, so the upright
      // seams do not run through.
      const u = (Math.atan2(x, z) * 0.24) / 0.11 + (row % 2) * 0.5;
      const column = Math.floor(u);
      // The remainder of a negative number is negative, and columns left of the front are
      // negative, hence the second turn through 7. Row 2, column -5 gives 10 - 15 = -5, then 2,
      // which is ochre. Neighbours in a row differ by 3, so they do not get the same pick.
      const pick = (((row * 5 + column * 3) % 7) + 7) % 7;
      // Fractions of a patch are turned back into lengths before they are compared, because a
      // patch is 0.11 wide but 0.115 high. Without that the seams would differ in thickness.
      const edge = Math.min(
        Math.min(u - column, 1 - u + column) * 0.11,
        Math.min(y / 0.115 - row, 1 - y / 0.115 + row) * 0.115,
      );
      // Both neighbours give up 0.005 along their shared edge, so a seam is about 0.01 wide.
      return edge < 0.005 ? cloth(DYES.walnut) : (colors[pick] ?? null);
    },
  });
  // The fleece collar is a short skirt hung from the neck. It takes the shoulders' carry instead
  // of the hips', so it follows the arms and not the stride.
  const parts: Part[] = [
    { shape: creased(body.trunk), paint: cloth(DYES.bone), carry: body.carry.trunk },
    ...limbs(skeleton, body, hide(DYES.leather), cloth(DYES.madder)),
    {
      shape: skirt({
        top: waist + 0.02,
        hem,
        waist: 0.15,
        flare: 0.25,
        oval: 0.88,
        folds: 9,
        depth: 0.015,
        filled: true,
      }),
      paint: cloth(DYES.bone),
      carry: hips,
    },
    ...coat(skeleton, body, waist, neck, hem + 0.07, patched, 0.28),
    ...SIDES.flatMap((side) =>
      wideSleeve(skeleton, body, side, DYES.madder, cloth(DYES.ochre), cloth(DYES.walnut), 0.082, 0.075),
    ),
    ...sash(skeleton, body, hips, cloth(DYES.walnut), waist, 0.036, -0.2),
    {
      shape: textured(
        skirt({
          top: neck + 0.035,
          hem: neck - 0.1,
          waist: 0.09,
          flare: 0.215,
          oval: 0.74,
          folds: 4,
          depth: 0.008,
          filled: true,
          back: -0.01,
        }),
        fleece,
        0.01,
      ),
      paint: cloth(DYES.wool),
      carry: carryShoulders(skeleton),
    },
    // A begging bowl on its cord.
    {
      shape: melt(
        0.006,
        egg([0.13, waist - 0.1, 0.1], [0.052, 0.034, 0.04]),
        rope(
          [
            [0.18, waist - 0.085, 0.1],
            [0.15, waist - 0.02, 0.13],
            [0.08, waist - 0.085, 0.12],
          ],
          [0.005, 0.005, 0.005],
        ),
      ),
      paint: hide(DYES.walnut, { rough: 0.4 }),
      carry: hips,
    },
  ];
  // Shapes given to put are written in the head's own measure, with the head joint as origin, and
  // come out scaled by HEAD. Paint does not go through put and sees the finished figure's
  // coordinates.
  const put = onHead(skeleton, HEAD);
  const carry = rigid(skeleton, "Head");
  // The cosine of six times the angle, made positive, peaks twelve times a turn, which raises the
  // gores by up to 0.004. The madder ball is set by hand on the tilted crown: a 5 degree lean over
  // a height of 0.118 moves the top by about 0.01 to the side and back. If the tilt changes, move
  // the ball too.
  return finish("patched_wanderer", skeleton, [
    { name: "body", parts, grain: 0.0085, triangles: 5800 },
    {
      name: "head",
      grain: 0.0052,
      triangles: 3400,
      sharpness: 1.5,
      parts: [
        ...elder(skeleton, 0.16),
        // Twelve gores in felt, and a brim of fur that sheds rain.
        {
          shape: put(
            placed(
              textured(
                turned(
                  [0, 0, 0],
                  [
                    [0.108, 0],
                    [0.104, 0.05],
                    [0.078, 0.095],
                    [0.034, 0.118],
                  ],
                  1.08,
                  0.007,
                ),
                (x, _y, z) => 0.004 * Math.abs(Math.cos(Math.atan2(x, z) * 6)),
                0.005,
              ),
              { turn: euler(-5, 0, 5), at: [0, 0.155, -0.006] },
            ),
          ),
          paint: cloth(DYES.ochre),
          carry,
        },
        {
          shape: put(
            textured(
              placed(ring([0, 0, 0], 0.13, 0.037, 1.06), { turn: euler(-3, 0, 5), at: [0, 0.162, -0.006] }),
              fleece,
              0.01,
            ),
          ),
          paint: cloth(DYES.walnut),
          carry,
        },
        { shape: put(ball([-0.01, 0.285, -0.018], 0.019)), paint: cloth(DYES.madder), carry },
      ],
    },
    ...hands(skeleton, body, bareSkin(), 1, "l"),
  ]);
}

/** Level 47: a reader of flames; his hat and hem burn without being eaten. */
export function flameReader(): Figure {
  const { skeleton, body, waist, neck } = start();
  const hem = 0.09;
  const hips = carrySkirt(skeleton, body, waist, 0.2);
  // Shared by the flames on the robe, the sleeves, the collar and the hat, so one change of glow
  // reaches them together.
  const ember = cloth(DYES.saffron, { glow: 0.2 });
  // Makes a test for a row of flame tongues that start at height base, stand up to high and are
  // every wide. The test answers 0 outside the fire, 1 in the outer flame and 2 in its core.
  const flames = (base: number, high: number, every: number) => (x: number, y: number, z: number) => {
    const u = (Math.atan2(x, z) * 0.26) / every;
    const i = Math.floor(u);
    // Runs from 0 in the middle of a tongue to 1 at its sides.
    const s = Math.abs(u - i - 0.5) * 2;
    // The tongue's number varies its height between 0.4 and 1 times high, so neighbours differ yet
    // the pattern comes out the same on each build.
    const tall = high * (0.7 + 0.3 * Math.cos(i * 2.7));
    // Height as a share of this tongue, bent by a small wave so that the outline flickers. Well
    // below base the share is negative, which counts as fire and leaves no gap at the hem.
    const v = (y - base) / tall + 0.12 * Math.sin(y * 40 + i * 2);
    // The outline falls from 1 in the middle to 0 at the sides, with the core 0.38 lower. At s =
    // 0.5 the power is about 0.62, so flame reaches a share of 0.38 and the core hardly rises
    // above 0.
    return v < 1 - s ** 0.7 ? (v < 0.62 - s ** 0.7 ? 2 : 1) : 0;
  };
  // The base of 0.12 equals the hem + 0.03 given to the coat below, so the fire starts at the
  // cloth's edge. Before the wave, tips lie between 0.264 and 0.48.
  const low = flames(hem + 0.03, 0.36, 0.115);
  // The answer of the flame test is the index into this list, so the order must stay none, outer
  // flame, core.
  const robe = cloth(DYES.wine, {
    over: (x, y, z) => [null, ember, cloth(DYES.ochre, { glow: 0.3 })][low(x, y, z)] ?? null,
  });
  const inner = cloth(DYES.walnut);
  // Seven copper beads lie on an arc 0.3 radians apart. The cosine in their height drops the
  // middle one to neck - 0.09, while the end ones hang at about neck - 0.071, as a necklace sags.
  const parts: Part[] = [
    { shape: creased(body.trunk), paint: inner, carry: body.carry.trunk },
    ...limbs(skeleton, body, hide(DYES.walnut), cloth(DYES.wine)),
    {
      shape: skirt({
        top: waist + 0.02,
        hem,
        waist: 0.15,
        flare: 0.25,
        oval: 0.88,
        folds: 9,
        depth: 0.014,
        filled: true,
      }),
      paint: inner,
      carry: hips,
    },
    ...coat(skeleton, body, waist, neck, hem + 0.03, robe, 0.3),
    ...SIDES.flatMap((side) => wideSleeve(skeleton, body, side, DYES.wine, cloth(DYES.saffron), ember, 0.094, 0.12)),
    ...sash(skeleton, body, hips, cloth(DYES.ochre), waist, 0.046, 0.26),
    { shape: collar(neck), paint: ember, carry: body.carry.trunk },
    {
      shape: melt(
        0,
        ...[-3, -2, -1, 0, 1, 2, 3].map((i) =>
          egg(
            [Math.sin(i * 0.3) * 0.125, neck - 0.07 - 0.02 * Math.cos(i * 0.5), Math.cos(i * 0.3) * 0.14],
            [0.017, 0.021, 0.012],
          ),
        ),
      ),
      paint: metal(DYES.copper),
      carry: body.carry.trunk,
    },
    { shape: body.neck, paint: bareSkin(), carry: body.carry.trunk },
  ];
  const put = onHead(skeleton, HEAD);
  const carry = rigid(skeleton, "Head");
  // One flame of the hat, as a rope that thins to 0.004 at the tip. Its middle point is pushed
  // outwards and back, which gives the bend, and lean moves the tip sideways from the root at x.
  const tongue = (x: number, lean: number, high: number, r: number): Shape =>
    rope(
      [
        [x, 0.2, -0.01],
        [x * 1.3 + lean * 0.5, 0.2 + high * 0.55, -0.03],
        [x + lean, 0.2 + high, -0.01],
      ],
      [r, r * 0.86, 0.004],
    );
  return finish("flame_reader", skeleton, [
    { name: "body", parts, grain: 0.0085, triangles: 6000 },
    {
      name: "head",
      grain: 0.0052,
      triangles: 3600,
      sharpness: 1.5,
      parts: [
        ...elder(skeleton, 0.21),
        {
          shape: put(
            creased(
              melt(
                0.02,
                tongue(0, -0.02, 0.26, 0.075),
                tongue(0.055, 0.045, 0.15, 0.05),
                tongue(-0.055, -0.05, 0.17, 0.05),
              ),
              { depth: 0.004 },
            ),
          ),
          paint: cloth(DYES.madder, {
            // The base needs the head joint's height added because paint sees the whole figure,
            // not the head's own space. Outer flame and core both count as true here, so the hat
            // burns in one colour.
            over: (x, y, z) => (flames(skeleton.sculptedJoint("Head")[1] + 0.2, 0.2, 0.1)(x, y, z) ? ember : null),
          }),
          carry,
        },
        { shape: put(turban([0, 0.178, -0.006], [0.126, 0.05, 0.132], 4)), paint: cloth(DYES.ochre), carry },
        {
          shape: put(egg([0, 0.185, 0.128], [0.019, 0.026, 0.012])),
          paint: metal(DYES.madder, { rough: 0.18, metal: 0.1, glow: 0.5 }),
          carry,
        },
      ],
    },
    ...hands(skeleton, body, bareSkin(), 1, "l"),
  ]);
}

/** Level 61: a builder of domes, dressed in his own tiles. */
export function domeBuilder(): Figure {
  const { skeleton, body, waist, neck } = start();
  // Tile rows are counted from this height, but the coat is given hem + 0.03, so the lowest row
  // loses its bottom 0.03.
  const hem = 0.08;
  const hips = carrySkirt(skeleton, body, waist, 0.2);
  const glaze = (d: (typeof DYES)[keyof typeof DYES]): Paint => cloth(d, { rough: 0.5 });
  const tiled: Paint = cloth(DYES.bone, {
    over: (x, y, z) => {
      const every = 0.128;
      const row = Math.floor((y - hem) / every);
      const u = (Math.atan2(x, z) * 0.27) / every;
      // Offsets from the tile's centre, within 0.064 either way. At y = 0.2 the row is 0 and py is
      // 0.12 - 0.064 = 0.056.
      const px = (u - Math.floor(u) - 0.5) * every,
        py = y - hem - (row + 0.5) * every;
      // Past 0.47 of a tile, about 0.060 from the centre, the cobalt joint begins. It comes before
      // the motifs so that no flower or star can run over it.
      if (Math.max(Math.abs(px), Math.abs(py)) > every * 0.47) return glaze(DYES.cobalt);
      // A chequerboard of tulips and stars. Comparing with 0 also works for negative columns,
      // where an odd sum leaves -1 and not 1. The added 0.052 puts the tulip's origin near the
      // foot of the tile.
      if ((row + Math.floor(u)) % 2 === 0) return tulip(px, py + 0.052, 0.1) < 0 ? glaze(DYES.madder) : null;
      const star = seljukStar(px, py, 0.05);
      // The star's value is negative inside and sinks towards the middle, so the first test fills
      // the heart and the second leaves a cobalt rim.
      return star < -0.016 ? glaze(DYES.turquoise) : star < 0 ? glaze(DYES.cobalt) : null;
    },
  });
  const inner = cloth(DYES.cobalt);
  const parts: Part[] = [
    { shape: creased(body.trunk), paint: inner, carry: body.carry.trunk },
    ...limbs(skeleton, body, hide(DYES.cobalt), cloth(DYES.bone)),
    {
      shape: skirt({
        top: waist + 0.02,
        hem,
        waist: 0.15,
        flare: 0.25,
        oval: 0.88,
        folds: 9,
        depth: 0.014,
        filled: true,
      }),
      paint: inner,
      carry: hips,
    },
    ...coat(skeleton, body, waist, neck, hem + 0.03, tiled, 0.26),
    ...SIDES.flatMap((side) =>
      wideSleeve(skeleton, body, side, DYES.bone, glaze(DYES.turquoise), glaze(DYES.cobalt), 0.096, 0.11),
    ),
    ...sash(skeleton, body, hips, cloth(DYES.turquoise), waist, 0.046, -0.26),
    {
      shape: skirt({
        top: neck + 0.03,
        hem: neck - 0.13,
        waist: 0.092,
        flare: 0.25,
        oval: 0.74,
        folds: 8,
        depth: 0.007,
        lift: -0.05,
        back: -0.01,
        filled: true,
      }),
      paint: cloth(DYES.cobalt, {
        // Adding 9 keeps the number positive before the remainder, since the angle part stays
        // within 0.63 of zero. A turn holds 2 pi times 0.2 / 0.09, or 13.96 stars, so they nearly
        // close at the back. Below neck - 0.105 the cape has a gold edge down to its hem.
        over: (x, y, z) =>
          seljukStar(((Math.atan2(x, z) * 0.2 + 9) % 0.09) - 0.045, y - neck + 0.085, 0.028) < 0
            ? GOLD
            : y < neck - 0.105
              ? GOLD
              : null,
      }),
      carry: carryShoulders(skeleton),
    },
    { shape: body.neck, paint: bareSkin(), carry: body.carry.trunk },
  ];
  const put = onHead(skeleton, HEAD);
  const carry = rigid(skeleton, "Head");
  // Pairs of radius and height, turned about the upright axis. The radius grows from 0.118 to
  // 0.132 before it closes, which makes the dome swell above its band. The cosine of eight times
  // the angle raises sixteen ribs.
  const dome = textured(
    turned(
      [0, 0, -0.006],
      [
        [0.118, 0.18],
        [0.132, 0.22],
        [0.126, 0.27],
        [0.09, 0.318],
        [0.04, 0.345],
        [0.01, 0.36],
      ],
      1.05,
      0.006,
    ),
    (x, _y, z) => 0.004 * Math.abs(Math.cos(Math.atan2(x, z) * 8)),
    0.005,
  );
  // The finial is stacked by height: the rod starts at 0.36 where the dome ends, runs through both
  // balls and stops at 0.43, just inside the foot of the upright ring centred on 0.445. Raise the
  // dome and these numbers must follow.
  return finish("dome_builder", skeleton, [
    { name: "body", parts, grain: 0.0085, triangles: 6200 },
    {
      name: "head",
      grain: 0.0052,
      triangles: 3800,
      sharpness: 1.5,
      parts: [
        ...elder(skeleton, 0.25),
        { shape: put(dome), paint: cloth(DYES.turquoise, { rough: 0.4 }), carry },
        {
          shape: put(
            turned(
              [0, 0, -0.006],
              [
                [0.11, 0.142],
                [0.112, 0.19],
              ],
              1.08,
              0.007,
            ),
          ),
          paint: {
            ...cloth(DYES.bone),
            // The star row is centred at 0.167 of the head's measure, the middle of a band that
            // runs from 0.142 to 0.19. The joint's height and HEAD repeat by hand what put does to
            // the shape.
            over: (x, y, z) =>
              seljukStar(
                ((Math.atan2(x, z) * 0.13 + 9) % 0.05) - 0.025,
                y - skeleton.sculptedJoint("Head")[1] - 0.167 * HEAD,
                0.019,
              ) < 0
                ? glaze(DYES.cobalt)
                : null,
          },
          carry,
        },
        {
          shape: put(
            melt(
              0.003,
              ring([0, 0.195, -0.006], 0.117, 0.0085, 1.06),
              ball([0, 0.372, -0.006], 0.016),
              ball([0, 0.4, -0.006], 0.011),
              limb([0, 0.36, -0.006], [0, 0.43, -0.006], 0.005, 0.003),
              placed(ring([0, 0, 0], 0.02, 0.005), { turn: euler(90, 0, 0), at: [0, 0.445, -0.006] }),
            ),
          ),
          paint: GOLD,
          carry,
        },
      ],
    },
    ...hands(skeleton, body, bareSkin(), 1, "l"),
  ]);
}

/** Level 90: the Simurgh's own. A tail of thirty feathers stands behind him and answers when he speaks. */
export function simurghsOwn(): Figure {
  const { skeleton, body, waist, neck } = start();
  const hem = 0.08;
  const hips = carrySkirt(skeleton, body, waist, 0.2);
  // One set of colours for the woven borders of robe, skirt and cape, so the three match.
  const border = { ground: cloth(DYES.madder), figure: GOLD, heart: cloth(DYES.turquoise), line: GOLD };
  // Paints rows of overlapping feathers, 0.11 high and 0.08 wide, with odd rows shifted by half a
  // feather.
  const plume = (x: number, y: number, z: number): Paint | null => {
    const high = 0.11,
      wide = 0.08;
    const row = Math.floor(y / high);
    const u = (Math.atan2(x, z) * 0.26) / wide + (row % 2) * 0.5;
    const s = Math.abs(u - Math.floor(u) - 0.5) * 2;
    // Height within the row, lowered towards the feather's sides by up to 0.34. The gold edge
    // below 0.1 therefore climbs from a tenth of the row in the middle to 0.44 at the sides, which
    // rounds the hanging tip.
    const v = y / high - row - 0.34 * s * s;
    // The eye is centred at v = 0.4, and the smaller circle must be tested first or the madder
    // would cover it. In the middle of a feather, halfway up the row, the distance is 0.1, so the
    // colour is turquoise.
    return v < 0.1
      ? GOLD
      : Math.hypot(s * 0.5, v - 0.4) < 0.15
        ? cloth(DYES.turquoise)
        : Math.hypot(s * 0.5, v - 0.4) < 0.24
          ? cloth(DYES.madder)
          : null;
  };
  // Three zones from the ground: woven border up to 0.2, feathers up to 0.62, plain bone above.
  // The border is counted from hem + 0.02, the same height the coat is given, so the pattern
  // starts whole at the edge.
  const robe = cloth(DYES.bone, {
    over: (x, y, z) =>
      y < hem + 0.12 ? kilim(border, Math.atan2(x, z) * 0.27, y - hem - 0.02, 0.1) : y < 0.62 ? plume(x, y, z) : null,
  });
  const inner = cloth(DYES.madder, {
    over: (x, y, z) => (y < hem + 0.09 ? kilim(border, Math.atan2(x, z) * 0.25, y - hem, 0.09) : null),
  });
  // The two shoulder capes come from one recipe. The second starts 0.012 lower, hangs 0.06 longer
  // and flares wider, so its madder and gold edge show below the turquoise one.
  const parts: Part[] = [
    { shape: creased(body.trunk), paint: inner, carry: body.carry.trunk },
    ...limbs(skeleton, body, hide(DYES.madder), cloth(DYES.bone)),
    {
      shape: skirt({
        top: waist + 0.02,
        hem,
        waist: 0.15,
        flare: 0.26,
        oval: 0.88,
        folds: 9,
        depth: 0.014,
        filled: true,
      }),
      paint: inner,
      carry: hips,
    },
    ...coat(skeleton, body, waist, neck, hem + 0.02, robe, 0.34),
    ...SIDES.flatMap((side) => wideSleeve(skeleton, body, side, DYES.bone, cloth(DYES.madder), GOLD, 0.102, 0.14)),
    ...sash(skeleton, body, hips, cloth(DYES.turquoise), waist, 0.044, 0.26),
    ...[0, 1].map(
      (i): Part => ({
        shape: skirt({
          top: neck + 0.03 - i * 0.012,
          hem: neck - 0.1 - i * 0.06,
          waist: 0.1,
          flare: 0.25 + i * 0.025,
          oval: 0.72,
          folds: 12,
          depth: 0.014,
          lift: -0.04,
          back: -0.012,
          filled: true,
        }),
        paint: i
          ? cloth(DYES.madder, { over: (_x, y) => (y < neck - 0.13 ? GOLD : null) })
          : cloth(DYES.turquoise, { over: (_x, y) => (y < neck - 0.075 ? GOLD : null) }),
        carry: carryShoulders(skeleton),
      }),
    ),
    { shape: body.neck, paint: bareSkin(), carry: body.carry.trunk },
  ];
  const put = onHead(skeleton, HEAD);
  const carry = rigid(skeleton, "Head");
  // Five plumes spread 0.34 radians apart round a point above the brow. The tip is worked out
  // once, because the rope's end, the ball on it and the change of colour must agree.
  const crest = [-2, -1, 0, 1, 2].map((i): Part => {
    const a = i * 0.34;
    const tip: Vec3 = [Math.sin(a) * 0.2, 0.21 + Math.cos(a) * 0.2, -0.05];
    return {
      shape: put(
        melt(
          0.004,
          rope(
            [[Math.sin(a) * 0.06, 0.2, 0.02], [Math.sin(a) * 0.12, 0.21 + Math.cos(a) * 0.11, -0.01], tip],
            [0.012, 0.013, 0.009],
          ),
          ball(tip, 0.021),
        ),
      ),
      paint: {
        ...GOLD,
        // Turns turquoise just below the centre of the ball. The tip is in the head's measure, so
        // it is scaled by HEAD and added to the joint's height before it can be compared with y.
        over: (_x, y) =>
          y > skeleton.sculptedJoint("Head")[1] + (tip[1] - 0.008) * HEAD ? cloth(DYES.turquoise) : null,
      },
      carry,
    };
  });
  return finish("simurghs_own", skeleton, [
    { name: "body", parts, grain: 0.0085, triangles: 6400 },
    {
      name: "head",
      grain: 0.0052,
      triangles: 3800,
      sharpness: 1.5,
      parts: [
        ...elder(skeleton, 0.29),
        {
          shape: put(
            turned(
              [0, 0, -0.006],
              [
                [0.108, 0.145],
                [0.104, 0.2],
                [0.08, 0.25],
                [0.03, 0.272],
              ],
              1.08,
              0.007,
            ),
          ),
          paint: cloth(DYES.madder),
          carry,
        },
        { shape: put(turban([0, 0.172, -0.006], [0.128, 0.042, 0.134], 3.4)), paint: cloth(DYES.bone), carry },
        ...crest,
        {
          shape: put(egg([0, 0.178, 0.132], [0.02, 0.026, 0.012])),
          paint: metal(DYES.turquoise, { rough: 0.15, metal: 0.1, brush: 0.5, glow: 0.6 }),
          carry,
        },
      ],
    },
    fan(skeleton, neck),
    cape(
      skeleton,
      cloth(DYES.madder, { over: (x, y) => (y < 0.25 ? kilim(border, x, y - 0.13, 0.12) : null) }),
      0.13,
      [0.15, 0.28],
      6,
      0.04,
      0.07,
    ),
    ...hands(skeleton, body, bareSkin(), 1, "l"),
  ]);
}

/** Long feathers in a half circle behind the shoulders, each with an eye at its end. */
function fan(skeleton: ReturnType<typeof start>["skeleton"], neck: number): Piece {
  // The point from which the feathers spread, behind the back. Distances and angles in both the
  // shape and the paint are taken from here.
  const root: Vec3 = [0, neck - 0.12, -0.15];
  // Nine angles from straight up, reaching 1.44 radians, about 82 degrees, to either side.
  const feathers = Array.from({ length: 9 }, (_, i) => (i - 4) * 0.36);
  // Finds the nearest feather for a point and gives the distance from the root, the sideways
  // distance from that feather's shaft and the feather's length. Shape and paint both ask here, so
  // the eyes cannot slip off the feathers.
  const at = (x: number, y: number) => {
    const dx = x - root[0],
      dy = y - root[1];
    const r = Math.hypot(dx, dy);
    const a = Math.atan2(dx, dy);
    // The starting value 9 is farther from any angle atan2 can give than the feathers are, so the
    // first feather replaces it at once.
    const near = feathers.reduce((best, f) => (Math.abs(a - f) < Math.abs(a - best) ? f : best), 9);
    return { r, off: (a - near) * r, long: 0.5 - 0.035 * Math.abs(near) };
  };
  // Negative inside, positive outside. The box must hold the whole fan: the middle feather ends at
  // neck + 0.38 and the box at neck + 0.4, so longer feathers need a taller box.
  const sheet = solid(
    (x, y, z) => {
      const { r, off, long } = at(x, y);
      // Half the width grows from 0.016 at the root to 0.06 at the tip. Out to a distance of about
      // 0.13 the feathers are wider than the gaps between them, which joins them into one sheet.
      const half = 0.016 + 0.044 * Math.min(1, r / long) ** 1.3;
      // Rounds the tip: at 0.06 from the shaft the feather ends 0.05 sooner than in the middle.
      const end = r - long + (off / 0.06) ** 2 * 0.05;
      // The larger value wins, so a point must lie within the thickness, the width and the length
      // at once. The sheet leans back by 0.12 of the distance and ripples across the feather. The
      // factor 0.85 makes up for that slope, which would otherwise overstate the distance. Nothing
      // is built within 0.05 of the root.
      return softMax(
        softMax(
          Math.abs(z - root[2] + 0.12 * r - 0.01 * Math.cos(off * 40)) * 0.85 - 0.0075,
          Math.abs(off) - half,
          0.006,
        ),
        Math.max(end, 0.05 - r),
        0.01,
      );
    },
    [-0.56, neck - 0.3, -0.26],
    [0.56, neck + 0.4, -0.12],
  );
  const paint: Paint = cloth(DYES.saffron, {
    over: (x, y) => {
      const { r, off, long } = at(x, y);
      const eye = Math.hypot(off, r - long + 0.065);
      // The rings run from the inside out, and the eye comes before the gold shaft so that the
      // shaft does not cross it. On the middle feather, 0.5 long, the eye sits at 0.435.
      return eye < 0.016
        ? cloth(DYES.cobalt, { glow: 0.2 })
        : eye < 0.03
          ? cloth(DYES.turquoise, { glow: 0.3 })
          : eye < 0.038
            ? GOLD
            : Math.abs(off) < 0.004
              ? GOLD
              : r < 0.3
                ? cloth(DYES.madder)
                : null;
    },
  });
  // Tied to one spine joint, so the fan turns stiffly with the upper body and does not bend with
  // the arms.
  return {
    name: "fan",
    whole: true,
    grain: 0.0085,
    triangles: 1500,
    sharpness: 0.8,
    parts: [{ shape: sheet, paint, carry: rigid(skeleton, "spine_02") }],
  };
}
