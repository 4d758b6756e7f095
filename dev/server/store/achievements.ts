import type { CharId } from "#shared/protocol/words";
import { ACHIEVEMENTS } from "../content/achievements";
import type { Deed } from "../room/events";

export interface Fame {
  deeds: Partial<Record<Deed, number>>;
  /** By achievement: when it was reached, and whether its reward was taken. */
  reached: Map<string, { at: number; claimed: boolean }>;
  /** Achievement whose title is worn; "" for none. */
  title: string;
}

export class Achievements {
  private readonly byOwner = new Map<CharId, Fame>();

  of(owner: CharId): Fame {
    let fame = this.byOwner.get(owner);
    if (!fame) {
      fame = { deeds: {}, reached: new Map(), title: "" };
      this.byOwner.set(owner, fame);
    }
    return fame;
  }

  pointsOf(owner: CharId): number {
    const { reached } = this.of(owner);
    return ACHIEVEMENTS.reduce((sum, { id, points }) => sum + (reached.has(id) ? points : 0), 0);
  }
}
