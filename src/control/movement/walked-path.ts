/**
 * Server reconciliation. The server's positions arrive late: while the character walks, they show where it was a moment
 * ago. If it were pulled there, it would walk too slowly and slide after every stop. So the server's position is
 * compared with the path that was just walked, and only its distance from that path is corrected.
 */
import type { Point } from "#shared/protocol/words";

/** The path is remembered for this long. On a slower line, the character is pulled back after all. */
const LONGEST_LAG_MS = 800;
/** Time between two state updates. Some arrive late, by up to `LAG_ALLOWANCE_MS`. */
const UPDATE_MS = 50;
const LAG_ALLOWANCE_MS = 80;
/** How fast the measured lag falls again when the line gets better, ms per second. */
const LAG_RECOVERY = 200;
const POINTS = 128;
const STILL = 1e-4;

export class WalkedPath {
  // A ring buffer: the newest point stands before `next`. Positions are stored without the corrections (`corrected`),
  // so that a correction needn't change all of them.
  private readonly t = new Float64Array(POINTS).fill(Number.NEGATIVE_INFINITY);
  private readonly x = new Float64Array(POINTS);
  private readonly z = new Float64Array(POINTS);
  private next = 0;
  private readonly corrected = { x: 0, z: 0 };
  /** The longest delay of the server's positions that was measured while walking, ms. */
  private lag = 0;
  private walking = false;
  private readonly gap = { x: 0, z: 0 };

  /** How long it takes until a step comes back in a state update, seconds. */
  get newsAge(): number {
    return Math.max(0, this.lag - UPDATE_MS) / 1000;
  }

  /** Adds the current position. Call it before each `difference`, even while standing. */
  push(now: number, { x, z }: Readonly<Point>): void {
    const last = (this.next + POINTS - 1) % POINTS;
    this.t[this.next] = now;
    this.x[this.next] = x - this.corrected.x;
    this.z[this.next] = z - this.corrected.z;
    this.walking =
      Math.abs(this.x[this.next]! - this.x[last]!) > STILL || Math.abs(this.z[this.next]! - this.z[last]!) > STILL;
    if (this.walking) this.lag = Math.max(0, this.lag - ((now - this.t[last]!) * LAG_RECOVERY) / 1000);
    this.next = (this.next + 1) % POINTS;
  }

  /** Forgets the path. Call it after a jump. */
  clear(): void {
    this.t.fill(Number.NEGATIVE_INFINITY);
  }

  /** The vector from the nearest point of the walked path to the server's position. Reuses its result. */
  difference(now: number, server: Readonly<Point>): Readonly<Point> {
    const { gap } = this;
    const serverX = server.x - this.corrected.x;
    const serverZ = server.z - this.corrected.z;
    const memory = this.walking ? LONGEST_LAG_MS : Math.min(LONGEST_LAG_MS, this.lag + LAG_ALLOWANCE_MS);
    let best = Number.POSITIVE_INFINITY;
    let age = 0;
    const newest = (this.next + POINTS - 1) % POINTS;
    let toX = this.x[newest]!;
    let toZ = this.z[newest]!;
    for (let back = 1; back <= POINTS; back++) {
      const i = (this.next - back + POINTS) % POINTS;
      if (back > 1 && now - this.t[i]! > memory) break;
      const fromX = this.x[i]!;
      const fromZ = this.z[i]!;
      const dx = toX - fromX;
      const dz = toZ - fromZ;
      const length = dx * dx + dz * dz;
      const along = length > 0 ? ((serverX - fromX) * dx + (serverZ - fromZ) * dz) / length : 0;
      const share = Math.min(1, Math.max(0, along));
      const x = serverX - fromX - dx * share;
      const z = serverZ - fromZ - dz * share;
      const distance = x * x + z * z;
      if (distance < best) {
        best = distance;
        age = now - this.t[i]!;
        gap.x = x;
        gap.z = z;
      }
      toX = fromX;
      toZ = fromZ;
    }
    if (this.walking && age <= LONGEST_LAG_MS) this.lag = Math.max(this.lag, age);
    return gap;
  }

  /** Moves the character, and the whole path with it, by this share of the last difference. */
  close(position: Point, share: number): void {
    const dx = this.gap.x * share;
    const dz = this.gap.z * share;
    position.x += dx;
    position.z += dz;
    this.corrected.x += dx;
    this.corrected.z += dz;
  }
}
