/** Writes the frame rate in the world to the shell's log, one line every 15 seconds. */

import { gameCanvas } from "#platform/page/page";
import { worldPresence } from "#platform/server/room-link";

const WINDOW_MS = 15_000;
/** Longer gaps between two frames are pauses, and don't count. */
const LONGEST_FRAME_MS = 1000;
const FEWEST_FRAMES = 30;

export function startFpsLog(log: (line: string) => void): void {
  let frames: number[] = [];
  let last = 0;
  let windowStart = 0;
  const onFrame = (now: number) => {
    requestAnimationFrame(onFrame);
    if (!worldPresence.inWorld || document.hidden) {
      last = 0;
      windowStart = now;
      if (frames.length > 0) frames = [];
      return;
    }
    if (last > 0 && now - last < LONGEST_FRAME_MS) frames.push(now - last);
    last = now;
    if (now - windowStart < WINDOW_MS) return;
    windowStart = now;
    if (frames.length > FEWEST_FRAMES) {
      const { width, height } = gameCanvas;
      log(`${frameStatistics(frames)} render=${width}x${height} monsters=${worldPresence.monsterNames()}`);
    }
    frames = [];
  };
  requestAnimationFrame(onFrame);
}

export function frameStatistics(frames: readonly number[]): string {
  const slowestFirst = frames.toSorted((a, b) => b - a);
  const slowest = slowestFirst.slice(0, Math.max(1, Math.floor(frames.length / 100)));
  const rate = (sample: readonly number[]) =>
    ((1000 * sample.length) / sample.reduce((sum, ms) => sum + ms, 0)).toFixed(1);
  const long = frames.filter((ms) => ms > 50).length;
  const max = Math.round(slowestFirst[0] ?? 0);
  return `fps avg=${rate(frames)} low1=${rate(slowest)} over50ms=${long} max=${max}ms frames=${frames.length}`;
}
