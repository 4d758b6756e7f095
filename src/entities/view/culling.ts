/**
 * Decides which bodies are drawn, cast shadows and show their names. All distances are measured from the camera's
 * target.
 */

import type { Avatar } from "#entities/avatar/avatar";
import { playingClips } from "#entities/models/clip";
import { groundDistance } from "#shared/ground-distance";
import { outsideFrustum } from "#world/culling/frustum";
import type { EntityContext } from "./entity-context";

/** Metres. */
export const ENTITY_RANGES = { view: 115, shadow: 40, tag: 45, monsterTag: 28, dropLabel: 10 };

/**
 * If more than `clips` animation clips play at once, bodies beyond `from` metres are posed only in every nth frame
 * (`step`). For standing bodies, which only breathe, `step` is larger. For walking ones, `from` is larger: they move
 * forward in every frame, so that their feet would visibly tremble.
 */
const CROWD = { clips: 60, still: { speed: 0.1, from: 4, step: 3 }, walking: { from: 15, step: 2 } };

export class Culling {
  /** The view distance from the settings, metres. */
  viewRange = ENTITY_RANGES.view;

  constructor(private readonly ctx: EntityContext) {}

  private get crowded(): boolean {
    return playingClips(this.ctx.scene) > CROWD.clips;
  }

  /** @frame */
  distance(x: number, z: number): number {
    const { focus } = this.ctx;
    return groundDistance(x - focus.x, z - focus.z);
  }

  /** @frame Updates the avatar's distance. Call it before the other methods, which use it. */
  measure(avatar: Avatar): void {
    avatar.distance = this.distance(avatar.x, avatar.z);
  }

  /** Whether the avatar is outside the view frustum. */
  private offView({ x, z, height, root }: Avatar): boolean {
    const planes = this.ctx.scene.frustumPlanes;
    return planes !== undefined && outsideFrustum(planes, x, root.position.y + height / 2, z, 0.75 * height + 0.5);
  }

  /** @frame Shows or hides body, shadow and name. Returns whether the body is in view. */
  cull(avatar: Avatar, tagged: boolean, hidden = false, tagRange = ENTITY_RANGES.tag): boolean {
    const { distance } = avatar;
    const shown = !hidden && distance < this.viewRange;
    avatar.setVisible(shown);
    avatar.setShadow(!hidden && distance < ENTITY_RANGES.shadow);
    const inView = shown && !this.offView(avatar);
    avatar.tag.wanted = inView && tagged && distance <= tagRange;
    return inView;
  }

  /** @frame Whether the body or its shadow can be visible. */
  canBeSeen(avatar: Avatar, inView: boolean): boolean {
    return inView || (avatar.distance < ENTITY_RANGES.shadow && avatar.root.isEnabled(false));
  }

  /**
   * @frame Sets how often the body is posed: less often if it is far away or only its shadow is visible, never if
   * hidden.
   */
  thinOut(avatar: Avatar, inView: boolean): void {
    const { distance } = avatar;
    avatar.inView = inView;
    avatar.seen = this.canBeSeen(avatar, inView);
    let step = distance > 55 ? 4 : distance > 32 ? 2 : 1;
    if (step === 1 && this.crowded) {
      const way = avatar.speed < CROWD.still.speed ? CROWD.still : CROWD.walking;
      if (distance > way.from) step = way.step;
    }
    if (!inView) step = avatar.seen ? 8 : -1;
    avatar.clips.setAnimLod(step);
  }
}
