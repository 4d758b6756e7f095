/**
 * The warrior's smaller outfits, for the levels between those in `warrior.ts`: a highland dancer, a madcap in a
 * leopard's skin, a turbaned captain.
 */

import type { Figure } from "../kit/file/figure";
import { cloth, DYES, dye, hide, metal, type Paint } from "../kit/paint/dyes";
import { kilim } from "../kit/paint/ornaments";
import { noise } from "../kit/paint/solid-noise";
import { rigid } from "../kit/rig/weights";
import { creased } from "../kit/sculpt/creases";
import type { Part } from "../kit/sculpt/sculpture";
import {
  ball,
  egg,
  layer,
  limb,
  melt,
  placed,
  ring,
  rope,
  type Shape,
  textured,
  thicker,
  turned,
  within,
} from "../kit/sculpt/shapes";
import { euler } from "../kit/vector";
import { bareSkin, hands, onHead, strands } from "./anatomy";
import { cuff, mail, pauldron, plates } from "./armour";
import { cape, carryShoulders, carrySkirt, skirt } from "./drape";
import { boot, fleece, sash, seat, sleeve, trousers, turban, vest, wraps } from "./garments";
import { SIDES } from "./human";
import { finish, HEAD, hemmed, MADDER_BORDER, mailHood, mirror, start, warriorHead } from "./warrior";

/**
 * Sculpts three warriors from shapes, paints and ties to the skeleton. A builder calls start
 * first, measures clothing from the waist and neck it returns, and lets skirt, seat and sash share
 * the carry from carrySkirt so that they move as one. Garments are laid over the body by
 * thickening its own trunk and limbs, and masks cut those thick layers into pelts and plates.
 * Headgear is written in the head's own space and moved by put, while paints see the finished
 * figure's coordinates. finish receives the pieces at the end.
 */
const COPPER = metal(DYES.copper);
const GOLD = metal(DYES.gold, { rough: 0.34 });
const IRON = metal(DYES.iron, { rough: 0.46, metal: 0.65 });

