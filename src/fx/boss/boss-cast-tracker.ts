/** What the bosses are casting now, for the bars that show it. */

import type { CastBarState } from "#control/combat/cast-bar";
import { clamp01 } from "#shared/clamp";
import type { BossCastMessage, BossShieldMessage } from "#shared/protocol/combat-messages";
import type { EntityId } from "#shared/protocol/words";

/** Ms that a full bar stays while the message about the cast's end is late. */
const LATE_END_MS = 400;

export class BossCastTracker {
  private readonly casts = new Map<EntityId, { name: string; startedAt: number; ms: number }>();
  private readonly view: CastBarState = { name: "", progress: 0 };

  start({ bossId, name, ms }: BossCastMessage | BossShieldMessage, now: number): void {
    this.casts.set(bossId, { name, startedAt: now, ms: Math.max(1, ms) });
  }

  end(bossId: EntityId): void {
    this.casts.delete(bossId);
  }

  /** @frame One record for all bosses, overwritten by the next call. */
  get(bossId: EntityId, now: number): Readonly<CastBarState> | null {
    const cast = this.casts.get(bossId);
    if (!cast) return null;
    const elapsed = now - cast.startedAt;
    if (elapsed > cast.ms + LATE_END_MS) {
      this.casts.delete(bossId);
      return null;
    }
    this.view.name = cast.name;
    this.view.progress = clamp01(elapsed / cast.ms);
    return this.view;
  }
}
