import { type Collider, ColliderGrid } from "#shared/collision/collider-grid";
import { dungeonLayout } from "#shared/layout/dungeon-layout";
import { layoutMap } from "#shared/layout/map-layout";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";

const colliders = new Map<string, readonly Collider[]>();

/** The obstacles that every client lays out, too: another grid would pull characters back at each tree. */
export function groundOf(map: MapInfo): ColliderGrid {
  let placed = colliders.get(map.id);
  if (!placed) {
    placed = layOut(map);
    colliders.set(map.id, placed);
  }
  return new ColliderGrid(placed, map.size / 2);
}

function layOut(map: MapInfo): readonly Collider[] {
  if (map.dungeon) return dungeonLayout().colliders;
  const terrain = map.arena || map.guildWar ? undefined : map.theme.terrain;
  return layoutMap({ ...map, props: map.theme.props, terrain }).colliders;
}
