import type { Fighter } from "../simulation/damage";
import type { Monster } from "../simulation/monster";
import type { Character } from "../store/character";
import type { World } from "../store/world";
import type { Player } from "./player";
import type { WorldRoom } from "./world-room";

/** What tasks and achievements count. */
export type Deed = "kill" | "boss" | "stone" | "quest" | "craft" | "upgrade" | "ore" | "duel";

/** What happens in the world, for every feature that it concerns. */
interface WorldEvents {
  /** The player is in the room and has got its own view. */
  joined: [player: Player];
  /** The page has loaded the world and shows it. */
  arrived: [player: Player];
  /** The lost connection is back: the client has missed all that was said meanwhile. */
  returned: [player: Player];
  /** The player has left the room for good; the character is stored. */
  left: [player: Player];
  /** A monster has fallen: once for each player who earned something from it. */
  killed: [player: Player, monster: Monster];
  /** A monster has fallen, whoever did it. */
  fell: [room: WorldRoom, monster: Monster];
  /** A page asks where the character will enter the world. */
  located: [world: World, character: Character];
  /** The character is about to be removed with its account. Features can still look up its name. */
  deleted: [world: World, character: Character];
  levelled: [player: Player, from: number];
  /** The player has done something that tasks may ask for. */
  did: [player: Player, deed: Deed];
  died: [player: Player, killer: Fighter];
  /** The player took damage, which interrupts slow work and can throw a rider off. */
  hurt: [player: Player, source: Fighter];
  /** Began to walk. */
  moved: [player: Player];
  /** The player has pressed attack, or cast a skill: automatic hunting does not count. */
  attacked: [player: Player];
  /** Every 50 ms. */
  tick: [room: WorldRoom, now: number];
  second: [room: WorldRoom, now: number];
}

type Listeners = { [E in keyof WorldEvents]: ((...about: WorldEvents[E]) => void)[] };

const listeners: Listeners = {
  joined: [],
  arrived: [],
  returned: [],
  left: [],
  killed: [],
  fell: [],
  located: [],
  deleted: [],
  levelled: [],
  did: [],
  died: [],
  hurt: [],
  moved: [],
  attacked: [],
  tick: [],
  second: [],
};

export function when<E extends keyof WorldEvents>(event: E, act: (...about: WorldEvents[E]) => void): void {
  listeners[event].push(act);
}

export function happened<E extends keyof WorldEvents>(event: E, ...about: WorldEvents[E]): void {
  for (const act of listeners[event]) act(...about);
}
