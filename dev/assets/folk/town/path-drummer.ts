/** The one who sends travellers on: a kam from the high pastures, in a fur cap, with ribbons and a drum like a moon. */

import { bareSkin, face, onHead, strands } from "../../bodies/anatomy";
import { cuff } from "../../bodies/armour";
import { carryShoulders, carrySkirt, skirt } from "../../bodies/drape";
import { boot, fleece, sash, sleeve, trousers } from "../../bodies/garments";
import { SIDES } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, dye, hide } from "../../kit/paint/dyes";
import { kilim, seljukStar } from "../../kit/paint/ornaments";
import { blended, rigid } from "../../kit/rig/weights";
import { creased } from "../../kit/sculpt/creases";
import type { Part } from "../../kit/sculpt/sculpture";
import {
  cut,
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
  thicker,
  turned,
  within,
} from "../../kit/sculpt/shapes";
import { euler, type Vec3 } from "../../kit/vector";
import { being, beingSkeleton, both, brawny, COPPER, fists } from "../beings";
import { SPIRIT } from "../heads";
import { held, TOWN_HEIGHT, WOOD } from "./held";

/**
 * Builds the drummer: a hide coat that ends in separate ribbons, a felt collar, a fur cap with
 * feathers, and a drum and beater in his hands. The waist and neck heights from the skeleton place
 * the coat, collar and braids. The ribbons are one solid cut into strips by angle, and their paint
 * counts the same strips, so shape and colour depend on one spacing. Drum and beater are modelled
 * round their own origin and handed to held for the left and right hand.
 */
