/** Horses that run to a rider who has whistled for them. */

import { facingToYaw, lerpAngle } from "#control/movement/angles";
import type { CharacterInstance } from "#entities/models/model-cache";
import { clamp01 } from "#shared/clamp";
import type { EntityId, Point } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import { HorseGait } from "./horse-gait";
import type { HorseStable } from "./horse-stable";

export interface CallPlan {
  from: Point;
  to: Point;
  /** There is no free path, so the horse appears beside the rider instead of running there. */
  fade: boolean;
}

interface HorseCall {
  horse: CharacterInstance;
  modelKey: string;
  gait: HorseGait;
  plan: CallPlan;
  start: number;
  runMs: number;
  /** Facing of the rider when he whistled. */
  facing: number;
  arrived: boolean;
  cancelledAt: number | null;
  hoofbeats: number;
  at: Point;
  sampledAt: number;
  speed: number;
}

export interface CalledHorse extends Point {
  arrived: boolean;
  fade: boolean;
}

type HorseSound = (kind: "hoof" | "neigh", x: number, z: number) => void;

/** Where the horse may start its run: distances in metres, angles in radians. */
const CALL_SIDE_OFFSET = 0.95;
const CALL_ANGLES = [0, 0.61, -0.61, 1.22, -1.22];
const CALL_DISTANCES = [7, 8, 6];
const CALL_MAX_RISE = 0.35;
/** The horse arrives this much earlier than the rider mounts it. */
const EARLY_MS = 120;
const CALL_FADE_IN_MS = 300;
const CALL_FADE_OUT_MS = 250;
const HOOFBEAT_MS = 200;
/** From this share of the run on, the horse turns to face the same way as the rider. */
const TURNS_FROM = 0.66;

const spot: Point = { x: 0, z: 0 };

export class HorseCalls {
  private readonly calls = new Map<EntityId, HorseCall>();

  constructor(
    private readonly stable: HorseStable,
    private readonly onSound: HorseSound,
  ) {}

  /** False if the horse's model isn't loaded yet. */
  start(id: EntityId, plan: CallPlan, facing: number, coat: string, now: number, arrivalMs: number): boolean {
    this.drop(id);
    const horse = this.stable.make(coat);
    if (!horse) return false;
    const runMs = Math.max(arrivalMs / 2, arrivalMs - EARLY_MS);
    const way = Math.hypot(plan.to.x - plan.from.x, plan.to.z - plan.from.z);
    const call: HorseCall = {
      horse,
      modelKey: this.stable.modelOf(coat),
      gait: new HorseGait(horse),
      plan,
      start: now,
      runMs,
      facing,
      arrived: false,
      cancelledAt: null,
      hoofbeats: 1,
      at: { ...plan.from },
      sampledAt: now,
      // It slows down evenly, so it starts at twice its mean speed.
      speed: plan.fade ? 0 : (2 * way) / Math.max(0.05, runMs / 1000),
    };
    this.calls.set(id, call);
    if (!plan.fade) this.onSound("hoof", plan.from.x, plan.from.z);
    this.place(call, now);
    return true;
  }

  /** @frame */
  update(now: number): void {
    for (const [id, call] of this.calls) {
      if (call.cancelledAt !== null && now - call.cancelledAt >= CALL_FADE_OUT_MS) this.drop(id);
      else this.place(call, now);
    }
  }

  /** Fades the horse out. Also called when the player leaves. */
  cancel(id: EntityId, now: number): void {
    const call = this.calls.get(id);
    if (call) call.cancelledAt ??= now;
  }

  get count(): number {
    return this.calls.size;
  }

  where(id: EntityId): CalledHorse | null {
    const call = this.calls.get(id);
    return call ? { ...call.at, arrived: call.arrived, fade: call.plan.fade } : null;
  }

  /** Gives the horse to the caller and writes its position into `out`. Null if there is none with this model. */
  take(id: EntityId, modelKey: string, out: Point): CharacterInstance | null {
    const call = this.calls.get(id);
    if (!call) return null;
    if (call.cancelledAt !== null || call.modelKey !== modelKey) {
      this.drop(id);
      return null;
    }
    this.calls.delete(id);
    const { horse, at } = call;
    if (!call.arrived) this.onSound("neigh", at.x, at.z);
    out.x = at.x;
    out.z = at.z;
    horse.root.position.setAll(0);
    horse.root.rotation.setAll(0);
    for (const mesh of horse.meshes) mesh.visibility = 1;
    return horse;
  }

