/** Where a journey ends: beside an NPC or a monster, or at a place on the ground. */
import type { EntityId, Point } from "#shared/protocol/words";

/** A goal that the player chose on a map, on the ground or in the quest tracker. `ref`: a monster's id or a label. */
export interface TravelMark extends Point {
  kind: "monster" | "stone" | "boss" | "npc" | "party" | "guild" | "player" | "ground";
  ref: string;
}

export interface TravelGoal extends Point {
  /** Metres left to walk; 0 or less on arrival. */
  reach(position: Readonly<Point>): number;
}

export type TravelMonster = Readonly<Point & { dead: boolean }>;

/** The journey ends this far from NPCs and monsters, metres. */
const STOP_BEFORE = 3;
/** Added to `STOP_BEFORE` for stones and bosses, because their bodies are larger. */
const TRAVEL_BODY_ALLOWANCE = 1.2;
/** A place on the ground counts as reached within this distance, metres. */
const TRAVEL_GROUND_ALLOWANCE = 0.4;
/** A monster this close to a member of a group belongs to the group, metres. */
const GROUP_LINK = 7;

export function buildTravelGoal(
  mark: TravelMark,
  position: Readonly<Point>,
  /** The monsters when the player chose the goal. */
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

/** The journey ends beside the nearest monster of the group, even if the group has moved or grown since. */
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

/**
 * The monster's group: all living monsters that are connected to it over distances of up to `link`. Empty if the
 * monster is dead or gone.
 */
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
