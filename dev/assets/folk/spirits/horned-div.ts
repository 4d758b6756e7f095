/** A div of the old painters: spotted, gilded at wrists and ankles, with the wings of a bat. */

import { onHead, strands } from "../../bodies/anatomy";
import { cuff } from "../../bodies/armour";
import { carrySkirt, skirt } from "../../bodies/drape";
import { sash } from "../../bodies/garments";
import { SIDES } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, type Dye, dye, hide, type Paint } from "../../kit/paint/dyes";
import { kilim } from "../../kit/paint/ornaments";
import { noise } from "../../kit/paint/solid-noise";
import type { Skeleton } from "../../kit/rig/skeleton";
import { blended, type Carry, rigid } from "../../kit/rig/weights";
import type { Part, Piece } from "../../kit/sculpt/sculpture";
import { melt, placed, ring, rope, softMax, solid } from "../../kit/sculpt/shapes";
import { add, clamp, euler, lerp, smoothstep, type Vec3 } from "../../kit/vector";
import { being, beingSkeleton, both, brawny, fists, GOLD, limbsOf } from "../beings";
import { EMBER, horny, ogreHead } from "../heads";

/**
 * Builds a broad, horned and winged figure from a bare body, a kilt, gold rings and a head, with
 * the wings as a piece of their own. One spotted skin covers limbs, head and fists. Everything
 * two-sided in the wings is modelled on the +x side and mirrored at the end. The wing web is a
 * thin curved sheet cut by a flat outline, and its bones are laid through the same points, so both
 * must be moved together.
 */
export function hornedDiv(): Figure {
  const skeleton = beingSkeleton({
    shoulders: 0.232,
    trunk: 0.46,
    arm: 0.52,
    legs: 1.02,
    stride: 1.1,
    stoop: [0, -0.04, 0.06],
  });
  const body = brawny(skeleton, { chest: 1.3, belly: 0.95, upperArm: 1.2, forearm: 1.3, thigh: 1.12, shin: 1.05 });
  const waist = skeleton.sculptedJoint("spine_01")[1] - 0.02;
  const neck = skeleton.sculptedJoint("neck_01")[1];
  const hips = carrySkirt(skeleton, body, waist, 0.1);
  // spotted is a const declared further down, which works because this function body runs only
  // after the module has finished loading.
  const skin = spotted(dye("#4f1a1c", "#b4553c", "#eea36d"), dye("#3a1220", "#84303a", "#b8584a"));
  const border = { ground: cloth(DYES.turquoise), figure: GOLD, heart: cloth(DYES.madder), line: GOLD };
  const kilt = cloth(DYES.turquoise, {
    over: (x, y, z) => (y < 0.55 ? kilim(border, Math.atan2(x, z) * 0.22, y - 0.46, 0.08) : null),
  });
  const parts: Part[] = [
    ...limbsOf(skeleton, body, skin, horny(), 1.12),
    ...SIDES.flatMap((side): Part[] => {
      // The anklet is placed from the foot joint, 0.03 above it, so it stays on the leg when the
      // proportions change.
      const [x, y, z] = skeleton.sculptedJoint(`foot_${side}`);
      return [
        cuff(skeleton, body, side, GOLD, 0.72, 0.96, 0.014),
        {
          shape: placed(ring([0, 0, 0], 0.062, 0.014), { turn: euler(6, 0, 0), at: [x, y + 0.03, z - 0.004] }),
          paint: GOLD,
          carry: body.carry.leg[side],
        },
      ];
    }),
    {
      shape: skirt({
        top: waist + 0.02,
        hem: 0.46,
        waist: 0.156,
        flare: 0.25,
        oval: 0.86,
        folds: 8,
        depth: 0.016,
        open: 0.16,
        lift: -0.05,
      }),
      paint: kilt,
      carry: hips,
    },
    ...sash(skeleton, body, hips, cloth(DYES.saffron), waist, 0.045, 0.24),
    {
      shape: placed(ring([0, 0, 0], 0.098, 0.014, 0.9), { turn: euler(20, 0, 0), at: [0, neck - 0.025, 0.012] }),
      paint: GOLD,
      carry: body.carry.trunk,
    },
  ];
  const put = onHead(skeleton, 1.16);
  const head = rigid(skeleton, "Head");
  // One horn, on the +x side, curving out and up and then back. points and radii run in parallel,
  // one radius for each point, so they must stay the same length.
  const horn = {
    points: [
      [0.056, 0.18, 0.04],
      [0.115, 0.235, 0.05],
      [0.15, 0.31, 0.01],
      [0.12, 0.385, -0.04],
    ] as Vec3[],
    radii: [0.028, 0.025, 0.017, 0.003],
    paint: horny(dye("#4d2c18", "#c79a5c", "#fff0c4")),
  };
  // Three strands that spread as they fall: the outer ones start 0.05 from the middle and are
  // 0.075 away behind the head.
  const mane = melt(
    0.012,
    ...[-0.05, 0, 0.05].map((x) =>
      rope(
        [
          [x, 0.21, -0.01],
          [x * 1.3, 0.22, -0.09],
          [x * 1.5, 0.12, -0.16],
          [x * 1.4, 0.02, -0.15],
        ],
        [0.024, 0.034, 0.03, 0.005],
      ),
    ),
  );
  return being("horned_div", skeleton, [
    { name: "body", parts, grain: 0.0088, triangles: 5000 },
    {
      name: "head",
      grain: 0.0056,
      triangles: 2500,
      sharpness: 1.4,
      parts: [
        ...ogreHead(skeleton, 1.16, { skin, eye: EMBER, jaw: 1.05, tusks: 1, ears: 1.15, nose: 1.1, horns: horn }),
        { shape: put(mane), paint: strands(DYES.darkHair, 160), carry: head },
        {
          shape: put(
            rope(
              [
                [0, -0.03, 0.095],
                [0, -0.08, 0.11],
                [0.01, -0.125, 0.13],
              ],
              [0.02, 0.016, 0.003],
            ),
          ),
          paint: strands(DYES.darkHair, 160),
          carry: head,
        },
      ],
    },
    wings(skeleton, neck, dye("#35121c", "#7c2a34", "#c9694a"), horny()),
    ...fists(skeleton, body, skin, 1.22),
  ]);
}

