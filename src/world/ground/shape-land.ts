import type { Pace } from "#platform/page/pace";
import { type LandPlan, type LandShape, landShapeSteps } from "./land-shape";

/** In a worker, while the page reads models; where it can have none, in steps that leave room for the player. */
export async function shapeLand(plan: LandPlan, pace: Pace): Promise<LandShape> {
  try {
    return await inWorker(plan);
  } catch {
    return pace.run(landShapeSteps(plan));
  }
}

function inWorker(plan: LandPlan): Promise<LandShape> {
  return new Promise((resolve, reject) => {
    const worker = new Worker(new URL("./land-worker.ts", import.meta.url), { type: "module" });
    worker.onmessage = ({ data }: MessageEvent<LandShape>) => {
      worker.terminate();
      resolve(data);
    };
    worker.onerror = reject;
    // No land depends on these, and copying them would take longer than all the rest.
    const map = { ...plan.map, items: {}, quests: [], monsters: {}, recipes: [], skills: {} };
    worker.postMessage({ ...plan, map });
  });
}
