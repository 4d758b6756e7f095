/** Looks for memory leaks: in some minutes of play, and while thousands of others come and go. */

import { Monster } from "../../dev/server/simulation/monster";
import { stranger } from "./crowd";
import type { PlayedGame, Playground } from "./played-game";
import { type Figures, megabytes } from "./tables";

const MINUTES = [1, 3, 5];
/** How much faster the page's clock runs. */
const HASTE = 10;
/** How long the player fights in each camp, by the server's clock. */
const CAMP_MS = 3000;

/**
 * Numbers of passers-by after which the heap is measured. The first thousands still bring new gear, whose shaders stay
 * in memory; after them, nothing may grow.
 */
const PASSERS_BY = [1000, 5000, 10_000, 20_000];
const BATCH = 100;
/** For how many frames a batch is seen, and then gone. */
const SEEN_FRAMES = 3;

export async function benchMemory(playground: Playground): Promise<Figures[]> {
  const game = await playground.enter({ quality: "low", haste: HASTE, blind: true });
  await game.waitFrames(20);
  const figures: Figures[] = [];
  const note = async (when: string) => {
    const found = await heapOf(game);
    console.log(`  ${when}: ${found.heap}`); // at once: the whole table takes minutes
    figures.push({ "": when, ...found });
  };
  const fighting = tourCamps(game);
  const started = performance.now();
  for (const minutes of MINUTES) {
    const left = (minutes * 60_000) / HASTE - (performance.now() - started);
    await new Promise((done) => setTimeout(done, left));
    await note(`after ${minutes} minutes of fights all over the map`);
  }
  clearInterval(fighting);
  game.player.attackHeld = false;

  let passed = 0;
  for (const goal of PASSERS_BY) {
    for (; passed < goal; passed += BATCH) await comeAndGo(game, passed);
    await note(`after ${goal} passers-by`);
  }
  await game.close();
  return figures;
}

function tourCamps({ player }: PlayedGame): NodeJS.Timeout {
  const { camps } = player.room.map;
  let next = 0;
  player.attackHeld = true;
  return setInterval(() => {
    const { x, z } = camps[next++ % camps.length]!;
    Object.assign(player.state, player.room.freePlace({ x, z }));
  }, CAMP_MS);
}

export async function comeAndGo({ player, waitFrames }: PlayedGame, first: number): Promise<void> {
  const { state, map } = player.room;
  const { x, z } = player.state;
  const here = (n: number) => ({ x: x + (n % 10) - 5, z: z + Math.floor((n % BATCH) / 10) - 5 });
  const ids: string[] = [];
  for (let n = first; n < first + BATCH; n++) {
    if (n % 2 === 0) {
      ids.push(`passer${n}`);
      state.players.set(`passer${n}`, stranger(n).assign(here(n)));
    } else {
      const { monsterId } = map.camps[n % map.camps.length]!;
      const monster = new Monster(monsterId, { x, z, radius: 0 }, here(n));
      ids.push(monster.id);
      state.monsters.set(monster.id, monster.state);
    }
  }
  await waitFrames(SEEN_FRAMES);
  for (const id of ids) if (!state.players.delete(id)) state.monsters.delete(id);
  await waitFrames(SEEN_FRAMES);
}

async function heapOf({ devtools }: PlayedGame): Promise<Figures> {
  await devtools.send("HeapProfiler.collectGarbage");
  const { usedSize } = await devtools.send("Runtime.getHeapUsage");
  const { nodes, jsEventListeners } = await devtools.send("Memory.getDOMCounters");
  return { heap: megabytes(usedSize), elements: nodes, listeners: jsEventListeners };
}
