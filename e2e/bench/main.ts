/**
 * `npm run bench [words]`: what the client costs, as tables. A word picks measurements by the beginning of their name;
 * without one all run. Figures of a busy machine vary, so nothing here fails.
 */

import { benchAsleep } from "./asleep";
import { benchClaims, benchCrowd } from "./crowd";
import { benchFrames } from "./frames";
import { benchLayout } from "./layout";
import { benchMemory } from "./memory";
import { Playground } from "./played-game";
import { benchStart } from "./start";
import type { Figures } from "./tables";
import { benchWalking } from "./walking";

type Bench = (playground: Playground) => Promise<Figures[]>;

const BENCHES: Record<string, { title: string; run: Bench }> = {
  start: { title: "Until players can play", run: benchStart },
  layout: { title: "Laying out a map", run: async () => benchLayout() },
  frames: { title: "A frame", run: benchFrames },
  crowd: { title: "A frame in a crowd", run: benchCrowd },
  claims: { title: "Memory that a frame in a crowd claims", run: benchClaims },
  walking: { title: "Running across the map", run: benchWalking },
  memory: { title: "Memory", run: benchMemory },
  asleep: { title: "In a hidden tab", run: benchAsleep },
};

const words = process.argv.slice(3);
const unknown = words.find((word) => !Object.keys(BENCHES).some((name) => name.startsWith(word)));
if (unknown) throw new Error(`No measurement is called "${unknown}": ${Object.keys(BENCHES).join(", ")}`);

let playground: Playground | undefined;
process.once("SIGTERM", () => process.exit(143)); // the browser's driver would keep the process alive
for (const [name, { title, run }] of Object.entries(BENCHES)) {
  if (words.length > 0 && !words.some((word) => name.startsWith(word))) continue;
  playground ??= await Playground.open();
  const figures = await run(playground);
  console.log(`\n${title}`);
  console.table(figures);
}
await playground?.close();
process.exit(0);
