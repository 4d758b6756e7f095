/**
 * Steers the own character without keys: to a monster, to attack it, or to a place far away. It only returns the
 * direction of the next step; the session moves the character as it does for keys.
 */
import type { ColliderGrid } from "#shared/collision/collider-grid";
import { findPath } from "#shared/collision/find-path";
import { hasLineOfSight, isCircleBlocked, PLAYER_RADIUS } from "#shared/collision/movement";
import type { EntityId, Point } from "#shared/protocol/words";
import type { TravelGoal } from "./travel-goal";

export interface AutopilotStep {
  /** Length 1 or 0. */
  dir: Readonly<Point>;
  facing: number | null;
  attack: boolean;
}

export interface AutopilotOptions {
  grid: ColliderGrid;
  /** Half the side length of the map, metres. */
  bound: number;
  attackRange(): number;
  target(id: EntityId): Readonly<Point & { dead: boolean; r: number }> | null;
  notice(text: string): void;
}

const CLEARANCE = PLAYER_RADIUS + 0.1;
const WAYPOINT_REACHED = 0.6;
const LAST_POINT_REACHED = 0.3;
/** The character makes progress if it gets at least this much closer, metres. */
const TRAVEL_PROGRESS_STEP = 0.5;

const CHASE_GIVE_UP_DISTANCE = 60;
const CHASE_REPLAN_MS = 400;
const CHASE_TARGET_MOVE = 1.5;
/** Attacking starts this far inside the reach and stops this far outside it, so that it doesn't flicker at the edge. */
const ATTACK_RANGE_MARGIN = 0.3;
const ATTACK_LEAVE_MARGIN = 0.5;
const MIN_ATTACK_REACH = 1.2;
const TRAVEL_NO_PATH_MS = 3000;

const TRAVEL_MAX_NODES = 60_000;
/** The path is searched in the rectangle around start and end, enlarged by this many metres. */
const TRAVEL_PATH_PAD = 40;
/** If no path leads to a goal inside an obstacle, one is searched to a place this many metres before it. */
const BEFORE_GOAL = 2.5;
const TRAVEL_STALL_MS = 1500;
const TRAVEL_MAX_REPLANS = 3;
/** Limits for the measured length of the last step: longer ones are jumps, not walking. */
const TRAVEL_STEP_CAP = 1.5;
const TRAVEL_LAST_STEP_CAP = 3;

export class Autopilot {
  private current: "idle" | "walking" | "attacking" | "travelling" = "idle";
  private chased: EntityId | null = null;
  private goal: TravelGoal | null = null;
  private path: Readonly<Point>[] = [];
  private attackFacing = 0;

  /** When the path was last planned; null if it has to be planned at the next step. */
  private plannedAt: number | null = null;
  private readonly plannedTo = { x: 0, z: 0 };
  private hasPath = true;
  /** Place and time of the last progress. */
  private readonly anchor = { x: 0, z: 0, at: 0 };

  private replans = 0;
  private bestLeft = Number.POSITIVE_INFINITY;
  private last: { x: number; z: number; left: number } | null = null;

  private readonly dir = { x: 0, z: 0 };
  private readonly answer: { dir: Point; facing: number | null; attack: boolean } = {
    dir: this.dir,
    facing: null,
    attack: false,
  };

  constructor(private readonly options: AutopilotOptions) {}

  get state(): "idle" | "walking" | "attacking" | "travelling" {
    return this.current;
  }

  get targetId(): EntityId | null {
    return this.chased;
  }

  get wantsAttack(): boolean {
    return this.current === "attacking";
  }

  get facing(): number | null {
    return this.wantsAttack ? this.attackFacing : null;
  }

  get waypoints(): readonly Readonly<Point>[] {
    return this.path;
  }

  start(monsterId: EntityId, now: number): void {
    this.cancel();
    this.current = "walking";
    this.chased = monsterId;
    this.anchor.at = now;
    this.anchor.x = Number.POSITIVE_INFINITY; // far away, so that the first step counts as progress
  }

