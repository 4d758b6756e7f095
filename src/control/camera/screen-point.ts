/** Page pixels. */
export interface ScreenPoint {
  x: number;
  y: number;
}

/** `project` of the entity view: metres, the height from the ground; false outside the camera's view. */
export type Project = (x: number, height: number, z: number, out: ScreenPoint) => boolean;
