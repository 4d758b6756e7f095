import type { ShownAvatar } from "#entities/avatar/shown-avatar";
import type { Pose } from "#fx/locate";

/** Don't keep a reference: the entry is replaced when a model has loaded late. */
export interface EntityEntry<S> {
  readonly avatar: ShownAvatar;
  /** The object in the room's state, which changes in place. */
  readonly state: S;
}

/** The predicted position of the own player, which is ahead of the room's state. */
export interface SelfPose extends Pose {
  moving: boolean;
}