  travel(goal: TravelGoal, now: number): void {
    this.cancel();
    this.current = "travelling";
    this.goal = goal;
    this.anchor.at = now;
    this.replans = 0;
    this.bestLeft = Number.POSITIVE_INFINITY;
    this.last = null;
  }

  cancel(): void {
    this.current = "idle";
    this.chased = null;
    this.goal = null;
    this.path = [];
    this.plannedAt = null;
    this.hasPath = true;
  }

  /** Returns the direction to walk in this frame. Reuses its result. */
  step(now: number, position: Readonly<Point>): Readonly<AutopilotStep> {
    if (this.goal) return this.travelStep(this.goal, now, position);
    return this.chaseStep(now, position);
  }

  private chaseStep(now: number, position: Readonly<Point>): Readonly<AutopilotStep> {
    const target = this.chased === null ? null : this.options.target(this.chased);
    if (!target || target.dead) return this.stop();
    const distance = Math.hypot(target.x - position.x, target.z - position.z);
    if (distance >= CHASE_GIVE_UP_DISTANCE) return this.stop();
    const surface = Math.max(0, distance - target.r);
    const reach = this.options.attackRange();
    if (this.current === "walking" && surface <= Math.max(MIN_ATTACK_REACH, reach - ATTACK_RANGE_MARGIN)) {
      this.current = "attacking";
    } else if (this.current === "attacking" && surface > reach + ATTACK_LEAVE_MARGIN) {
      this.current = "walking";
      this.plannedAt = null;
    }
    if (this.current === "attacking") {
      this.attackFacing = Math.atan2(target.z - position.z, target.x - position.x);
      this.setAnchor(now, position);
      return this.answerWith(0, 0, this.attackFacing, true);
    }
    this.planChase(now, position, target);
    if (Math.hypot(position.x - this.anchor.x, position.z - this.anchor.z) >= TRAVEL_PROGRESS_STEP) {
      this.setAnchor(now, position);
    } else if (!this.hasPath && now - this.anchor.at >= TRAVEL_NO_PATH_MS) {
      return this.giveUp();
    }
    while (this.path.length > 1 && isCloser(position, this.path[0]!, WAYPOINT_REACHED)) this.path.shift();
    return this.headFor(position, this.path[0] ?? target);
  }

  private planChase(now: number, position: Readonly<Point>, target: Readonly<Point>): void {
    const { grid, bound } = this.options;
    const isFresh = this.plannedAt !== null && now - this.plannedAt < CHASE_REPLAN_MS;
    if (isFresh && isCloser(target, this.plannedTo, CHASE_TARGET_MOVE)) return;
    const end = { x: target.x, z: target.z };
    const found = findPath(grid, position, end, { bound, radius: CLEARANCE });
    this.hasPath = found !== null;
    this.path = found ?? [];
    const last = this.path.at(-1);
    if (!last || last.x !== end.x || last.z !== end.z) this.path.push(end);
    this.plannedTo.x = end.x;
    this.plannedTo.z = end.z;
    this.plannedAt = now;
  }