/** Level 10: an efe from the hills. Short trousers, a jacket stiff with cord, flowers round a tall cap. */
export function highlander(): Figure {
  const { skeleton, body, waist, neck } = start(1.22);
  const hips = carrySkirt(skeleton, body, waist);
  // Ochre cord on indigo, shared by the jacket's body and its sleeves.
  const corded = cloth(DYES.indigo, {
    over: (x, y, z) => {
      // Dropping the sign of x mirrors the pattern, so both halves of the jacket match.
      const a = Math.abs(x);
      // A sine inside a sine: the upright lines, set by x, sway as y changes and read as curling
      // cord.
      const curl = Math.sin(a * 62 + Math.sin(y * 58) * 1.7);
      // On the front, a full band reaches 0.075 from the middle, then cords fill 0.09 to 0.15
      // where the wave is near zero. At x = 0.1, y = 0 the wave is about -0.08, so it is ochre; at
      // x = 0.12 it is about 0.92, so it stays indigo.
      return (a < 0.075 && z > 0) || (a > 0.09 && a < 0.15 && z > 0 && Math.abs(curl) < 0.3) ? cloth(DYES.ochre) : null;
    },
  });
  // The trunk is one shape in two cloths, parted at the waist: bone for the shirt above, indigo
  // below to match the trousers and seat.
  const parts: Part[] = [
    {
      shape: body.trunk,
      paint: cloth(DYES.bone, { over: (_x, y) => (y < waist ? cloth(DYES.indigo) : null) }),
      carry: body.carry.trunk,
    },
    ...SIDES.flatMap((side): Part[] => [
      { shape: body.leg[side], paint: bareSkin(), carry: body.carry.leg[side] },
      trousers(body, side, cloth(DYES.indigo), 0.42, 0.05),
      wraps(body, side, cloth(DYES.madder), 0.11, 0.34),
      ...boot(skeleton, body, side, hide(DYES.leather), 0.13, 1.4),
      { shape: body.arm[side], paint: bareSkin(), carry: body.carry.arm[side] },
      sleeve(skeleton, body, side, cloth(DYES.bone), 1.3, 0.024),
      sleeve(skeleton, body, side, corded, 0.5, 0.034),
      cuff(skeleton, body, side, hide(DYES.leather), 0.42, 0.9, 0.012),
    ]),
    seat(hips, cloth(DYES.indigo)),
    vest(body, corded, waist + 0.035, neck + 0.01, 0.028, 0.035, 0.1),
    ...sash(
      skeleton,
      body,
      hips,
      cloth(DYES.madder, {
        // Slanted stripes that repeat every 0.05, with 0.012 of that in ochre. The second
        // remainder keeps negative sums in range: -0.01 becomes 0.04, which is madder.
        over: (x, y, z) => ((((y + x * 0.12 + z * 0.05) % 0.05) + 0.05) % 0.05 < 0.012 ? cloth(DYES.ochre) : null),
      }),
      waist - 0.005,
      0.075,
      0.24,
    ),
    // A long knife's hilt and two pistols' worth of pride in the sash.
    {
      shape: melt(
        0.006,
        limb([-0.03, waist + 0.02, 0.19], [0.055, waist + 0.12, 0.185], 0.014, 0.017),
        ball([0.066, waist + 0.13, 0.18], 0.024),
      ),
      paint: hide(DYES.bone),
      carry: body.carry.trunk,
    },
  ];
  const put = onHead(skeleton, HEAD);
  const carry = rigid(skeleton, "Head");
  // Nine flowers 0.42 radians apart, reaching about 96 degrees to either side, so the back of the
  // cap stays bare. The remainder is -1 for odd numbers left of zero and 1 for those on the right,
  // so odd flowers sit lower on one side and higher on the other.
  const flowers = [-4, -3, -2, -1, 0, 1, 2, 3, 4].map((i) =>
    ball([Math.sin(i * 0.42) * 0.122, 0.17 + 0.008 * (i % 2), Math.cos(i * 0.42) * 0.13 - 0.004], 0.016),
  );
  // The three turquoise rings differ in tilt and step up by 0.012, so they cross like wound cloth.
  // The flowers are melted into one shape and cannot have a paint apiece, so their colour changes
  // by strips of x; the added 9 keeps that count positive. The lock of hair starts inside the cap
  // and hangs down the back.
  const cap: Part[] = [
    {
      shape: put(
        placed(
          turned(
            [0, 0, 0],
            [
              [0.1, 0],
              [0.097, 0.07],
              [0.086, 0.13],
              [0.05, 0.15],
            ],
            1.1,
            0.008,
          ),
          { turn: euler(-6, 0, 5), at: [0, 0.15, -0.004] },
        ),
      ),
      paint: cloth(DYES.madder),
      carry,
    },
    {
      shape: put(
        melt(
          0.004,
          ...[0, 1, 2].map((i) =>
            placed(ring([0, 0, 0], 0.107, 0.0175, 1.12), {
              turn: euler(5 + i * 3, 0, -6 + i * 6),
              at: [0, 0.155 + i * 0.012, -0.004],
            }),
          ),
        ),
      ),
      paint: cloth(DYES.turquoise),
      carry,
    },
    {
      shape: put(melt(0, ...flowers)),
      paint: { ...cloth(DYES.madder), over: (x) => (Math.floor((x + 9) / 0.045) % 2 ? cloth(DYES.ochre) : null) },
      carry,
    },
    {
      shape: put(
        melt(
          0.01,
          rope(
            [
              [0.02, 0.3, -0.05],
              [0.07, 0.25, -0.12],
              [0.075, 0.13, -0.145],
              [0.07, 0.03, -0.14],
            ],
            [0.014, 0.02, 0.022, 0.014],
          ),
        ),
      ),
      paint: strands(DYES.indigo, 240),
      carry,
    },
  ];
  return finish("highlander", skeleton, [
    { name: "body", parts, grain: 0.0085, triangles: 5800 },
    { name: "head", parts: [...warriorHead(skeleton, 1.1), ...cap], grain: 0.005, triangles: 3000, sharpness: 1.6 },
    ...hands(skeleton, body, bareSkin()),
  ]);
}

