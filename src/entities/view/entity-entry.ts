import type { ShownAvatar } from "#entities/avatar/shown-avatar";
import type { Pose } from "#fx/locate";

/** Made anew when a late model arrives: look it up each time. */
export interface EntityEntry<S> {
  readonly avatar: ShownAvatar;
  /** The room's live record. */
  readonly state: S;
}

/** Where the own player is drawn: ahead of what the room knows. */
export interface SelfPose extends Pose {
  moving: boolean;
}
