/** What an avatar has to know to build its body. */

import { defaultBody } from "#entities/gear/looks/body-looks";
import type { RuneKind } from "#entities/models/rune-stones";
import type { ClassId } from "#shared/protocol/words";
import type { Rgb } from "#world/scene/rgb";

export interface AvatarOptions {
  /** Model key, or `crystal` for the stand-in of a stone. */
  model: string;
  /** Metres. */
  height: number;
  /** Of the stand-in. */
  color: Rgb;
  /** Turns the model against the way that the body looks, radians. */
  yaw?: number;
  /** Raises the model by a share of its height. */
  lift?: number;
  /** Clip set of a humanoid monster. */
  style?: string;
  /** A stone of this kind will come: until then nothing stands there. */
  rune?: RuneKind;
  /** Node where breath starts. */
  mouth?: string;
}

/** Whose attacks, run and marks a body has. */
export type AvatarKind = ClassId | "monster";

export const PLAYER_HEIGHT = 1.7;

export const CLASS_AVATARS: Readonly<Record<ClassId, AvatarOptions>> = {
  warrior: { model: defaultBody("warrior"), height: PLAYER_HEIGHT, color: [0.8, 0.15, 0.12] },
  assassin: { model: defaultBody("assassin"), height: PLAYER_HEIGHT, color: [0.5, 0.2, 0.7] },
  mage: { model: defaultBody("mage"), height: PLAYER_HEIGHT, color: [0.25, 0.35, 0.85] },
};
