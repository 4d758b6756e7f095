/** Daggers that assassins throw on horseback. Each flies to its target and returns to the hand. */
import { Space } from "@babylonjs/core/Maths/math.axis";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { clamp01 } from "#shared/clamp";
import { type HeldItem, putInHand } from "./held-items";

export interface DaggerTarget {
  readonly root: TransformNode;
  readonly height: number;
}

interface DaggerFlight {
  item: HeldItem;
  target: DaggerTarget;
  launchAt: number;
  arriveAt: number;
  backAt: number;
  phase: "in hand" | "out" | "back";
  from: Vector3;
  turn: Vector3;
  last: number;
}

/** `hand`: 1 is the right one, -1 the left one. */
export interface FlightInfo {
  hand: 1 | -1;
  phase: DaggerFlight["phase"];
  parent: string | null;
  at: number[];
}

const DAGGER_MIN_RETURN_MS = 120;
/** Shortest flight, so that the dagger can be seen. */
const MIN_FLIGHT_MS = 60;
const SPIN_PER_MS = 0.03;

const aim = new Vector3();
const handPoint = new Vector3();
const spinAxis = new Vector3();

export class DaggerFlights {
  private readonly flights: DaggerFlight[] = [];

  isOut(item: HeldItem | null): boolean {
    return this.flights.some((flight) => flight.item === item);
  }

  /** `releaseAt`: when the dagger leaves the hand. */
  throw(item: HeldItem, target: DaggerTarget, releaseAt: number, arriveAt: number, flyMs: number): void {
    if (this.isOut(item) || item.node.isDisposed() || item.hand.isDisposed()) return;
    this.flights.push({
      item,
      target,
      launchAt: Math.min(arriveAt - MIN_FLIGHT_MS, releaseAt),
      arriveAt,
      backAt: arriveAt + Math.max(DAGGER_MIN_RETURN_MS, flyMs),
      phase: "in hand",
      from: new Vector3(),
      turn: new Vector3(),
      last: releaseAt,
    });
  }

  /** For tests: all daggers in the air. `right`: the item of the right hand. */
  info(right: HeldItem | null): FlightInfo[] {
    return this.flights.map(({ item, phase }) => ({
      hand: item === right ? 1 : -1,
      phase,
      parent: item.node.parent?.name ?? null,
      at: item.node
        .getAbsolutePosition()
        .asArray()
        .map((value) => Math.round(value * 100) / 100),
    }));
  }

  /** The server has reported the hit earlier than expected: the dagger arrives now. */
  daggerLanded(target: DaggerTarget, now: number): void {
    for (const flight of this.flights) {
      if (flight.target !== target || flight.phase !== "out" || flight.arriveAt <= now) continue;
      flight.backAt -= flight.arriveAt - now;
      flight.arriveAt = now;
    }
  }

  /** @frame */
  tickFlights(now: number): void {
    for (let i = this.flights.length - 1; i >= 0; i--) {
      const flight = this.flights[i]!;
      if (now >= flight.backAt || flight.item.node.isDisposed() || flight.target.root.isDisposed()) {
        catchDagger(flight);
        this.flights.splice(i, 1);
      } else if (now >= flight.launchAt) fly(flight, now);
    }
  }

  /** Puts all daggers back into the hands. Call it before the hands or the weapon change. */
  endFlights(): void {
    for (const flight of this.flights) catchDagger(flight);
    this.flights.length = 0;
  }
}

/** A point on a flat arc, which is higher for longer distances. */
export function daggerArc(from: Vector3, to: Vector3, share: number, out: Vector3): Vector3 {
  const t = clamp01(share);
  const rise = 0.15 + 0.045 * Math.hypot(to.x - from.x, to.z - from.z);
  Vector3.LerpToRef(from, to, t, out);
  out.y += rise * Math.sin(Math.PI * t);
  return out;
}

function fly(flight: DaggerFlight, now: number): void {
  const { item, target, from, turn } = flight;
  const { node, hand } = item;
  if (flight.phase === "in hand") {
    hand.computeWorldMatrix(true);
    node.computeWorldMatrix(true);
    node.setParent(null);
    from.copyFrom(node.position);
    flight.phase = "out";
    flight.last = now;
  }
  aim.copyFrom(target.root.position);
  aim.y += 0.55 * target.height;
  if (flight.phase === "out" && now >= flight.arriveAt) {
    flight.phase = "back";
    turn.copyFrom(aim);
  }
  if (flight.phase === "out") {
    daggerArc(from, aim, (now - flight.launchAt) / Math.max(1, flight.arriveAt - flight.launchAt), node.position);
  } else {
    handPoint.copyFrom(hand.getAbsolutePosition());
    daggerArc(turn, handPoint, (now - flight.arriveAt) / Math.max(1, flight.backAt - flight.arriveAt), node.position);
  }
  spinAxis.set(aim.z - from.z, 0, from.x - aim.x);
  if (spinAxis.lengthSquared() > 1e-6) {
    node.rotate(spinAxis.normalize(), SPIN_PER_MS * Math.min(100, now - flight.last), Space.WORLD);
  }
  flight.last = now;
}

function catchDagger({ item }: DaggerFlight): void {
  if (!item.node.isDisposed() && !item.hand.isDisposed()) putInHand(item);
}
