/** What an avatar needs to build its body. */

import { defaultBody } from "#entities/gear/looks/body-looks";
import type { RuneKind } from "#entities/models/rune-stones";
import type { ClassId } from "#shared/protocol/words";
import type { Rgb } from "#world/scene/rgb";

export interface AvatarOptions {
  /** Model key. `crystal`: a stone, which has a stand-in of its own. */
  model: string;
  /** Metres. */
  height: number;
  /** Colour of the stand-in. */
  color: Rgb;
  /** Rotation of the model relative to the facing of the body, radians. */
  yaw?: number;
  /** Raises the model by this share of its height. */
  lift?: number;
  /** Name of the clip set of a humanoid monster. */
  style?: string;
  /** A rune stone of this kind is loading. Until it is there, no stand-in is shown. */
  rune?: RuneKind;
  /** Name of the node from which the monster breathes fire. */
  mouth?: string;
}

/** Decides which attack and running clips a body plays. */
export type AvatarKind = ClassId | "monster";

export const PLAYER_HEIGHT = 1.7;

export const CLASS_AVATARS: Readonly<Record<ClassId, AvatarOptions>> = {
  warrior: { model: defaultBody("warrior"), height: PLAYER_HEIGHT, color: [0.8, 0.15, 0.12] },
  assassin: { model: defaultBody("assassin"), height: PLAYER_HEIGHT, color: [0.5, 0.2, 0.7] },
  mage: { model: defaultBody("mage"), height: PLAYER_HEIGHT, color: [0.25, 0.35, 0.85] },
};
