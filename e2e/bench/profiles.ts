/** What the browser's own profilers say about the frames of a running game. */

import type { ClientSources } from "./client-sources";
import type { PlayedGame } from "./played-game";

/** As the browser hands it over. */
export type Profile = Awaited<ReturnType<typeof stopProfiler>>;

/** Frames after which shaders, people and plants that come little by little are all there. */
export const SETTLED = 400;

const SAMPLE_US = 250;
const HEAP_SAMPLE_BYTES = 2048;

const BODIES = /^entities\/models\//;
const LAND = /^world\//;

/** Whose work it is: ours, or the engine's drawing of the scene with all that it calls by itself. */
type Owner = "own" | "engine" | "browser";

interface Call {
  functionName: string;
  url: string;
  lineNumber: number;
}

export interface FrameCosts {
  /** Ms of processor time in which the page's main thread worked, for each frame. */
  main: number;
  own: number;
  /** Part of `own`: moving and skinning bodies, which the game does in place of the engine. */
  bodies: number;
  /** Part of `own`: choosing which parts of the land are drawn, and animating them. */
  land: number;
  engine: number;
  drawCalls: number;
  /** Bytes allocated in each frame: all of them, those of our own code, and of that the land's. */
  bytes: number;
  ownBytes: number;
  landBytes: number;
  /** The costliest functions of our own, with what they call outside our code, in ms a frame. */
  functions: [name: string, ms: number][];
  /** The costliest functions of the engine, each without what it calls, in ms a frame. */
  engineFunctions: [name: string, ms: number][];
  /** Own functions that allocate the most, in bytes a frame. */
  greedy: [name: string, bytes: number][];
}

export async function frameCosts(game: PlayedGame, sources: ClientSources, frames: number): Promise<FrameCosts> {
  const { devtools } = game;
  await devtools.send("Performance.enable", { timeDomain: "threadTicks" });
  await devtools.send("Profiler.enable");
  await devtools.send("Profiler.setSamplingInterval", { interval: SAMPLE_US });
  await game.waitFrames(3);

  const before = await game.counts();
  const busyBefore = await busySeconds(game);
  await game.waitFrames(frames);
  const busy = (await busySeconds(game)) - busyBefore;
  const after = await game.counts();
  const count = after.frames - before.frames;

  // The profile only tells each function's share of `busy`: the profiler itself makes frames up to a third slower.
  await devtools.send("Profiler.start");
  await game.waitFrames(frames);
  const profile = await stopProfiler(game);
  await devtools.send("Profiler.disable");

  const samples = new Map<number, number>();
  for (const id of profile.samples ?? []) samples.set(id, (samples.get(id) ?? 0) + 1);
  const children = new Set(profile.nodes.flatMap((node) => node.children ?? []));
  const nodes = new Map(profile.nodes.map((node) => [node.id, node]));
  const time = new Shares(sources);
  const visit = (id: number, owner: Owner, own: string) => {
    const { callFrame, children: next = [] } = nodes.get(id)!;
    const here = time.add(callFrame, samples.get(id) ?? 0, owner, own);
    for (const child of next) visit(child, here.owner, here.own);
  };
  for (const { id } of profile.nodes) if (!children.has(id)) visit(id, "browser", "");
  const msPerSample = (busy * 1000) / time.total / count;

  const space = await claimedSpace(game, sources, frames);
  return {
    main: (busy * 1000) / count,
    own: time.of.own * msPerSample,
    bodies: time.ownIn(BODIES) * msPerSample,
    land: time.ownIn(LAND) * msPerSample,
    engine: time.of.engine * msPerSample,
    drawCalls: Math.round((after.drawCalls - before.drawCalls) / count),
    bytes: space.shares.total / space.frames,
    ownBytes: space.shares.of.own / space.frames,
    landBytes: space.shares.ownIn(LAND) / space.frames,
    functions: time.largest("own", msPerSample),
    engineFunctions: time.largest("engine", msPerSample),
    greedy: space.shares.largest("own", 1 / space.frames),
  };
}

/** Median of each figure; the lists are those of the last run. */
export function medianCosts(runs: readonly FrameCosts[]): FrameCosts {
  const median = (of: (costs: FrameCosts) => number) => {
    const sorted = runs.map(of).sort((a, b) => a - b);
    return sorted[sorted.length >> 1]!;
  };
  return {
    ...runs.at(-1)!,
    main: median(({ main }) => main),
    own: median(({ own }) => own),
    bodies: median(({ bodies }) => bodies),
    land: median(({ land }) => land),
    engine: median(({ engine }) => engine),
    drawCalls: median(({ drawCalls }) => drawCalls),
    bytes: median(({ bytes }) => bytes),
    ownBytes: median(({ ownBytes }) => ownBytes),
    landBytes: median(({ landBytes }) => landBytes),
  };
}

