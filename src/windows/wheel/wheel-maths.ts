/** Angles of the wheel, in degrees clockwise. Segment 0 begins under the pointer. */
import type { WheelPrize, WheelSpinResult, WheelTier } from "#shared/protocol/economy/wheel";

const TURNS = 5;
/** Share of a segment, on each side of its middle, where the wheel may stop: never on a line. */
const SPREAD = 0.36;
const TIERS: readonly WheelTier[] = ["siradan", "nadir", "destansi", "buyuk"];

const wrap = (value: number, round: number): number => ((value % round) + round) % round;

/** The angle at which the segment lies under the pointer. */
export function segmentCentreAngle(index: number, count: number): number {
  return count === 0 ? 0 : wrap(360 - (index * 360) / count, 360);
}

export function wheelSegmentAt(angle: number, count: number): number {
  return wrap(Math.round((-angle * count) / 360), count);
}

/** `jitter`: -1 to 1, where in the segment. */
export function wheelStopAngle(from: number, index: number, count: number, jitter: number): number {
  const offset = (Math.max(-1, Math.min(1, jitter)) * SPREAD * 360) / count;
  return from + TURNS * 360 + wrap(segmentCentreAngle(index, count) + offset - from, 360);
}

export function easeOutQuart(progress: number): number {
  return 1 - (1 - Math.max(0, Math.min(1, progress))) ** 4;
}

/** Of equally good results, the first. */
export function bestWheelResult(
  results: readonly WheelSpinResult[],
  prizes: readonly WheelPrize[],
): WheelSpinResult | undefined {
  const score = ({ prizeId }: WheelSpinResult): number => {
    const prize = prizes.find(({ id }) => id === prizeId);
    return prize ? TIERS.indexOf(prize.tier) * 1e6 + prize.epValue : -1;
  };
  return results.reduce<WheelSpinResult | undefined>(
    (best, result) => (best && score(best) >= score(result) ? best : result),
    undefined,
  );
}
