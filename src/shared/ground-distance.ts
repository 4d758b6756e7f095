/** Metres over the ground. `Math.hypot` allocates at each call, and a frame needs hundreds. */
export function groundDistance(dx: number, dz: number): number {
  return Math.sqrt(dx * dx + dz * dz);
}
