import { askWorker } from "#platform/page/start-worker";
import type { TimeSlices } from "#platform/page/time-slices";
import { type LandPlan, type LandShape, landShapeSteps } from "./land-shape";

/**
 * Computes the shape in a worker, while the page reads models. Without a worker, in steps that don't block the page.
 */
export async function requestLandShape(plan: LandPlan, slices: TimeSlices): Promise<LandShape> {
  const start = () => new Worker(new URL("./land-worker.ts", import.meta.url), { type: "module" });
  // The shape doesn't depend on these, and copying them to the worker would take longer than all the rest.
  const map = { ...plan.map, items: {}, quests: [], monsters: {}, recipes: [], skills: {} };
  return (await askWorker<LandShape>(start, { ...plan, map })) ?? slices.run(landShapeSteps(plan));
}