/** Level 20: a deli of the vanguard: eagle feathers, a leopard over the shoulder, no plan. */
export function madcap(): Figure {
  const { skeleton, body, waist, neck } = start(1.26);
  const hips = carrySkirt(skeleton, body, waist);
  const hem = 0.47;
  // The later entries replace the ground, figure and heart of the shared border and leave the rest
  // as it is. Trunk and skirt both wear this paint, so the coat reads as one garment.
  const coat = hemmed(cloth(DYES.pine), hem, 0.065, 0.23, {
    ...MADDER_BORDER,
    ground: cloth(DYES.pine),
    figure: cloth(DYES.saffron),
    heart: cloth(DYES.madder),
  });
  // Used for the pelt, the shoulder piece and the fur of the hat, so they look cut from one skin.
  const leopard: Paint = hide(dye("#8a5218", "#dca14a", "#ffe0a0"), {
    rough: 0.9,
    over: (x, y, z) => {
      const n = noise(x * 27, y * 27, z * 27);
      // Only a middle band of the noise is dark. Above 0.62 the gold comes back, which leaves the
      // larger spots hollow like a leopard's: 0.5 is dark, 0.7 is gold.
      return n > 0.34 && n < 0.62 ? hide(dye("#22120c", "#4b2a18", "#7d5030"), { rough: 0.9 }) : null;
    },
  });
  // A mask, not a body of its own: a slanted band that crosses the middle at neck - 0.16 and
  // reaches neck height at x = 0.18, where the shoulder piece sits. 0.74 and 0.67 make a direction
  // of length one, so 0.098 is a true half width, with a wavy edge. Without z it runs over chest
  // and back alike. The last term ends it just above the waist, and the wide box leaves the
  // trimming to the trunk.
  const pelt: Shape = {
    distance: (x, y) =>
      Math.max(Math.abs((y - neck + 0.16) * 0.74 - x * 0.67) - 0.098 - 0.012 * Math.cos(y * 46), waist + 0.01 - y),
    box: { min: [-9, waist, -9], max: [9, 9, 9] },
  };
  // The pelt is the trunk thickened by 0.028 and cut by the mask, so it hugs the chest and moves
  // with it. The piece on the shoulder is separate because it has to follow the shoulders.
  const parts: Part[] = [
    { shape: creased(body.trunk), paint: coat, carry: body.carry.trunk },
    ...SIDES.flatMap((side): Part[] => [
      trousers(body, side, cloth(DYES.wine)),
      ...boot(skeleton, body, side, hide(DYES.ochre), 0.33, 1.2),
      { shape: body.arm[side], paint: bareSkin(), carry: body.carry.arm[side] },
      sleeve(skeleton, body, side, cloth(DYES.pine), 0.9, 0.018),
      cuff(skeleton, body, side, hide(DYES.leather), 0.26, 0.94, 0.016),
      cuff(skeleton, body, side, COPPER, 0.5, 0.7, 0.021),
    ]),
    seat(hips, cloth(DYES.wine)),
    {
      shape: skirt({
        top: waist + 0.02,
        hem,
        waist: 0.16,
        flare: 0.265,
        oval: 0.84,
        folds: 8,
        depth: 0.016,
        open: 0.2,
      }),
      paint: coat,
      carry: hips,
    },
    {
      shape: textured(within(thicker(body.trunk, 0.028), pelt, 0.014), (x, y, z) => 0.5 * fleece(x, y, z), 0.006),
      paint: leopard,
      carry: body.carry.trunk,
    },
    {
      shape: textured(
        melt(
          0.04,
          egg([0.175, neck - 0.005, 0], [0.105, 0.075, 0.112]),
          egg([0.21, neck - 0.085, 0.055], [0.05, 0.06, 0.05]),
        ),
        (x, y, z) => 0.5 * fleece(x, y, z),
        0.006,
      ),
      paint: leopard,
      carry: carryShoulders(skeleton),
    },
    ...pauldron(skeleton, body, "r", COPPER, 1, 1, hide(DYES.walnut)),
    ...sash(skeleton, body, hips, cloth(DYES.saffron), waist, 0.05, -0.2),
    { shape: body.neck, paint: bareSkin(), carry: body.carry.trunk, melt: 0.02 },
  ];
  const put = onHead(skeleton, HEAD);
  const carry = rigid(skeleton, "Head");
  // Paint sees the figure's coordinates, so the feathers' dark ends are measured up from the head
  // joint.
  const top = skeleton.sculptedJoint("Head")[1];
  // One eagle feather, thickest in the middle and swept back. Side is 1 or -1 and mirrors it, and
  // lean carries the tip outwards. The root at 0.18 lies inside the cap, which hides it.
  const plume = (side: number, lean: number, high: number): Shape =>
    rope(
      [
        [side * 0.07, 0.18, -0.03],
        [side * (0.09 + lean * 0.4), 0.2 + high * 0.55, -0.05],
        [side * (0.08 + lean), 0.18 + high, -0.1],
      ],
      [0.013, 0.028, 0.005],
    );
  const hat: Part[] = [
    {
      shape: put(melt(0.004, plume(1, 0.06, 0.27), plume(1, 0.13, 0.2), plume(-1, 0.06, 0.27), plume(-1, 0.13, 0.2))),
      paint: cloth(DYES.bone, {
        rough: 0.6,
        // Dark above a fixed height, and below that in thin bars. The wave repeats about every
        // 0.048 and passes 0.86 for a sixth of that, so a bar is roughly 0.008 high.
        over: (_x, y) => (y > top + 0.4 || Math.sin(y * 130) > 0.86 ? cloth(DYES.walnut) : null),
      }),
      carry,
    },
    {
      shape: put(
        turned(
          [0, 0, -0.004],
          [
            [0.107, 0.145],
            [0.106, 0.19],
            [0.09, 0.235],
            [0.05, 0.262],
          ],
          1.1,
          0.007,
        ),
      ),
      paint: hide(DYES.madder),
      carry,
    },
    { shape: put(textured(ring([0, 0.158, -0.004], 0.108, 0.029, 1.1), fleece, 0.01)), paint: leopard, carry },
  ];
  return finish("madcap", skeleton, [
    { name: "body", parts, grain: 0.0085, triangles: 6000 },
    { name: "head", parts: [...warriorHead(skeleton, 1.3), ...hat], grain: 0.005, triangles: 3300, sharpness: 1.6 },
    ...hands(skeleton, body, bareSkin()),
  ]);
}

