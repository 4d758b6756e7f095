/**
 * A character hunts all night in a hidden tab: how much memory that takes, and how long the first frame in the morning.
 */

import type { BossAttackType, CastShape } from "#shared/protocol/combat-messages";
import { dropItem } from "../../dev/server/simulation/loot";
import { Monster } from "../../dev/server/simulation/monster";
import { newItem } from "../../dev/server/store/bag";
import { fallAsleep, passTime, wakeUp } from "../support/sleep";
import type { PlayedGame, Playground } from "./played-game";
import { busySeconds, SETTLED } from "./profiles";
import { type Figures, megabytes } from "./tables";

const NAP_MINUTES = 60;
const NIGHT_MINUTES = 8 * 60;
const MINUTE_MS = 60_000;
const ATTACKS: readonly BossAttackType[] = ["slam", "cone", "meteor", "summon", "line", "heal"];
/** How often the boss attacks in each minute, and how many blows are exchanged. */
const ATTACKS_A_MINUTE = 12;
const BLOWS = 60;
/** Pause after each simulated minute, in which the room sends its changes; else several minutes would come as one. */
const PATCH_MS = 60;
/** Delay before the heap is measured: the page still has messages to read. */
const CAUGHT_UP_MS = 2000;

export async function benchAsleep(playground: Playground): Promise<Figures[]> {
  const game = await playground.enter({ quality: "low", blind: true });
  const { page, devtools } = game;
  const fightOn = fight(game);
  const sleep = async (minutes: number) => {
    await page.evaluate(fallAsleep);
    for (let minute = 0; minute < minutes; minute++) {
      fightOn(minute);
      await page.evaluate(passTime, MINUTE_MS);
      await new Promise((done) => setTimeout(done, PATCH_MS));
    }
  };
  const heapSize = async () => {
    await new Promise((done) => setTimeout(done, CAUGHT_UP_MS));
    await devtools.send("HeapProfiler.collectGarbage");
    return (await devtools.send("Runtime.getHeapUsage")).usedSize;
  };
  await sleep(NAP_MINUTES); // the first fights leave shaders and compiled code behind: no leak
  await page.evaluate(wakeUp);
  await game.waitFrames(SETTLED);

  const heap = await heapSize();
  await sleep(NIGHT_MINUTES);
  const grown = (await heapSize()) - heap;
  await devtools.send("Performance.enable", { timeDomain: "threadTicks" });
  const busy = await busySeconds(game);
  await page.evaluate(wakeUp);
  const first = (await busySeconds(game)) - busy;
  await game.close();
  return [{ "": "a night asleep", "first frame, ms": (1000 * first).toFixed(0), "heap grew by": megabytes(grown) }];
}

/** Each call sends what happens in a minute beside a boss. In every other minute a wolf dies. */
function fight({ player }: PlayedGame): (minute: number) => void {
  const { room, id, state } = player;
  const { x, z } = state;
  const boss = new Monster("old_claw", { x, z, radius: 0 }, { x: x + 3, z });
  room.state.monsters.set(boss.id, boss.state);
  let prey = new Monster("wolf", { x, z, radius: 0 }, { x: x - 3, z });
  const shape: CastShape = { kind: "circle", x, z, facing: 0, radius: 4 };
  return (minute) => {
    for (let n = 0; n < ATTACKS_A_MINUTE; n++) {
      const type = ATTACKS[n % ATTACKS.length]!;
      const cast = { bossId: boss.id, skillId: `boss_${type}` };
      room.tell("bossCast", { ...cast, name: "Pençe", type, theme: "nature", ms: 1800, shapes: [shape] });
      room.tell("bossCastEnd", { ...cast, landed: true });
    }
    const skills = ["warrior_cleave", "warrior_slam", "mage_fire", "assassin_fan", undefined, undefined];
    for (let n = 0; n < BLOWS; n++) {
      const skillId = skills[n % skills.length];
      room.tell("cast", { sourceId: id, skillId, castMs: 600 });
      room.tell("damage", { sourceId: id, targetId: boss.id, amount: 90, crit: n % 5 === 0, skillId });
      room.tell("damage", { sourceId: boss.id, targetId: id, amount: 9, crit: false });
    }
    room.tell("spell", { sourceId: id, skillId: "mage_fire", x, z, targets: [boss.id] });
    room.tell("status", { sourceId: id, targetId: boss.id, kind: "burn", ms: 4000 });
    room.tell("buff", { playerId: id, skillId: "warrior_warcry", ms: 8000, level: 1 });
    if (minute % 2 === 1) prey.state.dead = true;
    else {
      room.state.monsters.delete(prey.id);
      prey = new Monster("wolf", { x, z, radius: 0 }, { x: x - 3, z });
      room.state.monsters.set(prey.id, prey.state);
    }
    for (const drop of room.drops.values()) room.removeDrop(drop);
    dropItem(room, state, newItem("old_bone"), player);
  };
}
