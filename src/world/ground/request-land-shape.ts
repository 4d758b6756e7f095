import { askWorker } from "#platform/page/start-worker";
import type { TimeSlices } from "#platform/page/time-slices";
import { type LandPlan, type LandShape, landShapeSteps } from "./land-shape";

/** In a worker, while the page reads models; where it can have none, in steps that leave room for the player. */
export async function requestLandShape(plan: LandPlan, slices: TimeSlices): Promise<LandShape> {
  const start = () => new Worker(new URL("./land-worker.ts", import.meta.url), { type: "module" });
  // No land depends on these, and copying them would take longer than all the rest.
  const map = { ...plan.map, items: {}, quests: [], monsters: {}, recipes: [], skills: {} };
  return (await askWorker<LandShape>(start, { ...plan, map })) ?? slices.run(landShapeSteps(plan));
}
