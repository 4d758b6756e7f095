/** How long the page stands still, at the worst, while the player runs from one end of the map to the other. */

import type { PlayedGame, Playground } from "./played-game";
import type { Figures } from "./tables";

const STEP_MS = 50;
/** Metres a second: a fast horse. */
const SPEED = 12;
/** Metres that stay free at each end. */
const EDGE = 30;

export async function benchWalking(playground: Playground): Promise<Figures[]> {
  const figures: Figures[] = [];
  for (const quality of ["low", "high"] as const) {
    const game = await playground.enter({ quality });
    const { size } = game.player.room.info;
    const end = size / 2 - EDGE;
    game.player.state.x = 0;
    game.player.state.z = -end;
    await game.waitFrames(30);
    const tasks = await tasksWhile(game, () => run(game, end));
    const sorted = tasks.toSorted((a, b) => b - a);
    figures.push({
      "": `${2 * end} m, ${quality}`,
      "longest block, ms": sorted[0]!.toFixed(0),
      "tenth longest": (sorted[9] ?? 0).toFixed(0),
      "blocks over 50 ms": tasks.filter((ms) => ms > 50).length,
    });
    await game.close();
  }
  return figures;
}

function run({ player: { state } }: PlayedGame, end: number): Promise<void> {
  return new Promise((arrived) => {
    const steps = setInterval(() => {
      state.z += (SPEED * STEP_MS) / 1000;
      if (state.z < end) return;
      clearInterval(steps);
      arrived();
    }, STEP_MS);
  });
}

/** Ms of processor time of each task of the main thread. */
async function tasksWhile({ page }: PlayedGame, act: () => Promise<void>): Promise<number[]> {
  const browser = page.context().browser()!;
  const tracing = await browser.newBrowserCDPSession();
  const tasks: number[] = [];
  tracing.on("Tracing.dataCollected", ({ value }) => {
    for (const event of value as unknown as TraceEvent[]) {
      if (process.env.TRACE) console.log(JSON.stringify(event).slice(0, 300));
      if (event.name === "RunTask" && event.tdur) tasks.push(event.tdur / 1000);
    }
  });
  await tracing.send("Tracing.start", {
    transferMode: "ReportEvents",
    traceConfig: { includedCategories: ["disabled-by-default-devtools.timeline"], excludedCategories: ["*"] },
  });
  await act();
  const complete = new Promise((done) => tracing.once("Tracing.tracingComplete", done));
  await tracing.send("Tracing.end");
  await complete;
  await tracing.detach();
  return tasks;
}

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  tdur?: number;
}
