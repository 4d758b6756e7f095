import type { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";

/** The part of an avatar that other code may read. Positions are as drawn, not as in the room's state. */
export interface ShownAvatar {
  readonly x: number;
  readonly z: number;
  readonly facing: number;
  /** Smoothed speed, metres per second. Not updated for the own player. */
  readonly speed: number;
  /** Height including the horse, metres. */
  readonly height: number;
  /** The name tag; not displayed while out of view. */
  readonly label: HTMLElement;
  /** Root node; disabled while out of view. */
  readonly root: TransformNode;
  /** Where a monster breathes fire from, in world space. */
  mouthPoint(): Vector3 | null;
}