/** What is allocated: `shares` counts the bytes of all these frames together. */
export async function claimedSpace(game: PlayedGame, sources: ClientSources, frames: number) {
  const { devtools } = game;
  await devtools.send("HeapProfiler.enable");
  await devtools.send("HeapProfiler.startSampling", {
    samplingInterval: HEAP_SAMPLE_BYTES,
    includeObjectsCollectedByMajorGC: true,
    includeObjectsCollectedByMinorGC: true,
  });
  const before = await game.counts();
  await game.waitFrames(frames);
  const { profile } = await devtools.send("HeapProfiler.stopSampling");
  const after = await game.counts();
  await devtools.send("HeapProfiler.disable");
  const shares = new Shares(sources);
  type Node = typeof profile.head;
  const visit = ({ callFrame, selfSize, children }: Node, owner: Owner, own: string) => {
    const here = shares.add(callFrame, selfSize, owner, own);
    for (const child of children) visit(child, here.owner, here.own);
  };
  visit(profile.head, "browser", "");
  return { shares, frames: after.frames - before.frames };
}

/** By id of a node: the function of ours that it was called from, else its own name. */
export function nearestOwn({ nodes }: Profile, sources: ClientSources): Map<number, string> {
  const names = new Map<number, string>();
  const byId = new Map(nodes.map((node) => [node.id, node]));
  const visit = (id: number, caller: string) => {
    const { callFrame, children = [] } = byId.get(id)!;
    const file = sources.fileOf(callFrame.url, callFrame.lineNumber);
    let here = caller;
    if (file.startsWith("src/")) here = ownName(callFrame, file);
    else if (drawsScene(callFrame, file, caller)) here = "";
    names.set(id, here || callFrame.functionName);
    for (const child of children) visit(child, here);
  };
  visit(nodes[0]!.id, "");
  return names;
}

function ownName({ functionName }: Call, file: string): string {
  return `${functionName || "(unnamed)"} ${file.slice("src/".length)}`;
}

/** Adds up what each owner and each own function costs. */
class Shares {
  readonly of: Record<Owner, number> = { own: 0, engine: 0, browser: 0 };
  private readonly functions: Record<Owner, Map<string, number>> = {
    own: new Map(),
    engine: new Map(),
    browser: new Map(),
  };

  constructor(private readonly sources: ClientSources) {}

  get total(): number {
    return this.of.own + this.of.engine + this.of.browser;
  }

  /**
   * `owner` and `own` are those of the caller. Library code counts as theirs: a vector that our code sets is our cost.
   */
  add(call: Call, amount: number, owner: Owner, own: string): { owner: Owner; own: string } {
    if (call.functionName === "(idle)") return { owner, own };
    const file = this.sources.fileOf(call.url, call.lineNumber);
    let here = { owner, own };
    if (file.startsWith("src/") && !answersEngine(call)) here = { owner: "own", own: ownName(call, file) };
    else if (drawsScene(call, file, own)) here = { owner: "engine", own: "" };
    this.of[here.owner] += amount;
    const functions = this.functions[here.owner];
    const name = here.owner === "own" ? here.own : call.functionName;
    functions.set(name, (functions.get(name) ?? 0) + amount);
    return here;
  }

  /** What our own code in these files costs. */
  ownIn(files: RegExp): number {
    let sum = 0;
    for (const [name, amount] of this.functions.own)
      if (files.test(name.slice(name.lastIndexOf(" ") + 1))) sum += amount;
    return sum;
  }

  largest(owner: Owner, unit: number): [string, number][] {
    const sorted = [...this.functions[owner]].sort(([, a], [, b]) => b - a);
    return sorted.slice(0, 15).map(([name, amount]) => [name, amount * unit]);
  }
}

export async function busySeconds({ devtools }: PlayedGame): Promise<number> {
  const { metrics } = await devtools.send("Performance.getMetrics");
  return metrics.find(({ name }) => name === "TaskDuration")!.value;
}

/**
 * Functions of ours that the engine calls in its loops over all meshes, and that count as the engine's. The browser
 * inlines the first one, and would count the whole loop as ours; the second one mostly calls the engine again.
 */
function answersEngine({ functionName }: Call): boolean {
  return functionName.endsWith("getActiveMeshCandidates") || functionName === "isStillReady";
}

/** The engine's `render` can be missing from the profile, because the browser inlines it into our frame loop. */
function drawsScene({ functionName }: Call, file: string, caller: string): boolean {
  if (!file.includes("@babylonjs/core/")) return false;
  return (functionName === "render" && file.includes("/scene")) || caller.endsWith("/frame-loop.ts");
}

export async function stopProfiler({ devtools }: Pick<PlayedGame, "devtools">) {
  const { profile } = await devtools.send("Profiler.stop");
  return profile;
}
