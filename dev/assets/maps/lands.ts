/** The colours in which each land is painted on its map. */

import type { BiomeId } from "#shared/protocol/words";
import { type Ramp, ramp } from "../kit/paint/palette";

export interface LandColours {
  /** Shaded slopes to sunny ones. */
  ground: Ramp;
  /** Lies over the ground in broad patches. */
  patches: Ramp;
  road: Ramp;
  /** Shade and light of the crowns of trees. */
  crown: readonly [dark: string, light: string];
  stone: readonly [dark: string, light: string];
}

const EARTH = ramp("4a3422 7d5b38 b08a58 d8b987");

export const LANDS: Readonly<Record<BiomeId, LandColours>> = {
  ova: {
    ground: ramp("2f4426 55702f 86953f b9b75c e0d488"),
    patches: ramp("3f4c22 75782f a99d46 d2c070"),
    road: EARTH,
    crown: ["#3a5a28", "#8fa843"],
    stone: ["#6a6458", "#b9b09a"],
  },
  sonbahar: {
    ground: ramp("30362a 565a38 85804a b9a464 e4cd92"),
    patches: ramp("5c4a28 987838 c9a24e e8cb84"),
    road: ramp("3c2a20 6a4c34 a07c54 cca77a"),
    crown: ["#9a3c1e", "#e8963a"],
    stone: ["#5c5248", "#aa9c84"],
  },
  vadi: {
    ground: ramp("23263a 3c4350 5c6456 828466 aca684"),
    patches: ramp("2c2c44 4c4c62 6c6a72 918a84"),
    road: ramp("2c2a34 4e4850 7a7068 a69a86"),
    crown: ["#3c3440", "#7d6f70"],
    stone: ["#4a4a5c", "#989aa0"],
  },
  col: {
    ground: ramp("8c5e50 b98a68 ddb488 f0d3a8 fbeac8"),
    patches: ramp("a46a56 c8927a e4ba98 f4d8b4"),
    road: ramp("6e4628 a0703e cc9c60 ecc890"),
    crown: ["#4c6a34", "#a0b458"],
    stone: ["#8a5a3c", "#dca878"],
  },
  buz: {
    ground: ramp("5a78a4 8cacd0 bcd4ea e2eef6 ffffff"),
    patches: ramp("4c74a8 84aed4 b8d8ec e4f2f8"),
    road: ramp("6c7688 98a4b4 c0c8d0 e4e8ea"),
    crown: ["#46687a", "#e8f2f6"],
    stone: ["#5c7898", "#c4d8e8"],
  },
  ates: {
    ground: ramp("1c1822 37313c 565059 80767a b4a69a"),
    patches: ramp("2a1416 5c2018 a03c1c e0782c"),
    road: ramp("2a2630 524c54 827a7c b8aca0"),
    crown: ["#2c1c1c", "#6c4c40"],
    stone: ["#382a2e", "#806c68"],
  },
  tapinak: {
    ground: ramp("282448 464468 6c6a84 9a94a0 c8c0b8"),
    patches: ramp("30285c 585088 847cac b4accc"),
    road: ramp("3c364c 68606c 988e8c c8bcac"),
    crown: ["#443c58", "#8c80a0"],
    stone: ["#5c566c", "#cac2bc"],
  },
};
