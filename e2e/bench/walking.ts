/** How long the page stands still, at the worst, while the player runs from one end of the map to the other. */

import { ClientSources } from "./client-sources";
import type { PlayedGame, Playground } from "./played-game";
import { nearestOwn, type Profile, stopProfiler } from "./profiles";
import type { Figures } from "./tables";

const STEP_MS = 50;
/** Metres a second: a fast horse. */
const SPEED = 12;
/** Metres that stay free at each end. */
const EDGE = 30;
/** Blocks of which it says what ran in them. */
const EXPLAINED = 4;

interface Task {
  /** Microseconds of the browser's clock. */
  start: number;
  end: number;
  /** Ms of processor time. */
  ms: number;
}

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  ts: number;
  dur?: number;
  /** Without the time in which others had the processor. */
  tdur?: number;
  args: { name?: string };
}

export async function benchWalking(playground: Playground): Promise<Figures[]> {
  const sources = new ClientSources(playground.client);
  const figures: Figures[] = [];
  for (const quality of ["low", "high"] as const) {
    const game = await playground.enter({ quality });
    const { state, room } = game.player;
    const end = room.info.size / 2 - EDGE;
    state.x = 0;
    state.z = -end;
    await game.waitFrames(30);
    const { tasks, profile } = await watch(game, () => run(game, end));
    tasks.sort((a, b) => b.ms - a.ms);
    figures.push({
      "": `${2 * end} m, ${quality}`,
      "longest block, ms": tasks[0]!.ms.toFixed(0),
      "tenth longest": (tasks[9]?.ms ?? 0).toFixed(0),
      "blocks over 50 ms": tasks.filter(({ ms }) => ms > 50).length,
    });
    for (const task of tasks.slice(0, EXPLAINED)) {
      console.log(`  ${task.ms.toFixed(0).padStart(4)} ms, ${quality}: ${ranIn(task, profile, sources).join(", ")}`);
    }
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

async function watch(game: PlayedGame, act: () => Promise<void>) {
  const { page, devtools } = game;
  const tracing = await page.context().browser()!.newBrowserCDPSession();
  const events: TraceEvent[] = [];
  tracing.on("Tracing.dataCollected", ({ value }) => {
    events.push(...(value as unknown as TraceEvent[]));
  });
  await devtools.send("Profiler.enable");
  await devtools.send("Profiler.start");
  await tracing.send("Tracing.start", {
    transferMode: "ReportEvents",
    traceConfig: { includedCategories: ["disabled-by-default-devtools.timeline"], excludedCategories: ["*"] },
  });
  await act();
  const complete = new Promise((done) => tracing.once("Tracing.tracingComplete", done));
  await tracing.send("Tracing.end");
  await complete;
  const profile = await stopProfiler(game);
  await tracing.detach();

  const thread = ({ pid, tid }: TraceEvent) => `${pid}/${tid}`;
  const pages = new Set(events.filter(({ args }) => args.name === "CrRendererMain").map(thread));
  const tasks = events
    .filter((event) => event.name === "RunTask" && event.tdur && pages.has(thread(event)))
    .map(({ ts, dur = 0, tdur = 0 }): Task => ({ start: ts, end: ts + dur, ms: tdur / 1000 }));
  return { tasks, profile };
}

/** The functions of ours that took the most of the task, with their share in percent. */
function ranIn({ start, end }: Task, profile: Profile, sources: ClientSources): string[] {
  const names = nearestOwn(profile, sources);
  const counts = new Map<string, number>();
  let [at, all] = [profile.startTime, 0];
  for (const [index, delta] of (profile.timeDeltas ?? []).entries()) {
    at += delta;
    if (at < start || at > end) continue;
    const name = names.get(profile.samples![index]!)!;
    counts.set(name, (counts.get(name) ?? 0) + 1);
    all++;
  }
  const sorted = [...counts].sort(([, a], [, b]) => b - a).slice(0, 5);
  return sorted.map(([name, count]) => `${name} ${((100 * count) / all).toFixed(0)}%`);
}
