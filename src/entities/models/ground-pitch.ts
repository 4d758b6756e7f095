/** The angle at which a fallen body lies on a slope. */
import { groundHeight } from "#world/ground/ground-height";

/** Limit of the angle, radians: anything steeper is a ledge or a wall. */
const STEEPEST = 0.45;

/** @frame The value for the body's `rotation.x`. `reach`: distance from its middle to its feet, metres. */
export function groundPitch(x: number, z: number, yaw: number, reach: number): number {
  const dx = Math.sin(yaw) * reach;
  const dz = Math.cos(yaw) * reach;
  const pitch = Math.atan2(groundHeight(x - dx, z - dz) - groundHeight(x + dx, z + dz), 2 * reach);
  return Math.min(STEEPEST, Math.max(-STEEPEST, pitch));
}
