/** What grows below the knee. Few leaves, large, each with a gesture of its own. */

import { mulberry32 } from "#shared/random/rng";
import { emptyPart } from "../../kit/joinery/crown";
import { type FrondOptions, growFronds } from "../../kit/joinery/fronds";
import type { LeafLook } from "../../kit/joinery/leaf-sheet";
import { plate, pole, profile, rod, turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { bark, dyed, type Substance } from "../../kit/joinery/substances";
import { type Ramp, ramp } from "../../kit/paint/palette";
import { between } from "../../kit/random";
import type { Vec3 } from "../../kit/vector";
import type { Model } from "../model";
import { CARDS_DRAWN_WITH } from "./leaf-cards";

const BRACKEN = ramp("1f331f 304b24 4d6728 6f7d33 8f8b41 a1995a");
const STEM = dyed(ramp("33451f 5f7a30 9aa84c"));

interface Fern {
  name: string;
  whorls: readonly Partial<FrondOptions>[];
  /** Young leaves, still rolled up like the scroll of a fiddle. */
  fiddles: number;
  leaf: Partial<LeafLook>;
}

const FERNS: readonly Fern[] = [
  {
    name: "fern_a",
    whorls: [
      { count: 9, length: 1.1, width: 0.62, rise: 0.95, end: -0.8, light: 2 },
      { count: 7, length: 0.92, width: 0.54, rise: 1.3, end: -0.3, light: 0.6, start: 0.4 },
    ],
    fiddles: 0,
    leaf: {},
  },
  {
    name: "fern_c",
    whorls: [{ count: 9, length: 0.86, width: 0.46, rise: 1.15, end: -0.6, light: 1.3 }],
    fiddles: 4,
    leaf: {},
  },
  {
    name: "fern_d",
    whorls: [
      { count: 7, length: 0.62, width: 0.4, rise: 0.6, end: -0.5, light: 1.8 },
      { count: 4, length: 0.5, width: 0.34, rise: 1.1, end: 0, light: 0.4, start: 0.5 },
    ],
    fiddles: 1,
    leaf: { width: 0.17, length: 0.32, count: 40 },
  },
];

const fernSheet = (change: Partial<LeafLook>): LeafLook => ({
  leaves: BRACKEN,
  size: 512,
  count: 60,
  length: 0.36,
  width: 0.15,
  form: "frond",
  drawnWith: CARDS_DRAWN_WITH,
  seed: 81,
  ...change,
});

function fiddle(turn: number, height: number): Solid {
  const out: Vec3 = [Math.cos(turn), 0, Math.sin(turn)];
  const curl = Array.from({ length: 6 }, (_, i) => {
    const angle = i * 1.05;
    const reach = height * 0.15 * (1 - i * 0.13);
    const away = 0.14 + height * 0.14 + Math.sin(angle - Math.PI / 2) * reach;
    return {
      at: [out[0] * away, height + Math.cos(angle - Math.PI / 2) * reach, out[2] * away] as Vec3,
      girth: 0.9 - i * 0.1,
    };
  });
  return pole([{ at: [out[0] * 0.05, 0, out[2] * 0.05], girth: 1 }, ...curl], 0.026, 4, STEM, null);
}

const FERN_MODELS: readonly Model[] = FERNS.map(({ name, whorls, fiddles, leaf }, kind) => ({
  path: `polyhaven/${name}`,
  texels: 64,
  material: "stems",
  build: (sparse) => {
    const part = emptyPart("leafcards_fern");
    whorls.forEach((whorl, i) => {
      growFronds(part, {
        at: [0, 0.06, 0],
        count: 8,
        length: 0.8,
        width: 0.4,
        rise: 1,
        end: -0.5,
        light: 1,
        bends: sparse ? 2 : 4,
        seed: 5 + i + kind * 3,
        ...whorl,
      });
    });
    return {
      solids: sparse
        ? []
        : Array.from({ length: fiddles }, (_, i) => fiddle(i * 2.1 + kind, between(mulberry32(i + 3), 0.42, 0.62))),
      leaves: { part, sheet: fernSheet(leaf) },
    };
  },
}));

const TULIP = [
  ramp("4d0f1a 96202a d1452f f58a4e ffd08a"),
  ramp("7a3d12 c4801f f0b83c ffe28a"),
  ramp("571335 9c2f57 d86a7c f7b7a6"),
];
const CORNFLOWER = ramp("14244a 2c5796 5a94c8 b4dcea");
const RAYS = Array.from({ length: 14 }, (_, i) => {
  const reach = i % 2 === 0 ? 0.15 : 0.08;
  return [Math.sin((i / 7) * Math.PI) * reach, Math.cos((i / 7) * Math.PI) * reach] as const;
});
const HEART = dyed(ramp("1d1420 3a2434 5d4040"));

/** One bloom on its bent stem: a cup of six petals, or a flat star. */
function bloom(foot: Vec3, height: number, lean: Vec3, size: number, petals: Substance, flat: boolean): Solid[] {
  const top: Vec3 = [foot[0] + lean[0], height, foot[2] + lean[2]];
  const head = flat
    ? place(plate(RAYS, 0.012, -0.03, petals), { pitch: -Math.PI / 2, at: [0, 0.04, 0] })
    : turned(profile("0.02 -0.01, 0.08 0.02, 0.1 0.09, 0.088 0.17, 0.05 0.235, 0 0.2"), 6, petals);
  return [
    pole(
      [
        { at: [foot[0], -0.02, foot[2]], girth: 1.2 },
        { at: [foot[0] + lean[0] * 0.3, height * 0.55, foot[2] + lean[2] * 0.3], girth: 1 },
        { at: top, girth: 0.8 },
      ],
      0.016,
      3,
      STEM,
      null,
    ),
    place(head, { at: top, scale: size, roll: -lean[0] * 2.2, pitch: lean[2] * 2.2 + (flat ? 0.35 : 0) }),
    ...(flat ? [place(turned(profile("0.045 0.03, 0.035 0.07, 0 0.08"), 5, HEART), { at: top, scale: size })] : []),
  ];
}

/** Tulips, as on the tiles, with a few cornflowers at their feet. */
const FLOWERS: Model = {
  path: "polyhaven/flowers",
  texels: 256,
  material: "petals",
  build: (sparse) => {
    const random = mulberry32(4);
    const part = emptyPart("leafcards_flowers");
    const solids = Array.from({ length: sparse ? 6 : 11 }, (_, i) => {
      const turn = i * 2.4;
      const out = 0.1 + 0.42 * Math.sqrt(i / 11);
      const foot: Vec3 = [Math.cos(turn) * out, 0, Math.sin(turn) * out];
      const flat = i % 4 === 3;
      return bloom(
        foot,
        flat ? between(random, 0.3, 0.42) : between(random, 0.62, 0.86) - out * 0.3,
        [foot[0] * 0.3, 0, foot[2] * 0.3],
        between(random, 1.05, 1.35),
        dyed(flat ? CORNFLOWER : (TULIP[i % 5 === 1 ? 1 : i % 5 === 4 ? 2 : 0] as Ramp)),
        flat,
      );
    }).flat();
    for (const [i, at] of (
      [
        [0, 0.02, 0],
        [0.3, 0.02, 0.16],
        [-0.26, 0.02, 0.2],
        [0.02, 0.02, -0.32],
      ] as const
    ).entries())
      growFronds(part, {
        at,
        count: 5,
        length: 0.46,
        width: 0.26,
        rise: 1.25,
        end: 0.1,
        light: 1.2,
        bends: sparse ? 1 : 2,
        seed: i + 9,
        start: i,
      });
    return {
      solids,
      leaves: {
        part,
        sheet: fernSheet({
          form: "fan",
          leaves: ramp("24402c 3f6a3c 6f9350 a9b768 dcd896"),
          count: 5,
          length: 0.92,
          width: 0.2,
        }),
      },
    };
  },
};

/** What the wind has broken off: a few forked twigs across each other. */
const BRANCHES: Model = {
  path: "polyhaven/branches",
  texels: 256,
  material: "deadwood",
  build: (sparse) => {
    const random = mulberry32(6);
    const wood = bark("3f302c 6f5a4a a08970 d2bd98");
    const twig = (at: Vec3, turn: number, length: number, lift: number): Solid[] => {
      const [x, z] = [Math.cos(turn), Math.sin(turn)];
      const point = (share: number, up: number, aside = 0): Vec3 => [
        at[0] + x * length * (share - 0.5) - z * aside,
        0.06 + up,
        at[2] + z * length * (share - 0.5) + x * aside,
      ];
      const line = [
        { at: point(0, 0), girth: 1 },
        { at: point(0.35, lift * 0.5, 0.07), girth: 0.85 },
        { at: point(0.7, lift, -0.03), girth: 0.6 },
        { at: point(1, lift * 0.7, 0.1), girth: 0.2 },
      ];
      if (sparse)
        return [
          pole(
            line.filter((_, i) => i !== 1),
            0.055,
            4,
            wood,
            null,
          ),
        ];
      return [
        pole(line, 0.055, 5, wood),
        rod(point(0.36, lift * 0.5, 0.07), point(0.66, lift + 0.24, 0.34), 0.026, 4, wood, null),
        rod(point(0.68, lift, -0.03), point(0.92, lift + 0.2, -0.3), 0.02, 3, wood, null),
      ];
    };
    return {
      solids: Array.from({ length: 6 }, (_, i) =>
        twig(
          [between(random, -0.3, 0.3), 0, between(random, -0.3, 0.3)],
          i * 1.1 + random(),
          between(random, 1, 1.7),
          0.05 + i * 0.045,
        ),
      ).flat(),
    };
  },
};

export const LOW_PLANTS: readonly Model[] = [...FERN_MODELS, FLOWERS, BRANCHES];
