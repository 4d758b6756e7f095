/** Where a journey ends: beside a person or a monster, on a spot of ground. */
import type { EntityId, Point } from "#shared/protocol/words";

/** Picked on a map, on the ground or by the quest tracker; `ref` is a monster id or a label. */
export interface TravelMark extends Point {
  kind: "monster" | "stone" | "boss" | "npc" | "party" | "guild" | "player" | "ground";
  ref: string;
}

export interface TravelGoal extends Point {
  /** Metres still to go; 0 or less on arrival. */
  reach(position: Readonly<Point>): number;
}

export type TravelMonster = Readonly<Point & { dead: boolean }>;

/** Metres to keep from people and monsters. */
const STOP_BEFORE = 3;
/** More before a stone or a boss. */
const TRAVEL_BODY_ALLOWANCE = 1.2;
/** How near to a place is near enough. */
const TRAVEL_GROUND_ALLOWANCE = 0.4;
/** Monsters this close to one of a group belong to it. */
const GROUP_LINK = 7;

export function buildTravelGoal(
  mark: TravelMark,
  position: Readonly<Point>,
  /** The monsters at the moment of the pick. */
  snapshot: ReadonlyMap<EntityId, TravelMonster>,
  live: (id: EntityId) => TravelMonster | null,
  all: () => Iterable<TravelMonster>,
): TravelGoal {
  const { x, z } = mark;
  switch (mark.kind) {
    case "monster":
      return groupGoal(mark, position, snapshot, live, all);
    case "stone":
    case "boss":
      return {
        x,
        z,
        reach(from) {
          const monster = live(mark.ref);
          return distance(from, monster && !monster.dead ? monster : mark) - (STOP_BEFORE + TRAVEL_BODY_ALLOWANCE);
        },
      };
    case "npc":
      return { x, z, reach: (from) => distance(from, mark) - STOP_BEFORE };
    default:
      return { x, z, reach: (from) => distance(from, mark) - TRAVEL_GROUND_ALLOWANCE };
  }
}

/** Beside the nearest of the group, also when it has moved or grown meanwhile. */
function groupGoal(
  mark: TravelMark,
  position: Readonly<Point>,
  snapshot: ReadonlyMap<EntityId, TravelMonster>,
  live: (id: EntityId) => TravelMonster | null,
  all: () => Iterable<TravelMonster>,
): TravelGoal {
  const group = monsterCluster(snapshot, mark.ref);
  const goal = nearestOf(
    position,
    group.map((id) => snapshot.get(id)!),
  );
  const { x, z } = goal ?? mark;
  return {
    x,
    z,
    reach(from) {
      const members = group.map(live).filter((monster) => monster !== null && !monster.dead) as TravelMonster[];
      if (members.length === 0) return distance(from, { x, z }) - STOP_BEFORE;
      let nearest = distance(from, nearestOf(from, members)!);
      for (const other of all()) {
        if (other.dead || distance(from, other) >= nearest) continue;
        if (members.some((member) => distance(member, other) <= GROUP_LINK)) nearest = distance(from, other);
      }
      return nearest - STOP_BEFORE;
    },
  };
}

/** The monster and all living ones that are linked to it by short ways; nobody when it is dead or gone. */
export function monsterCluster(
  monsters: ReadonlyMap<EntityId, TravelMonster>,
  id: EntityId,
  link = GROUP_LINK,
): EntityId[] {
  if (monsters.get(id)?.dead ?? true) return [];
  const group = [id];
  const apart = new Set([...monsters.keys()].filter((other) => other !== id && !monsters.get(other)!.dead));
  for (const member of group) {
    const from = monsters.get(member)!;
    for (const other of apart) {
      if (distance(from, monsters.get(other)!) > link) continue;
      apart.delete(other);
      group.push(other);
    }
  }
  return group;
}

function nearestOf<P extends Readonly<Point>>(from: Readonly<Point>, points: readonly P[]): P | null {
  let best: P | null = null;
  for (const point of points) if (!best || distance(from, point) < distance(from, best)) best = point;
  return best;
}

function distance(a: Readonly<Point>, b: Readonly<Point>): number {
  return Math.hypot(a.x - b.x, a.z - b.z);
}