/** A skin with darker spots, as old painters gave to demons. */
const spotted = (ground: Dye, spots: Dye, every = 19): Paint =>
  hide(ground, {
    over: (x, y, z) => {
      const n = noise(x * every, y * every, z * every);
      // A higher limit gives fewer and smaller spots, and a larger every packs them closer
      // together.
      return n > 0.56 ? hide(spots) : null;
    },
  });

/** Half-spread wings behind the shoulders, a thin skin between three fingers. */
function wings(skeleton: Skeleton, neck: number, web: Dye, bone: Paint): Piece {
  const root: Vec3 = [0.06, neck - 0.1, -0.12];
  const wrist: Vec3 = [0.36, neck + 0.2, -0.24];
  const ends: Vec3[] = [
    [0.66, neck + 0.02, -0.3],
    [0.56, neck - 0.26, -0.3],
    [0.36, neck - 0.42, -0.27],
    [0.1, neck - 0.4, -0.18],
  ];
  // The fourth end gets no finger: it is the corner where the web comes back to the body.
  const fingers = ends
    .slice(0, 3)
    .map((end) =>
      rope(
        [
          wrist,
          [lerp(wrist[0], end[0], 0.5) + 0.03, lerp(wrist[1], end[1], 0.5) + 0.03, lerp(wrist[2], end[2], 0.5) - 0.02],
          end,
        ],
        [0.015, 0.011, 0.004],
      ),
    );
  const arm = rope([root, [0.2, neck, -0.2], wrist], [0.028, 0.022, 0.018]);
  // The web fills the outline between the fingers, and hangs a little between them.
  const outline: Vec3[] = [
    root,
    wrist,
    ends[0]!,
    [0.56, neck - 0.1, 0],
    ends[1]!,
    [0.42, neck - 0.28, 0],
    ends[2]!,
    [0.22, neck - 0.33, 0],
    ends[3]!,
  ];
  // Signed distance to the outline seen from the front, negative inside. It joins two answers from
  // one walk along the edges: how near the closest edge is, and whether a ray crosses the outline
  // an odd number of times. The depth of the outline's points is ignored, which is why some of
  // them carry a plain 0.
  const flat = (x: number, y: number): number => {
    let inside = false;
    let near = Infinity;
    // j trails i by one and starts at the last point, so the closing edge from there back to the
    // root is included.
    for (let i = 0, j = outline.length - 1; i < outline.length; j = i++) {
      const [ax, ay] = outline[i]!,
        [bx, by] = outline[j]!;
      // The nearest place along the edge, held between its two ends. Two equal points in a row
      // would divide zero by zero, so the outline must not repeat a point.
      const t = clamp(((x - ax) * (bx - ax) + (y - ay) * (by - ay)) / ((bx - ax) ** 2 + (by - ay) ** 2));
      near = Math.min(near, Math.hypot(x - ax - (bx - ax) * t, y - ay - (by - ay) * t));
      // An edge counts only if its ends lie on different sides of y, which also means by - ay is
      // not zero in the division. Using > for both ends counts a shared corner once.
      if (ay > y !== by > y && x < ((bx - ax) * (y - ay)) / (by - ay) + ax) inside = !inside;
    }
    return inside ? -near : near;
  };
  // The sheet's middle runs back from z = -0.13 to about -0.3 at x = 0.5 and stays there, which
  // meets the finger ends at -0.3; the sine adds ripples of 0.02. It is about 0.018 thick. softMax
  // keeps what is both in the sheet and in the outline, with a rounded rim. The box leaves 0.04
  // above and below the outline.
  const sheet = solid(
    (x, y, z) =>
      softMax(
        Math.abs(z + 0.13 + 0.34 * Math.min(x, 0.5) - 0.02 * Math.sin(x * 22 + y * 8)) * 0.85 - 0.0075,
        flat(x, y),
        0.006,
      ),
    [0, neck - 0.46, -0.36],
    [0.7, neck + 0.24, -0.08],
  );
  // Near the spine the wing follows spine_02, and outward it passes to the clavicle of its own
  // side, up to 0.8. At |x| = 0.175 the share is 0.4. The sudden change of side at x = 0 does no
  // harm, because the clavicles have no weight within 0.05 of the middle.
  const carry: Carry = blended(
    rigid(skeleton, "spine_02"),
    blended(rigid(skeleton, "clavicle_r"), rigid(skeleton, "clavicle_l"), (x) => (x > 0 ? 1 : 0)),
    (x) => smoothstep(0.05, 0.3, Math.abs(x)) * 0.8,
  );
  const skin: Paint = hide(web, {
    rough: 0.55,
    // Dark veins fan out from the wrist, 16 to a full turn, each taking about a seventh of its
    // spacing. Math.abs gives both wings the same veins.
    over: (x, y) =>
      Math.sin(Math.atan2(y - neck - 0.2, Math.abs(x) - 0.36) * 16) > 0.9
        ? hide(dye("#2a0e18", "#5e1f2c", "#934239"))
        : null,
  });
  // Web, bones and the claw at the wrist use the same carry, so they bend together and the web
  // does not come away from its fingers.
  return {
    name: "wings",
    whole: true,
    grain: 0.0085,
    triangles: 1300,
    sharpness: 0.8,
    parts: [
      { shape: both(sheet), paint: skin, carry },
      { shape: both(melt(0.006, arm, ...fingers)), paint: hide(web), carry, melt: 0.01 },
      {
        shape: both(
          rope([wrist, add(wrist, [0.02, 0.05, 0.01]), add(wrist, [0.05, 0.08, 0.03])], [0.016, 0.011, 0.002]),
        ),
        paint: bone,
        carry,
      },
    ],
  };
}
