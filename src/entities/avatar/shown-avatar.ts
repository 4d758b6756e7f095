import type { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";

/** All that others see of a body: as drawn, not as the room has it. */
export interface ShownAvatar {
  readonly x: number;
  readonly z: number;
  readonly facing: number;
  /** Smoothed, metres a second; not kept for the own player. */
  readonly speed: number;
  /** Metres, with the horse. */
  readonly height: number;
  /** The name tag; not displayed while out of view. */
  readonly label: HTMLElement;
  /** Disabled while out of view. */
  readonly root: TransformNode;
  /** Where breath comes from, in the world. */
  mouthPoint(): Vector3 | null;
}