  private travelStep(goal: TravelGoal, now: number, position: Readonly<Point>): Readonly<AutopilotStep> {
    const left = goal.reach(position);
    const { last } = this;
    const step = last ? Math.min(TRAVEL_STEP_CAP, Math.hypot(position.x - last.x, position.z - last.z)) : 0;
    const lastStep = last ? Math.min(TRAVEL_LAST_STEP_CAP, Math.max(step, last.left - left)) : step;
    this.last = last ?? { x: 0, z: 0, left: 0 };
    this.last.x = position.x;
    this.last.z = position.z;
    this.last.left = left;
    if (left <= 0 || left <= lastStep) return this.stop(); // the next step would go past the goal

    // Measured along the way, because a way round a wall first leads away from the goal.
    const wayLeft = this.wayLeft(position);
    if (wayLeft <= this.bestLeft - TRAVEL_PROGRESS_STEP) {
      this.bestLeft = wayLeft;
      this.anchor.at = now;
    } else if (this.plannedAt !== null && now - this.anchor.at >= TRAVEL_STALL_MS) {
      if (this.replans >= TRAVEL_MAX_REPLANS) return this.giveUp();
      this.replans++;
      this.anchor.at = now;
      this.plannedAt = null;
    }
    if (this.plannedAt === null) this.planTravel(now, position, goal);
    if (this.replans > 0 && !this.hasPath) return this.giveUp(); // no path at all, as to a place inside a wall
    this.dropPassedPoints(position);
    const next = this.path[0]!;
    // A goal inside an obstacle: the way ends beside it, and one more long step would lead away from there.
    if (this.path.length === 1 && isCloser(position, next, Math.max(LAST_POINT_REACHED, step / 2))) return this.stop();
    return this.headFor(position, next);
  }

  private planTravel(now: number, position: Readonly<Point>, goal: Readonly<Point>): void {
    const { grid, bound } = this.options;
    const end = { x: goal.x, z: goal.z };
    const options = { bound, maxNodes: TRAVEL_MAX_NODES, pad: TRAVEL_PATH_PAD, radius: CLEARANCE };
    let found = findPath(grid, position, end, options);
    // No way leads to the middle of a gate, nor to some smiths.
    if (!found && isCircleBlocked(end.x, end.z, CLEARANCE, grid))
      found = findPath(grid, position, before(end, position), options);
    this.hasPath = found !== null;
    this.path = found?.length ? found : [end];
    this.plannedAt = now;
    this.bestLeft = this.wayLeft(position);
  }

  /** Metres to walk over all points of the path. */
  private wayLeft({ x, z }: Readonly<Point>): number {
    let length = 0;
    for (const point of this.path) {
      length += Math.hypot(point.x - x, point.z - z);
      ({ x, z } = point);
    }
    return length;
  }

  /** Removes the points that are reached, and those that can be skipped because the next one is in sight. */
  private dropPassedPoints(position: Readonly<Point>): void {
    const { path } = this;
    while (path.length > 1) {
      const isPassed =
        isCloser(position, path[0]!, WAYPOINT_REACHED) ||
        hasLineOfSight(this.options.grid, position, path[1]!, CLEARANCE);
      if (!isPassed) return;
      path.shift();
    }
  }

  private setAnchor(now: number, position: Readonly<Point>): void {
    this.anchor.x = position.x;
    this.anchor.z = position.z;
    this.anchor.at = now;
  }

  private headFor(position: Readonly<Point>, point: Readonly<Point>): Readonly<AutopilotStep> {
    return this.answerWith(point.x - position.x, point.z - position.z, null, false);
  }

  private giveUp(): Readonly<AutopilotStep> {
    this.options.notice("Hedefe ulaşılamıyor");
    return this.stop();
  }

  private stop(): Readonly<AutopilotStep> {
    this.cancel();
    return this.answerWith(0, 0, null, false);
  }

  private answerWith(x: number, z: number, facing: number | null, attack: boolean): Readonly<AutopilotStep> {
    const length = Math.hypot(x, z);
    this.dir.x = length > 0 ? x / length : 0;
    this.dir.z = length > 0 ? z / length : 0;
    this.answer.facing = facing;
    this.answer.attack = attack;
    return this.answer;
  }
}

/** A place before the goal, on the walker's side. */
function before(goal: Readonly<Point>, { x, z }: Readonly<Point>): Point {
  const share = Math.min(1, BEFORE_GOAL / Math.hypot(x - goal.x, z - goal.z));
  return { x: goal.x + (x - goal.x) * share, z: goal.z + (z - goal.z) * share };
}

function isCloser(a: Readonly<Point>, b: Readonly<Point>, distance: number): boolean {
  return Math.hypot(a.x - b.x, a.z - b.z) < distance;
}
