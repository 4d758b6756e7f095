/** Living stone monsters stand in the way like rocks; they vanish and return. */

import type { MonsterState, StateMap } from "#shared/protocol/room-state";
import type { DynamicColliders } from "./dynamic-colliders";

const MONSTER_OBSTACLE_RADIUS = 1.1;

/** @frame */
export function syncStoneObstacles(
  obstacles: DynamicColliders,
  monsters: StateMap<MonsterState>,
  isStone: (monsterType: string) => boolean,
): void {
  let standing = 0;
  monsters.forEach((monster, id) => {
    if (monster.dead || !isStone(monster.type)) return;
    obstacles.set(id, monster.x, monster.z, MONSTER_OBSTACLE_RADIUS);
    standing++;
  });
  if (obstacles.size === standing) return;
  for (const id of obstacles.ids()) {
    const monster = monsters.get(id);
    if (!monster || monster.dead || !isStone(monster.type)) obstacles.clear(id);
  }
}
