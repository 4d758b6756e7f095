/**
 * Lives as many random lives as one likes, on all processors: `npm run lives -- 10000`. Of those that show a fault it
 * prints the shortest and lives it again. A second number is the first seed: `npm run lives -- 1 4711` is one life.
 */
import { spawn } from "node:child_process";
import { existsSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { availableParallelism, tmpdir } from "node:os";
import { join } from "node:path";
import type { Life } from "./random-life";

/** Lives that one process lives after each other, in the same world. What a page leaves behind there stays in memory. */
const ROW = 50;

const [count = 1_000, first = 1] = process.argv.slice(3).map(Number);
const folder = mkdtempSync(join(tmpdir(), "lives-"));

async function row(from: number, length: number): Promise<Life[]> {
  const file = join(folder, `${from}-${length}`);
  const words = [
    "node_modules/vitest/vitest.mjs",
    "run",
    "--project",
    "unit",
    "--silent=true",
    "--test-timeout=0",
    "dev/testing/lives/random-lives.test.ts",
  ];
  const env = { ...process.env, LIVES_FIRST: `${from}`, LIVES_COUNT: `${length}`, LIVES_FILE: file };
  let told = "";
  const child = spawn(process.execPath, words, { env, stdio: ["ignore", "pipe", "pipe"] });
  for (const stream of [child.stdout, child.stderr]) stream.on("data", (text) => (told += text));
  const code = await new Promise((exit) => child.on("exit", exit));
  const lives = existsSync(file) ? readFileSync(file, "utf8").trim().split("\n") : [];
  if (code !== 0) console.error(`The row from seed ${from} broke off after ${lives.length} lives:\n${told}`);
  rmSync(file, { force: true });
  return lives.map((line) => JSON.parse(line));
}

const isFaulty = ({ faults }: Life): boolean => faults.length > 0;
const tell = ({ seed, steps, faults }: Life): void =>
  console.log(`Seed ${seed}, ${steps.length} steps:\n  ${steps.join("\n  ")}\n=> ${faults.join("\n   ")}`);

const rows = Array.from({ length: Math.ceil(count / ROW) }, (_, index) => first + index * ROW);
const faulty: (Life & { rowFrom: number })[] = [];
let lived = 0;
async function work(): Promise<void> {
  for (let from = rows.shift(); from !== undefined; from = rows.shift()) {
    const rowFrom = from;
    const lives = await row(from, Math.min(ROW, first + count - from));
    faulty.push(...lives.filter(isFaulty).map((life) => ({ ...life, rowFrom })));
    for (const { seed, steps, faults } of lives.filter(isFaulty))
      console.log(`Seed ${seed}, step ${steps.length}: ${faults[0]}`);
    lived += lives.length;
    console.log(`${lived} lives, ${faulty.length} with a fault`);
  }
}
await Promise.all(Array.from({ length: Number(process.env.PROCESSES) || availableParallelism() }, work));

const [shortest] = faulty.sort((a, b) => a.steps.length - b.steps.length);
if (shortest) {
  tell(shortest);
  const { seed, rowFrom } = shortest;
  const again = (await row(seed, 1)).some(isFaulty);
  console.log(
    again
      ? `Again: npm run lives -- 1 ${seed}`
      : `Only after others: npm run lives -- ${seed - rowFrom + 1} ${rowFrom}`,
  );
}
rmSync(folder, { recursive: true });
process.exitCode = faulty.length > 0 || lived < count ? 1 : 0;