export function pathDrummer(): Figure {
  const skeleton = beingSkeleton({ shoulders: 0.175, trunk: 0.43, arm: 0.46, legs: 0.98 });
  const body = brawny(skeleton, { chest: 1.04, belly: 0.98, upperArm: 0.9, forearm: 0.92 });
  const waist = skeleton.sculptedJoint("spine_01")[1];
  const neck = skeleton.sculptedJoint("neck_01")[1];
  // Coat skirt, ribbons and sash share these weights, which keeps the ribbons under the coat's
  // edge as he walks.
  const hips = carrySkirt(skeleton, body, waist, 0.15);
  const border = {
    ground: cloth(DYES.walnut),
    figure: cloth(DYES.turquoise),
    heart: cloth(DYES.bone),
    line: cloth(DYES.ochre),
  };
  const deer = hide(dye("#5a3218", "#b5804a", "#eac48c"), {
    rough: 0.8,
    // The border starts at the coat's hem, 0.385, and is 0.085 high, which gives the limit 0.47.
    // Trunk and sleeves use this paint too and stay plain because they lie outside that height.
    over: (x, y, z) => (y < 0.47 && y > 0.385 ? kilim(border, Math.atan2(x, z) * 0.25, y - 0.385, 0.085) : null),
  });
  // The coat ends in ribbons, every one a road.
  const ribbons = solid(
    (x, y, z) => {
      const around = Math.atan2(x, z);
      // Runs from 0 at y = 0.42 to 1 at y = 0.12 and spreads the ribbons from 0.262 to 0.292 on
      // the way down, so they swing a little wide of the legs.
      const t = (0.42 - y) / 0.3;
      // The ripple has a whole count of 21 round the body, so it meets itself at the back.
      const r = 0.262 + 0.03 * t + 0.01 * Math.sin(around * 21 + y * 20);
      // Each strip takes 0.3 radians, about 0.081 at this radius, of which 0.054 is ribbon and the
      // rest is gap. An angle of 0.15 lies in the middle of a ribbon and gives -0.027; an angle of
      // 0 gives 0.0135, which is open air. The double remainder keeps the count right for negative
      // angles.
      const strip = Math.abs(((((around / 0.3) % 1) + 1) % 1) - 0.5) * 0.3 * 0.27 - 0.027;
      // The strip's number fixes its length, so each ribbon is cut straight. Strip 0 ends at 0.13,
      // strip 1 at about 0.173 and strip 2 at about 0.086; none comes below 0.08, which the box
      // allows for.
      const end = 0.13 + 0.05 * Math.sin(Math.floor(around / 0.3) * 2.1);
      // A thin shell crossed with the strips, then with the height. The top at 0.43 reaches above
      // the coat's hem, so no gap opens between them.
      return softMax(
        softMax(Math.abs(Math.hypot(x, z / 0.9) - r) * 0.85 - 0.0065, strip, 0.004),
        Math.max(end - y, y - 0.43),
        0.004,
      );
    },
    [-0.33, 0.06, -0.31],
    [0.33, 0.44, 0.31],
  );
  // The ribbons pick from this list by strip number. Strips run from -11 to 10, and adding 50
  // makes the index positive without shifting the order: strip 0 is madder, strip -1 cobalt. A
  // sixth colour would need the 5 and the 50 looked at again.
  const bright = [cloth(DYES.madder), cloth(DYES.turquoise), cloth(DYES.ochre), cloth(DYES.bone), cloth(DYES.cobalt)];
  const parts: Part[] = [
    { shape: creased(thicker(body.trunk, 0.012)), paint: deer, carry: body.carry.trunk },
    ...SIDES.flatMap((side): Part[] => [
      trousers(body, side, cloth(DYES.indigo), 0.26, 0.02),
      ...boot(skeleton, body, side, hide(DYES.walnut), 0.3, 1.3),
      { shape: body.arm[side], paint: deer, carry: body.carry.arm[side] },
      sleeve(skeleton, body, side, deer, 1.45, 0.024),
      cuff(skeleton, body, side, cloth(DYES.turquoise), 0.74, 0.98, 0.026),
    ]),
    {
      shape: skirt({
        top: waist + 0.02,
        hem: 0.385,
        waist: 0.152,
        flare: 0.268,
        oval: 0.9,
        folds: 7,
        depth: 0.01,
        filled: true,
      }),
      paint: deer,
      carry: hips,
    },
    {
      shape: ribbons,
      paint: { ...bright[0]!, over: (x, _y, z) => bright[(Math.floor(Math.atan2(x, z) / 0.3) + 50) % 5]! },
      carry: hips,
    },
    ...sash(skeleton, body, hips, cloth(DYES.madder), waist, 0.035, -0.2),
    {
      shape: creased(
        skirt({
          top: neck + 0.03,
          hem: neck - 0.14,
          waist: 0.085,
          flare: 0.225,
          oval: 0.78,
          folds: 6,
          depth: 0.01,
          filled: true,
          back: -0.01,
        }),
      ),
      paint: cloth(DYES.wool, {
        // A single row of stars, 0.08 apart and centred 0.095 below the neck joint. The 9 keeps
        // the remainder positive on the left side as well.
        over: (x, y, z) =>
          seljukStar(((Math.atan2(x, z) * 0.18 + 9) % 0.08) - 0.04, y - neck + 0.095, 0.024) < 0
            ? cloth(DYES.madder)
            : null,
      }),
      carry: carryShoulders(skeleton),
    },
    {
      shape: melt(
        0,
        ...[-0.1, -0.035, 0.035, 0.1].map((x) =>
          placed(
            turned(
              [0, 0, 0],
              [
                [0.022, -0.008],
                [0.02, 0.006],
              ],
              1,
              0.004,
            ),
            { turn: euler(80, 0, 0), at: [x, waist + 0.12 - 1.5 * x * x, 0.142 - 1.4 * x * x] },
          ),
        ),
      ),
      paint: COPPER,
      carry: body.carry.trunk,
    },
  ];
  // The face is given 1.12 as well, and the feather tips below repeat it; the three must agree.
  const put = onHead(skeleton, 1.12);
  const head = rigid(skeleton, "Head");
  /** Of an eagle owl, who sees the way at night. */
  const feathers = [-1, 0, 1].map((i): Part => {
    const long = 0.13 - 0.02 * Math.abs(i);
    // The tip's height is needed in figure space, hence the joint and the scale. For the middle
    // feather it is about 0.348 above the joint, while the feather ends at 0.392, so the last
    // stretch is dark.
    const tip = skeleton.sculptedJoint("Head")[1] + (0.22 + long * 0.7) * 1.12;
    return {
      shape: put(
        solidFeather([i * 0.022, 0.19, -0.07], [i * 0.04, 0.22 + long * 0.5, -0.085], [i * 0.065, 0.22 + long, -0.115]),
      ),
      paint: cloth(DYES.bone, { rough: 0.6, over: (_x, y) => (y > tip ? cloth(DYES.walnut) : null) }),
      carry: head,
    };
  });
  const hair = strands(DYES.darkHair);
  // Modelled on one side and mirrored by both. The braids come forward over the shoulders, so
  // their lower ends follow the chest and not the turning head.
  const braids = both(
    rope(
      [
        [0.082, 0.1, 0.02],
        [0.098, 0.02, 0.05],
        [0.09, -0.1, 0.1],
        [0.082, -0.22, 0.115],
      ],
      [0.018, 0.02, 0.019, 0.007],
    ),
  );
  const skinTight = hide(dye("#8b5a2c", "#e6c389", "#fff0cf"), { rough: 0.7 });
  // The hide faces away from him, the hand lies in the hollow behind it.
  const outwards = { turn: euler(0, 0, -90), at: [0.075, 0, 0] as Vec3 };
  // A flat round slab about the y axis, between two heights. The drum is built lying down in this
  // way, and outwards then tips its pieces on edge together.
  const disc = (radius: number, from: number, to: number): Shape =>
    turned(
      [0, 0, 0],
      [
        [radius, from],
        [radius, to],
      ],
      1,
      0.006,
    );
  // The inner slab is taken out from below and stops at 0.018, which leaves a skin about 0.017
  // thick and a rim of 0.023. It starts at -0.08, well past the rim, so the back is fully open.
  // The small star rises to 0.05, above the large one's 0.0465, and so stays visible on it.
  const drum = [
    { shape: placed(cut(disc(0.215, -0.035, 0.035), disc(0.192, -0.08, 0.018), 0.004), outwards), paint: skinTight },
    { shape: placed(ring([0, 0.03, 0], 0.216, 0.011), outwards), paint: hide(DYES.madder) },
    { shape: placed(starDisc(0.12, 0.04, 0.0465), outwards), paint: { ...SPIRIT, glow: 0.45 } },
    { shape: placed(starDisc(0.052, 0.04, 0.05), outwards), paint: cloth(DYES.madder) },
  ];
  // Face and fists name the same skin dye separately, so a new skin tone has to be set in both.
  return being(
    "path_drummer",
    skeleton,
    [
      { name: "body", parts, grain: 0.0088, triangles: 5800 },
      {
        name: "head",
        grain: 0.0054,
        triangles: 3200,
        sharpness: 1.4,
        parts: [
          ...face(skeleton, 1.12, {
            skin: bareSkin(dye("#83402a", "#c98655", "#f0b98a")),
            hair: DYES.darkHair,
            iris: DYES.turquoise,
            nose: 1,
            brows: 0.9,
            stern: 2,
          }),
          {
            shape: put(
              within(
                egg([0, 0.125, -0.01], [0.1, 0.112, 0.112]),
                {
                  // Hair stops at z = 0.05 to bare the face, and may come further forward above y
                  // = 0.1, where the cap covers it.
                  distance: (_x, y, z) => Math.max(z - 0.05 - Math.max(0, (y - 0.1) * 0.5), 0.02 - y),
                  box: { min: [-1, 0.01, -1], max: [1, 1, 0.12] },
                },
                0.012,
              ),
            ),
            paint: hair,
            carry: head,
          },
          { shape: put(egg([0, 0.168, -0.008], [0.104, 0.1, 0.114])), paint: cloth(DYES.madder), carry: head },
          {
            shape: put(braids),
            paint: hair,
            carry: blended(rigid(skeleton, "spine_02"), head, (_x, y) =>
              Math.min(1, Math.max(0, (y - neck + 0.06) * 8)),
            ),
          },
          ...feathers,
          {
            shape: put(textured(ring([0, 0.165, -0.004], 0.104, 0.031, 1.1), fleece, 0.012)),
            paint: cloth(DYES.walnut),
            carry: head,
          },
          { shape: put(egg([0, 0.166, 0.132], [0.02, 0.022, 0.012])), paint: { ...SPIRIT, glow: 0.6 }, carry: head },
        ],
      },
      ...fists(skeleton, body, bareSkin(dye("#83402a", "#c98655", "#f0b98a")), 1),
      held(skeleton, "l", drum, 1, "drum", 700),
      held(
        skeleton,
        "r",
        [
          { shape: limb([0, -0.06, 0], [0, 0.2, 0], 0.011, 0.012), paint: WOOD },
          { shape: textured(egg([0, 0.24, 0], [0.034, 0.05, 0.034]), fleece, 0.01), paint: cloth(DYES.madder) },
        ],
        1,
        "beater",
        220,
      ),
    ],
    TOWN_HEIGHT,
  );
}

/** An eight-pointed star lying flat between two heights. */
const starDisc = (radius: number, low: number, high: number): Shape => ({
  // The star's outline lies in x and z and is cut off at the two heights. The box takes radius as
  // the star's furthest reach.
  distance: (x, y, z) => Math.max(seljukStar(x, z, radius) * 0.9, low - y, y - high),
  box: { min: [-radius, low, -radius], max: [radius, high, radius] },
});

/**
 * Thickest in the middle and thin at both ends; the three radii belong to the three points in
 * order.
 */
const solidFeather = (a: Vec3, b: Vec3, c: Vec3): Shape => rope([a, b, c], [0.012, 0.026, 0.006]);
