/** Page pixels. */
export interface ScreenPoint {
  x: number;
  y: number;
}

/** Type of the entity view's `project`. `height`: metres above the ground. False if the point is out of view. */
export type Project = (x: number, height: number, z: number, out: ScreenPoint) => boolean;
