/** How long the page stands still, at the worst, while the player runs from one end of the map to the other. */

import { ranIn, watchBlocks } from "./blocks";
import { ClientSources } from "./client-sources";
import type { PlayedGame, Playground } from "./played-game";
import type { Figures } from "./tables";

const STEP_MS = 50;
/** Metres a second: a fast horse. */
const SPEED = 12;
/** Metres that stay free at each end. */
const EDGE = 30;
/** For how many of the longest blocks the functions that ran in them are printed. */
const EXPLAINED = 4;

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
    const { blocks, profile } = await watchBlocks(game, () => run(game, end));
    figures.push({
      "": `${2 * end} m, ${quality}`,
      "longest block, ms": blocks[0]!.ms.toFixed(0),
      "tenth longest": (blocks[9]?.ms ?? 0).toFixed(0),
      "blocks over 50 ms": blocks.filter(({ ms }) => ms > 50).length,
    });
    for (const block of blocks.slice(0, EXPLAINED)) {
      console.log(`  ${block.ms.toFixed(0).padStart(4)} ms, ${quality}: ${ranIn(block, profile, sources).join(", ")}`);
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
