/** Metres over the ground. `Math.hypot` takes memory for its numbers each time, and a frame asks for hundreds. */
export function groundDistance(dx: number, dz: number): number {
  return Math.sqrt(dx * dx + dz * dz);
}
