/** How a drop falls and bounces, and how it flies to the player who picks it up. Seconds and metres. */
import { clamp01 } from "#shared/clamp";
import { smoothstep } from "#shared/random/noise";

export const DROP_HEIGHT = 0.9;
const DROP_GRAVITY = 14;
/** Each bounce keeps this share of the speed. */
const BOUNCE_KEEP = 0.38;
const BOUNCE_COUNT = 2;
const FALL_SECONDS = Math.sqrt((2 * DROP_HEIGHT) / DROP_GRAVITY);
const PICKUP_FLIGHT_SECONDS = 0.42;

export const LANDING_SECONDS = landingSeconds();

function landingSeconds(): number {
  let total = FALL_SECONDS;
  let speed = DROP_GRAVITY * FALL_SECONDS;
  for (let i = 0; i < BOUNCE_COUNT; i++) {
    speed *= BOUNCE_KEEP;
    total += (2 * speed) / DROP_GRAVITY;
  }
  return total;
}

export function dropHeight(seconds: number): number {
  if (seconds <= 0) return DROP_HEIGHT;
  if (seconds < FALL_SECONDS) return DROP_HEIGHT - 0.5 * DROP_GRAVITY * seconds ** 2;
  let since = seconds - FALL_SECONDS;
  let speed = DROP_GRAVITY * FALL_SECONDS;
  for (let i = 0; i < BOUNCE_COUNT; i++) {
    speed *= BOUNCE_KEEP;
    const hop = (2 * speed) / DROP_GRAVITY;
    if (since < hop) return speed * since - 0.5 * DROP_GRAVITY * since ** 2;
    since -= hop;
  }
  return 0;
}

export interface PickupFlight {
  /** Progress of the flight, 0 to 1. */
  share: number;
  lift: number;
  scale: number;
  done: boolean;
}

/** @frame */
export function pickupFlight(seconds: number, out: PickupFlight): void {
  const u = clamp01(seconds / PICKUP_FLIGHT_SECONDS);
  out.share = 0.35 * smoothstep(0, 1, u) + 0.65 * u * u;
  out.lift = Math.sin(Math.PI * u) * 0.7;
  out.scale = 1 - 0.75 * u * u;
  out.done = seconds >= PICKUP_FLIGHT_SECONDS;
}
