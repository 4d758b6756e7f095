import { place, type Solid } from "../../kit/joinery/solid";
import type { Vec3 } from "../../kit/vector";

/** Brings a model to exact extents, its foot on the ground and its middle on the axis: the game counts on them. */
export function fitted(solids: readonly Solid[], extents: Vec3): Solid[] {
  const low = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  const high = low.map((value) => -value);
  for (const { positions } of solids.flat()) {
    positions.forEach((value, i) => {
      low[i % 3] = Math.min(low[i % 3] as number, value);
      high[i % 3] = Math.max(high[i % 3] as number, value);
    });
  }
  const scale = extents.map((extent, k) => extent / ((high[k] as number) - (low[k] as number)));
  const at = [0, 1, 2].map((k) => {
    const from = k === 1 ? (low[k] as number) : ((low[k] as number) + (high[k] as number)) / 2;
    return -from * (scale[k] as number);
  });
  return solids.map((solid) => place(solid, { at: at as unknown as Vec3, scale: scale as unknown as Vec3 }));
}
