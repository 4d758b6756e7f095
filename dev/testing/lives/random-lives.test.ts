// @vitest-environment happy-dom
import { appendFileSync } from "node:fs";
import { expect, test } from "vitest";
import { RandomLives } from "./random-life";

/** Set by `npm run lives`, which reads the lives from the file. */
const { LIVES_FIRST = 1, LIVES_COUNT = 4, LIVES_STEPS = 50, LIVES_FILE } = process.env;

test("whatever players press, on whatever line", async () => {
  const lives = await RandomLives.begin();
  for (let seed = Number(LIVES_FIRST), left = Number(LIVES_COUNT); left > 0; seed++, left--) {
    const life = await lives.live(seed, Number(LIVES_STEPS));
    if (left === 1 && life.faults.length === 0) life.faults.push(...(await lives.faultsOfAge()));
    if (LIVES_FILE) appendFileSync(LIVES_FILE, `${JSON.stringify(life)}\n`);
    else expect(life.faults, JSON.stringify(life, null, 2)).toEqual([]);
  }
  await lives.end();
});
