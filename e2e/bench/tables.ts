import type { FrameCosts } from "./profiles";

/** One line of a table. */
export type Figures = Record<string, string | number>;

/** The figures of one place, for a table with a line for each. */
export function costRow(name: string, costs: FrameCosts): Figures {
  return {
    "": name,
    "main thread, ms": costs.main.toFixed(1),
    "own code, ms": costs.own.toFixed(2),
    "of it bodies": costs.bodies.toFixed(2),
    "of it the land": `${costs.land.toFixed(2)} (${((100 * costs.land) / costs.main).toFixed(1)}%)`,
    "engine, ms": costs.engine.toFixed(2),
    "draw calls": costs.drawCalls,
    "kB claimed": Math.round(costs.bytes / 1000),
    "own bytes": Math.round(costs.ownBytes),
    "of the land": Math.round(costs.landBytes),
  };
}

/** Prints the functions that cost the most. */
export function printLargest(title: string, { functions, engineFunctions, greedy }: FrameCosts): void {
  console.log(`\n${title}`);
  for (const [name, ms] of functions) if (ms >= 0.02) console.log(`  ${ms.toFixed(2).padStart(7)} ms  ${name}`);
  for (const [name, ms] of engineFunctions)
    if (ms >= 0.2) console.log(`  ${ms.toFixed(2).padStart(7)} ms  engine: ${name}`);
  for (const [name, bytes] of greedy) if (bytes >= 100) console.log(`  ${bytes.toFixed(0).padStart(7)} B   ${name}`);
}

export function megabytes(bytes: number): string {
  return `${(bytes / 1e6).toFixed(2)} MB`;
}
