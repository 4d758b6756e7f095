/** Queries about monsters, for other parts of the game. */

import type { NearestBossInfo } from "#control/combat/combat-controller";
import type { EntityContext, MonsterEntry } from "#entities/view/entity-context";
import { monsterHitRadius } from "#shared/character/cast-timing";
import { groundDistance } from "#shared/ground-distance";
import { ownEntry } from "#shared/own-entry";
import type { MonsterState } from "#shared/protocol/room-state";
import { monsterTitle } from "#shared/social/nameplates";

export class MonsterQueries {
  private readonly boss: NearestBossInfo = { id: "", name: "", hp: 0, maxHp: 0, enraged: false };

  constructor(private readonly ctx: EntityContext) {}

  /** Radius in metres; 0 for an unknown type. */
  bodyRadius(monster: MonsterState): number {
    const def = ownEntry(this.ctx.map.monsters, monster.type);
    return def ? monsterHitRadius(def, monster.elite) : 0;
  }

  /** @frame The nearest living boss in range. */
  nearestBoss(x: number, z: number, range: number): NearestBossInfo | null {
    let nearest: MonsterEntry | null = null;
    let nearestDistance = range;
    const { list } = this.ctx.monsters;
    for (let i = 0; i < list.length; i++) {
      const entry = list[i]!;
      const { state, avatar } = entry;
      if (state.dead || ownEntry(this.ctx.map.monsters, state.type)?.kind !== "boss") continue;
      const distance = groundDistance(avatar.x - x, avatar.z - z);
      if (distance > nearestDistance) continue;
      nearest = entry;
      nearestDistance = distance;
    }
    if (!nearest) return null;
    const { boss } = this;
    const { state, id } = nearest;
    if (boss.id !== id) {
      boss.id = id;
      boss.name = monsterTitle(ownEntry(this.ctx.map.monsters, state.type)?.name ?? state.type, state.elite);
    }
    boss.hp = state.hp;
    boss.maxHp = state.maxHp;
    boss.enraged = state.enraged;
    return boss;
  }
}
