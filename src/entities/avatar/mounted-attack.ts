/** Attacks on horseback: strikes to both sides, and thrown daggers for assassins. */
import {
  ANIM_SPEED,
  ATTACK_CLIP_MS,
  ATTACK_HIT_FRACTION,
  PLAYER_ATTACK_ANIM_SPEED,
} from "#shared/character/cast-timing";
import type { AvatarKind } from "./avatar-options";
import { DaggerFlights, type DaggerTarget, type FlightInfo } from "./dagger-flights";
import type { HeldItem, HeldItems } from "./held-items";
import type { RideClips, UpperClip } from "./ride-clips";
import {
  proceduralSwingPose,
  type RiderPose,
  restingPose,
  type Side,
  throwPose,
  torsoFollowPose,
} from "./rider-motion";

const MAGE_RIDE_POSE_SCALE = 0.55;
const ASSASSIN_RIDE_SWING_MS = 1400;

interface Strike {
  start: number;
  ms: number;
  side: Side;
  aim: number | null;
  clip: UpperClip | null;
}

/** A moment of a strike. `u`: its progress, 0 to 1. */
export type StrikeMoment = Pick<Strike, "side" | "aim"> & { u: number };

/** For tests. `parents`: parent nodes of the items in the right and the left hand. */
export interface RideAttackInfo {
  side: Side;
  u: number | null;
  pose: RiderPose | null;
  flights: FlightInfo[];
  parents: (string | null)[];
}

export class MountedAttack {
  readonly flights = new DaggerFlights();
  /** Freezes the pose at this moment of a strike while it isn't null. For tests and tools. */
  rideAtkHold: StrikeMoment | null = null;
  private strike: Strike | null = null;
  private side: Side = -1;
  private readonly pose = restingPose();

  constructor(
    private readonly kind: AvatarKind,
    private readonly items: HeldItems,
    private readonly clips: RideClips,
  ) {}

  /** `aim`: angle to the target, positive to the right. */
  start(now: number, intervalMs: number, aim: number | null): void {
    this.side =
      this.kind === "assassin"
        ? nextThrowHand(this.side, (side) => this.flights.isOut(this.itemOf(side)))
        : swingSide(aim, this.side);
    this.strike = { start: now, ms: rideSwingMs(intervalMs), side: this.side, aim, clip: this.clipOf(this.side) };
  }

  /** Call it right after `start`. */
  throwDagger(target: DaggerTarget, now: number, hitDelayMs: number, flyMs: number): void {
    const item = this.itemOf(this.side);
    if (!item) return;
    const { strike } = this;
    const releaseAt = strike ? Math.max(now, strike.start + strike.ms * ATTACK_HIT_FRACTION) : now + hitDelayMs;
    this.flights.throw(item, target, releaseAt, now + hitDelayMs + flyMs, flyMs);
  }

  /** How many ms the weapon trail of the current strike still lasts; null without a strike. */
  swingMs(now: number): number | null {
    if (!this.strike) return null;
    return this.kind === "assassin" ? ASSASSIN_RIDE_SWING_MS : this.strike.start + this.strike.ms - now;
  }

  end(): void {
    this.flights.endFlights();
    this.strike = null;
  }

  /** @frame Moves the arms. Returns how the rest of the body moves with them, or null between strikes. */
  apply(now: number): RiderPose | null {
    if (this.strike && now >= this.strike.start + this.strike.ms) this.strike = null;
    const { strike, rideAtkHold: held } = this;
    const side = held?.side ?? this.side;
    const u = held?.u ?? (strike ? (now - strike.start) / strike.ms : 0);
    const clip = held ? this.clipOf(side) : (strike?.clip ?? null);
    this.clips.apply(clip, u, side);
    if (!held && !strike) return null;
    if (this.kind === "assassin") return throwPose(u, side, this.pose);
    return this.swingPose(u, side, (held ?? strike)!.aim, clip);
  }

  /** For tests: the current strike, and where both weapons are. */
  rideAttackInfo(now: number): RideAttackInfo {
    const { strike, rideAtkHold, items } = this;
    const u = rideAtkHold?.u ?? (strike && (now - strike.start) / strike.ms);
    return {
      side: rideAtkHold?.side ?? this.side,
      u,
      pose: u === null ? null : structuredClone(this.pose),
      flights: this.flights.info(items.right),
      parents: [items.right, items.left].map((item) => item?.node.parent?.name ?? null),
    };
  }

  private itemOf(side: Side): HeldItem | null {
    return side > 0 ? this.items.right : this.items.left;
  }

  private clipOf(side: Side): UpperClip | null {
    return this.kind === "assassin" ? null : this.clips.upperClip(side);
  }

  private swingPose(u: number, side: Side, aim: number | null, clip: UpperClip | null): RiderPose {
    if (!clip) return proceduralSwingPose(u, side, this.pose);
    const pose = torsoFollowPose(u, side, aim, this.pose);
    if (this.kind === "mage") {
      pose.lean *= MAGE_RIDE_POSE_SCALE;
      pose.twist *= MAGE_RIDE_POSE_SCALE;
      pose.bow *= MAGE_RIDE_POSE_SCALE;
    }
    return pose;
  }
}

function opposite(side: Side): Side {
  return side > 0 ? -1 : 1;
}

/** The side of the target. If it is straight ahead, or if there is none, the sides alternate. */
function swingSide(aim: number | null, current: Side): Side {
  if (aim === null || Math.abs(Math.sin(aim)) <= 0.2) return opposite(current);
  return aim > 0 ? 1 : -1;
}

/** The hands alternate, unless the other hand's dagger is still in the air. */
function nextThrowHand(current: Side, isOut: (side: Side) => boolean): Side {
  const other = opposite(current);
  return isOut(other) && !isOut(current) ? current : other;
}

/** Duration of a strike: that of its clip, limited by the attack interval. */
function rideSwingMs(intervalMs: number): number {
  const clip = ATTACK_CLIP_MS / (ANIM_SPEED * PLAYER_ATTACK_ANIM_SPEED);
  return intervalMs > 0 && intervalMs < clip ? intervalMs : clip;
}
