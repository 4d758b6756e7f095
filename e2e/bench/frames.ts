/** What a frame costs the page's main thread, in the places where players spend their time. */

import { ClientSources } from "./client-sources";
import { fieldOf, type PlayedGame, type Playground } from "./played-game";
import { frameCosts, medianCosts, SETTLED } from "./profiles";
import { costRow, type Figures, printLargest } from "./tables";

const FRAMES = 40;
const RUNS = 3;

export async function benchFrames(playground: Playground): Promise<Figures[]> {
  const sources = new ClientSources(playground.client);
  const figures: Figures[] = [];
  const measure = async (place: string, game: PlayedGame) => {
    await game.waitFrames(SETTLED);
    const runs = [];
    for (let run = 0; run < RUNS; run++) runs.push(await frameCosts(game, sources, FRAMES));
    const costs = medianCosts(runs);
    printLargest(`In the ${place}`, costs);
    figures.push(costRow(place, costs));
  };
  for (const quality of ["low", "high"] as const) {
    const open = await playground.enter({ quality });
    await measure(`town, ${quality}`, open);
    Object.assign(open.player.state, fieldOf("ova"));
    await measure(`field, ${quality}`, open);
    await open.close();
    const dungeon = await playground.enter({ quality, dungeon: "mahzen" });
    await measure(`dungeon, ${quality}`, dungeon);
    await dungeon.close();
  }
  return figures;
}