/** Level 50: a captain of the border forts, steel under a turban as wide as his shield is round. */
export function fortCaptain(): Figure {
  const { skeleton, body, waist, neck } = start(1.3);
  const hips = carrySkirt(skeleton, body, waist);
  const hem = 0.38;
  // Serves the coat here and the cape at the end, where the ground is changed to wine.
  const border = {
    ground: cloth(DYES.turquoise),
    figure: cloth(DYES.bone),
    heart: cloth(DYES.madder),
    line: metal(DYES.gold, { rough: 0.5 }),
  };
  const coat = hemmed(cloth(DYES.turquoise), hem, 0.08, 0.25, border);
  const steel = plates(IRON, cloth(DYES.wine), 0.06, 0.07);
  // The greave is the leg thickened by 0.03 and cut: above 0.14, in front of z = 0.006, and below
  // a top edge that climbs forwards, to 0.37 at z = 0.05. Its own distance replaces that of layer,
  // but the box of layer is kept, so the new limits must stay between 0.13 and 0.42.
  const parts: Part[] = [
    { shape: body.trunk, paint: coat, carry: body.carry.trunk },
    ...SIDES.flatMap((side): Part[] => [
      trousers(body, side, cloth(DYES.bone)),
      ...boot(skeleton, body, side, hide(DYES.madder), 0.34, 1.1),
      {
        shape: within(
          thicker(body.leg[side], 0.03),
          { ...layer(0.13, 0.42), distance: (_x, y, z) => Math.max(0.14 - y, y - 0.35 - 0.4 * z, 0.006 - z) },
          0.01,
        ),
        paint: IRON,
        carry: body.carry.leg[side],
      },
      { shape: body.arm[side], paint: cloth(DYES.turquoise), carry: body.carry.arm[side] },
      sleeve(skeleton, body, side, cloth(DYES.turquoise), 1.4, 0.017),
      cuff(skeleton, body, side, IRON, 0.22, 0.98, 0.022),
      cuff(skeleton, body, side, GOLD, 0.84, 0.96, 0.027),
      ...pauldron(skeleton, body, side, IRON, 1.2, 2, GOLD),
    ]),
    seat(hips, cloth(DYES.bone)),
    {
      shape: skirt({
        top: waist + 0.02,
        hem,
        waist: 0.162,
        flare: 0.29,
        oval: 0.84,
        folds: 8,
        depth: 0.018,
        open: 0.22,
      }),
      paint: coat,
      carry: hips,
    },
    vest(body, mail(DYES.iron), waist - 0.02, neck, 0.024),
    {
      shape: within(
        thicker(body.trunk, 0.036),
        {
          ...layer(waist + 0.05, neck - 0.07),
          // Cuts the plates to a panel 0.27 wide. With no z in the test it stands on both chest
          // and back. The limits lie just inside the box taken from layer, so move the two
          // together.
          distance: (x, y) => Math.max(waist + 0.055 - y, y - neck + 0.08, Math.abs(x) - 0.135),
        },
        0.012,
      ),
      paint: steel,
      carry: body.carry.trunk,
    },
    ...sash(skeleton, body, hips, cloth(DYES.madder), waist, 0.05, 0.22),
    ...mirror(skeleton, body, 0.078, GOLD, metal(DYES.copper, { rough: 0.3 })),
    { shape: body.neck, paint: mail(DYES.iron), carry: body.carry.trunk },
  ];
  const put = onHead(skeleton, HEAD);
  const carry = rigid(skeleton, "Head");
  // Springs from the top of the jewel set at the front of the turban, then curls back as z falls
  // from 0.13 to 0.05. It is thin at the root, full in the middle and pointed at the end.
  const aigrette = rope(
    [
      [0.03, 0.24, 0.13],
      [0.036, 0.31, 0.125],
      [0.05, 0.37, 0.09],
      [0.062, 0.39, 0.05],
    ],
    [0.008, 0.02, 0.021, 0.005],
  );
  // The helmet's profile narrows to a spike at 0.375, well above the turban centred on 0.192, so
  // steel shows at the crown while the cloth hides the rim.
  const helmet: Part[] = [
    {
      shape: put(
        turned(
          [0, 0, -0.004],
          [
            [0.1, 0.16],
            [0.096, 0.24],
            [0.066, 0.29],
            [0.026, 0.325],
            [0.008, 0.375],
          ],
          1.1,
          0.006,
        ),
      ),
      paint: IRON,
      carry,
    },
    { shape: put(turban([0, 0.192, -0.006], [0.152, 0.06, 0.158], 4.6)), paint: cloth(DYES.bone), carry },
    { shape: put(mailHood), paint: mail(DYES.iron), carry },
    {
      shape: put(egg([0.03, 0.212, 0.15], [0.02, 0.026, 0.012])),
      paint: metal(DYES.madder, { rough: 0.2, metal: 0.1 }),
      carry,
    },
    { shape: put(aigrette), paint: strands(DYES.madder, 200), carry },
  ];
  return finish("fort_captain", skeleton, [
    { name: "body", parts, grain: 0.0085, triangles: 6800 },
    { name: "head", parts: [...warriorHead(skeleton, 1.2), ...helmet], grain: 0.005, triangles: 3200, sharpness: 1.5 },
    ...hands(skeleton, body, hide(DYES.leather)),
    cape(
      skeleton,
      cloth(DYES.wine, {
        // The pattern is 0.1 high and starts at 0.5, the same height the cape is given below, so
        // it fills the bottom edge exactly. Plain x serves in place of an angle because the cape
        // hangs behind the body and does not go round it.
        over: (x, y) => (y < 0.6 ? kilim({ ...border, ground: cloth(DYES.wine) }, x, y - 0.5, 0.1) : null),
      }),
      0.5,
      [0.165, 0.24],
      6,
      0.07,
    ),
  ]);
}
