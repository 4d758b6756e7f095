/**
 * News from the server are old: while the character walks, they show it where it was a moment ago. Pulled to that
 * place it would drag its feet and slide on after every stop. So the server's place is first looked for on the way
 * that was just walked; only what lies beside that way is a difference.
 */
import type { Point } from "../../shared/protocol/words";

/** A slower line than this shows as a pull after all. */
const MEMORY_MS = 800;
const POINTS = 128;

export class WalkedPath {
  // A ring: the newest point stands before `next`.
  private readonly t = new Float64Array(POINTS).fill(Number.NEGATIVE_INFINITY);
  private readonly x = new Float64Array(POINTS);
  private readonly z = new Float64Array(POINTS);
  private next = 0;

  /** Every frame, standing too. */
  push(now: number, { x, z }: Readonly<Point>): void {
    this.t[this.next] = now;
    this.x[this.next] = x;
    this.z[this.next] = z;
    this.next = (this.next + 1) % POINTS;
  }

  /** After a jump. */
  clear(): void {
    this.t.fill(Number.NEGATIVE_INFINITY);
  }

  /** Fills `out` with the server's place, moved on by what was walked since the character was there. */
  catchUp(now: number, position: Readonly<Point>, server: Readonly<Point>, out: Point): Point {
    let best = (server.x - position.x) ** 2 + (server.z - position.z) ** 2;
    let { x: nearX, z: nearZ } = position;
    let { x: toX, z: toZ } = position;
    for (let back = 1; back <= POINTS; back++) {
      const i = (this.next - back + POINTS) % POINTS;
      if (now - this.t[i]! > MEMORY_MS) break;
      const fromX = this.x[i]!;
      const fromZ = this.z[i]!;
      const dx = toX - fromX;
      const dz = toZ - fromZ;
      const length = dx * dx + dz * dz;
      const along = length > 0 ? ((server.x - fromX) * dx + (server.z - fromZ) * dz) / length : 0;
      const share = Math.min(1, Math.max(0, along));
      const x = fromX + dx * share;
      const z = fromZ + dz * share;
      const distance = (server.x - x) ** 2 + (server.z - z) ** 2;
      if (distance < best) {
        best = distance;
        nearX = x;
        nearZ = z;
      }
      toX = fromX;
      toZ = fromZ;
    }
    out.x = position.x + server.x - nearX;
    out.z = position.z + server.z - nearZ;
    return out;
  }
}
