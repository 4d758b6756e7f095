import type { Pace } from "#platform/page/pace";
import { startWorker } from "#platform/page/start-worker";
import { type LandPlan, type LandShape, landShapeSteps } from "./land-shape";

/** In a worker, while the page reads models; where it can have none, in steps that leave room for the player. */
export async function shapeLand(plan: LandPlan, pace: Pace): Promise<LandShape> {
  const worker = startWorker(() => new Worker(new URL("./land-worker.ts", import.meta.url), { type: "module" }));
  const shape = worker && (await answerOf(worker, plan));
  return shape ?? pace.run(landShapeSteps(plan));
}

/** Null when it fails. */
function answerOf(worker: Worker, plan: LandPlan): Promise<LandShape | null> {
  // No land depends on these, and copying them would take longer than all the rest.
  const map = { ...plan.map, items: {}, quests: [], monsters: {}, recipes: [], skills: {} };
  return new Promise<LandShape | null>((resolve) => {
    worker.onmessage = ({ data }: MessageEvent<LandShape>) => resolve(data);
    worker.onerror = () => resolve(null);
    worker.postMessage({ ...plan, map });
  }).finally(() => worker.terminate());
}
