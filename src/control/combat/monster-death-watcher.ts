/** Notices when a monster dies, even if the server removes it at the last hit, without ever marking it as dead. */
import type { EntityId, Point } from "#shared/protocol/words";

export interface WatchedMonster {
  readonly state: { readonly type: string; readonly dead: boolean };
  readonly avatar: Readonly<Point>;
}

interface Seen extends Point {
  alive: boolean;
  hitAt: number;
}

/** A monster that disappears this soon after a hit counts as killed. */
const KILLED_MS = 1500;

export class MonsterDeathWatcher {
  private readonly seen = new Map<EntityId, Seen>();

  noteHit(id: EntityId, now: number): void {
    const seen = this.seen.get(id);
    if (seen) seen.hitAt = now;
  }

  /** `monsters`: those of the entity view. */
  update(
    monsters: ReadonlyMap<EntityId, WatchedMonster>,
    isWatched: (type: string) => boolean,
    now: number,
    onDeath: (x: number, z: number) => void,
  ): void {
    monsters.forEach(({ state, avatar }, id) => {
      if (!isWatched(state.type)) return;
      const seen = this.seen.get(id);
      if (!seen) {
        this.seen.set(id, { alive: !state.dead, x: avatar.x, z: avatar.z, hitAt: Number.NEGATIVE_INFINITY });
        return;
      }
      seen.x = avatar.x;
      seen.z = avatar.z;
      if (seen.alive && state.dead) onDeath(seen.x, seen.z);
      seen.alive = !state.dead;
    });
    for (const id of this.seen.keys()) {
      if (monsters.has(id)) continue;
      const seen = this.seen.get(id)!;
      this.seen.delete(id);
      if (seen.alive && now - seen.hitAt <= KILLED_MS) onDeath(seen.x, seen.z);
    }
  }
}
