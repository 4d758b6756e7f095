/** Finds the long tasks that block the page's main thread, and the functions that ran in them. */

import type { CDPSession, Page } from "playwright-core";
import type { ClientSources } from "./client-sources";
import { nearestOwn, type Profile, stopProfiler } from "./profiles";

export interface Block {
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
  /** Processor time: `dur` without the time in which other threads had the processor. */
  tdur?: number;
  args: { name?: string; elementCount?: number; dumps?: { process_totals?: { private_footprint_bytes: string } } };
}

/** Records a trace of the whole browser while `act` runs. */
export async function trace(browser: CDPSession, category: string, act: () => Promise<unknown>): Promise<TraceEvent[]> {
  const events: TraceEvent[] = [];
  browser.on("Tracing.dataCollected", ({ value }) => {
    events.push(...(value as unknown as TraceEvent[]));
  });
  const traceConfig = { includedCategories: [category], excludedCategories: ["*"] };
  await browser.send("Tracing.start", { transferMode: "ReportEvents", traceConfig });
  await act();
  const complete = new Promise((done) => browser.once("Tracing.tracingComplete", done));
  await browser.send("Tracing.end");
  await complete;
  await browser.detach();
  return events;
}

/** All tasks of the page's main thread while `act` runs, the longest first. */
export async function watchBlocks(
  { page, devtools }: { page: Page; devtools: CDPSession },
  act: () => Promise<void>,
): Promise<{ blocks: Block[]; profile: Profile }> {
  const browser = await page.context().browser()!.newBrowserCDPSession();
  await devtools.send("Profiler.enable");
  await devtools.send("Profiler.start");
  const events = await trace(browser, "disabled-by-default-devtools.timeline", act);
  const profile = await stopProfiler({ devtools });

  const thread = ({ pid, tid }: TraceEvent) => `${pid}/${tid}`;
  const pages = new Set(events.filter(({ args }) => args.name === "CrRendererMain").map(thread));
  const blocks = events
    .filter((event) => event.name === "RunTask" && event.tdur && pages.has(thread(event)))
    .map(({ ts, dur = 0, tdur = 0 }): Block => ({ start: ts, end: ts + dur, ms: tdur / 1000 }));
  return { blocks: blocks.sort((a, b) => b.ms - a.ms), profile };
}

/** The functions of ours that took the most of the block, with their share in percent. */
export function ranIn({ start, end }: Block, profile: Profile, sources: ClientSources): string[] {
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
