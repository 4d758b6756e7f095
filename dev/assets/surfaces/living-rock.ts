import { mulberry32 } from "#shared/random/rng";
import { looseCells } from "../kit/paint/cells";
import { brushMarks } from "../kit/paint/coats";
import { type Ramp, ramped } from "../kit/paint/palette";
import type { Tile } from "../kit/paint/tile";
import { tilingNoise } from "../kit/paint/tiling-noise";
import { between } from "../kit/random";
import { smoothstep } from "../kit/vector";

/** Metres. */
const CRACK = { width: 0.016, depth: 0.012 };

/**
 * Rock in one piece, grown or hewn: broad faces that lean a little apart, with a crack here and there between them.
 * `broken`: 0 for few cracks, 0.5 for all; `dark`: how much light they lose.
 */
export function livingRock(
  tile: Tile,
  colours: Ramp,
  light: readonly [number, number],
  broken: number,
  seed: number,
  dark = 0.3,
): void {
  const faces = looseCells(tile, 11, seed, 2);
  const random = mulberry32(seed);
  const leans = Array.from({ length: faces.count }, () => [between(random, -1, 1), between(random, -1, 1)] as const);
  const broad = tilingNoise(tile.size, 3, seed + 1, 4);
  const grain = tilingNoise(tile.size, 22, seed + 2, 3);
  const open = tilingNoise(tile.size, 4, seed + 3, 2);
  for (let i = 0; i < broad.length; i++) {
    const [across, down] = leans[faces.cell[i] as number] as (typeof leans)[number];
    const inside = faces.inside[i] as number;
    const lean = (across * (faces.right[i] as number) + down * (faces.down[i] as number)) * smoothstep(0, 0.12, inside);
    const crack = smoothstep(CRACK.width, 0, inside) * smoothstep(0.05 - broken, 0.4 - broken, open[i] as number);
    const shade = 0.5 + (broad[i] as number) * 0.5 + (grain[i] as number) * 0.3 + lean * 0.16;
    ramped(colours, light[0] + (light[1] - light[0]) * shade - crack * dark, tile.colour, i * 3);
    tile.height[i] = (broad[i] as number) * 0.02 + (grain[i] as number) * 0.006 + lean * 0.008 - crack * CRACK.depth;
    tile.roughness[i] = 0.9;
  }
  brushMarks(tile, colours, 130, light, seed + 4);
}
