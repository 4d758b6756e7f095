import type { EntityId, Point } from "#shared/protocol/words";

/** In the world, y up. An engine vector will do. */
export interface WorldPoint extends Point {
  y: number;
}

export interface Pose extends Point {
  facing: number;
}

/** `pose` of the entity view: fills the pose, false when nobody in view has that id. */
export type Locate = (id: EntityId, out: Pose) => boolean;
