/** A hundred players in different gear and a hundred monsters around the player, half of them walking. */

import type { ItemSlot } from "#shared/protocol/items";
import type { ClassId, Quality } from "#shared/protocol/words";
import { ITEMS } from "../../dev/server/content/items/catalogue";
import { MONSTERS } from "../../dev/server/content/monsters";
import type { Player } from "../../dev/server/room/player";
import { type MonsterEntry, PlayerEntry } from "../../dev/server/room/room-schema";
import { Monster } from "../../dev/server/simulation/monster";
import { ClientSources } from "./client-sources";
import type { Playground } from "./played-game";
import { claimedSpace, frameCosts, medianCosts, SETTLED } from "./profiles";
import { costRow, type Figures, printLargest } from "./tables";

const MANY = 100;
/** Metres around the player in which everybody stands, so that the camera sees them all. */
const RADIUS = 11;
const FRAMES = 30;
const RUNS = 3;
const STEP_MS = 50;
/** Metres a second. */
const SPEED = 4;
type Body = InstanceType<typeof PlayerEntry | typeof MonsterEntry>;
const CLASSES: readonly ClassId[] = ["warrior", "assassin", "mage"];

export async function benchCrowd(playground: Playground): Promise<Figures[]> {
  return [...(await crowdAt(playground, "high")), ...(await crowdAt(playground, "low")), await busyTown(playground)];
}

const PEOPLE = 60;
/** How much slower the processor of a cheap phone is. */
const SLOWER = 4;

async function busyTown(playground: Playground): Promise<Figures> {
  const sources = new ClientSources(playground.client);
  const game = await playground.enter({ quality: "low" });
  const dismiss = gather(game.player, PEOPLE, 0);
  await game.waitFrames(SETTLED);
  await game.devtools.send("Emulation.setCPUThrottlingRate", { rate: SLOWER });
  const runs = [];
  for (let run = 0; run < RUNS; run++) runs.push(await frameCosts(game, sources, FRAMES));
  dismiss();
  await game.close();
  return costRow(`town of ${PEOPLE}, low, processor ${SLOWER} times slower`, medianCosts(runs));
}

async function crowdAt(playground: Playground, quality: Quality): Promise<Figures[]> {
  const sources = new ClientSources(playground.client);
  const game = await playground.enter({ quality });
  await game.waitFrames(SETTLED);
  const alone = await frameCosts(game, sources, FRAMES);
  const dismiss = gather(game.player);
  await game.waitFrames(SETTLED);
  const runs = [];
  for (let run = 0; run < RUNS; run++) runs.push(await frameCosts(game, sources, FRAMES));
  dismiss();
  const costs = medianCosts(runs);
  printLargest(`In the crowd, ${quality}`, costs);
  await game.close();
  return [costRow(`alone, ${quality}`, alone), costRow(`100 players and 100 monsters, ${quality}`, costs)];
}

/**
 * Frames after which the browser has optimised our code. Until then, it allocates memory for every number with
 * decimals.
 */
const WARM = 2000;

/** What our own code allocates in each frame. Nothing is drawn: so many frames would take too long. */
export async function benchClaims(playground: Playground): Promise<Figures[]> {
  const game = await playground.enter({ quality: "low", blind: true });
  await game.waitFrames(SETTLED / 4);
  const dismiss = gather(game.player);
  await game.waitFrames(WARM);
  const { shares, frames } = await claimedSpace(game, new ClientSources(playground.client), SETTLED);
  dismiss();
  await game.close();
  const rows = [["all of our own code", shares.of.own / frames] as const, ...shares.largest("own", 1 / frames)];
  return rows.map(([name, bytes]) => ({ "": name, "bytes a frame": Math.round(bytes) }));
}

/**
 * Surrounds the player with others who are only there to be seen: nobody plays them, and the monsters don't hunt. The
 * returned function removes them. Call it before the next measurement: the room outlives the page, because the player
 * may come back.
 */
function gather({ room, state }: Player, players = MANY, monsters = MANY): () => void {
  const types = Object.keys(MONSTERS).filter((type) => MONSTERS[type]!.kind === "normal");
  const everybody: Body[] = [];
  const monsterIds: string[] = [];
  const place = <E extends Body>(entry: E): E => {
    const angle = everybody.length * 2.4; // the golden angle spreads them evenly
    const far = RADIUS * Math.sqrt((everybody.length + 1) / (2 * MANY));
    entry.x = state.x + Math.cos(angle) * far;
    entry.z = state.z + Math.sin(angle) * far;
    entry.facing = angle;
    everybody.push(entry);
    return entry;
  };
  for (let n = 0; n < Math.max(players, monsters); n++) {
    if (n < players) room.state.players.set(`bench${n}`, place(stranger(n)));
    if (n >= monsters) continue;
    const monster = new Monster(types[n % types.length]!, { x: state.x, z: state.z, radius: 0 }, state);
    room.state.monsters.set(monster.id, place(monster.state));
    monsterIds.push(monster.id);
  }
  const strolling = setInterval(() => {
    const step = (SPEED * STEP_MS) / 1000;
    for (let n = 0; n < everybody.length; n += 4)
      for (const entry of everybody.slice(n, n + 2)) {
        entry.facing += 0.15;
        entry.x += Math.cos(entry.facing) * step;
        entry.z += Math.sin(entry.facing) * step;
      }
  }, STEP_MS);
  return () => {
    clearInterval(strolling);
    for (let n = 0; n < players; n++) room.state.players.delete(`bench${n}`);
    for (const id of monsterIds) room.state.monsters.delete(id);
  };
}

export function stranger(n: number): InstanceType<typeof PlayerEntry> {
  const cls = CLASSES[n % CLASSES.length]!;
  const worn = (slot: ItemSlot) => {
    const pieces = Object.entries(ITEMS).filter(
      ([, item]) => item.slot === slot && (item.cls === cls || item.cls === "any"),
    );
    return pieces[(n * 7) % pieces.length]?.[0] ?? "";
  };
  return new PlayerEntry().assign({
    name: `Yabancı ${n}`,
    cls,
    level: 1 + n,
    hp: 80,
    maxHp: 100,
    weaponId: worn("weapon"),
    weaponPlus: n % 10,
    armorId: worn("armor"),
    armorPlus: (n * 3) % 10,
    shieldId: cls === "warrior" ? worn("shield") : "",
    flag: "tr",
  });
}