  dispose(): void {
    for (const id of this.calls.keys()) this.drop(id);
  }

  private drop(id: EntityId): void {
    this.calls.get(id)?.horse.dispose();
    this.calls.delete(id);
  }

  private place(call: HorseCall, now: number): void {
    const { plan, horse, at, runMs } = call;
    const elapsed = now - call.start;
    const share = runMs <= 0 ? 1 : clamp01(elapsed / runMs);
    const { x, z } = callProgress(plan, share, spot);
    const passed = now - call.sampledAt;
    if (passed > 1) {
      call.speed = 0.6 * call.speed + (0.4 * Math.hypot(x - at.x, z - at.z)) / (passed / 1000);
      call.sampledAt = now;
      at.x = x;
      at.z = z;
    }
    horse.root.position.set(x, groundHeight(x, z), z);
    horse.root.rotation.y = facingToYaw(this.heading(call, share));

    let visibility = plan.fade ? clamp01(elapsed / CALL_FADE_IN_MS) : 1;
    if (call.cancelledAt !== null) {
      visibility = Math.min(visibility, clamp01(1 - (now - call.cancelledAt) / CALL_FADE_OUT_MS));
    }
    for (const mesh of horse.meshes) mesh.visibility = visibility;
    call.gait.update(share >= 1 ? 0 : call.speed, now);
    if (call.cancelledAt === null) this.sound(call, share >= 1, elapsed);
  }

  private heading({ plan, facing }: HorseCall, share: number): number {
    if (plan.fade || share >= 1) return facing;
    const run = Math.atan2(plan.to.z - plan.from.z, plan.to.x - plan.from.x);
    return lerpAngle(run, facing, clamp01((share - TURNS_FROM) / (1 - TURNS_FROM)));
  }

  private sound(call: HorseCall, done: boolean, elapsed: number): void {
    const { x, z } = call.at;
    if (done) {
      if (!call.arrived) this.onSound("neigh", x, z);
      call.arrived = true;
      return;
    }
    const beat = Math.floor(elapsed / HOOFBEAT_MS) + 1;
    if (call.plan.fade || beat <= call.hoofbeats) return;
    call.hoofbeats = beat;
    this.onSound("hoof", x, z);
  }
}

/** Position of the horse after this share of its run. It slows down towards the end. */
function callProgress({ from, to }: CallPlan, share: number, out: Point): Point {
  const eased = 1 - (1 - share) ** 2;
  out.x = from.x + (to.x - from.x) * eased;
  out.z = from.z + (to.z - from.z) * eased;
  return out;
}

/** Finds a path from behind the rider to his side, without obstacles and on even ground. */
export function callPath(
  rider: Readonly<Point>,
  facing: number,
  clear: (from: Point, to: Point) => boolean,
  height: (x: number, z: number) => number,
): CallPlan {
  const side = (sign: number): Point => ({
    x: rider.x - sign * Math.sin(facing) * CALL_SIDE_OFFSET,
    z: rider.z + sign * Math.cos(facing) * CALL_SIDE_OFFSET,
  });
  const sides = [side(1), side(-1)];
  const to = sides.find((spot) => clear(rider, spot)) ?? sides[0]!;
  for (const angle of CALL_ANGLES) {
    const direction = facing + Math.PI + angle;
    for (const distance of CALL_DISTANCES) {
      const from = { x: rider.x + Math.cos(direction) * distance, z: rider.z + Math.sin(direction) * distance };
      if (clear(from, to) && isEven(from, to, height)) return { from, to, fade: false };
    }
  }
  return { from: { ...to }, to, fade: true };
}

function isEven(from: Point, to: Point, height: (x: number, z: number) => number): boolean {
  const level = height(to.x, to.z);
  const steps = Math.max(1, Math.ceil(Math.hypot(to.x - from.x, to.z - from.z) / 0.5));
  for (let i = 0; i <= steps; i++) {
    const share = i / steps;
    const ground = height(from.x + (to.x - from.x) * share, from.z + (to.z - from.z) * share);
    if (Math.abs(ground - level) > CALL_MAX_RISE) return false;
  }
  return true;
}
