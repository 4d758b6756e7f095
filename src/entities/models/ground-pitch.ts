/** How a fallen body lies on a slope. */
import { groundHeight } from "#world/ground/ground-height";

/** Of ledges and walls, which nobody lies on. */
const STEEPEST = 0.45;

/** @frame For `rotation.x` of a body that looks along its yaw. `reach`: metres from its middle to its feet. */
export function groundPitch(x: number, z: number, yaw: number, reach: number): number {
  const dx = Math.sin(yaw) * reach;
  const dz = Math.cos(yaw) * reach;
  const pitch = Math.atan2(groundHeight(x - dx, z - dz) - groundHeight(x + dx, z + dz), 2 * reach);
  return Math.min(STEEPEST, Math.max(-STEEPEST, pitch));
}
