/** The great bosses of all lands, alive or on their way back. It exists before the map is loaded. */

import type { ServerTime } from "#shared/protocol/words";
import type { WorldBossRow } from "#shared/protocol/world/world-map";
import { clockText } from "#shared/time-texts";

/** `deadline`: `Date.now()` at which it comes back. */
export type ListedBoss = WorldBossRow & { deadline: number };

export class WorldBossList {
  list: readonly ListedBoss[] = [];

  /** Rows of the current channel; `at` is `Date.now()` when the message arrived. */
  apply(message: { list: readonly WorldBossRow[]; now: ServerTime }, at: number): void {
    this.list = message.list.map((row) => ({ ...row, deadline: at + row.respawnAt - message.now }));
  }
}

export function worldBossStatus(boss: ListedBoss, now: number, hpPct = boss.hpPct): string {
  if (!boss.alive) return clockText(Math.max(0, boss.deadline - now));
  return `Canlı %${Math.min(100, Math.max(1, Math.round(hpPct)))}`;
}
