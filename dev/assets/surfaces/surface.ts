import type { Colour } from "../kit/paint/palette";
import type { Finish, Tile } from "../kit/paint/tile";

/** The pictures that the game asks for besides the colour, and where `Tile` has them. */
export const SURFACE_MAPS = { NormalGL: "normal", ARM: "arm", ORM: "arm", Emission: "glow" } as const;
type SurfaceMap = keyof typeof SURFACE_MAPS;

export const GROUND_MAPS: readonly SurfaceMap[] = ["NormalGL"];
export const WALL_MAPS: readonly SurfaceMap[] = ["NormalGL", "ARM"];

/** One tiling picture of the game: where it lies, how large it is, how it is painted. */
export interface Surface {
  /** Below `/assets/`, without `_Color.jpg` and the like. */
  path: string;
  /** JPEG unless said. */
  format?: "webp";
  texels: 512 | 1024;
  /** Metres that one repeat covers in the game. */
  metres: number;
  maps: readonly SurfaceMap[];
  finish: Finish;
  paint: (tile: Tile) => void;
}

/** For ground under figures: joints stay a little darker than the stones and never turn black. */
export const CALM = { folds: 0.25, edges: 0.3 };

/**
 * A layer of the ground. `tint` is that of the land where the layer covers most: the game multiplies the picture by it,
 * and makes it a quarter brighter. On low quality, the sun hides nearly all of that. So only half of it is divided out,
 * and both qualities come near to what is painted.
 */
export function groundLayer(
  path: string,
  metres: number,
  tint: Colour,
  paint: (tile: Tile) => void,
  finish: Partial<Finish> = {},
): Surface {
  const grey = (tint[0] + tint[1] + tint[2]) / 3;
  const share = (part: number): number => 1.1 * Math.sqrt(part * grey);
  const drawnWith: Colour = [share(tint[0]), share(tint[1]), share(tint[2])];
  return {
    path,
    texels: 1024,
    metres,
    maps: GROUND_MAPS,
    finish: { folds: 0.55, edges: 0.4, even: 0.8, vivid: 1.15, drawnWith, ...finish },
    paint,
  };
}

/** What walls, floors and rocks of dungeons and camps are built of. */
export function wallSurface(
  name: string,
  metres: number,
  drawnWith: Colour,
  paint: (tile: Tile) => void,
  finish: Partial<Finish> = {},
): Surface {
  return {
    path: `polyhaven-surfaces/${name}`,
    texels: 1024,
    metres,
    maps: WALL_MAPS,
    finish: { folds: 0.65, edges: 0.5, even: 0.75, drawnWith, ...finish },
    paint,
  };
}
