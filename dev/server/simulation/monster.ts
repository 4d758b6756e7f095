import { ELITE_SCALE, monsterHitRadius } from "#shared/character/cast-timing";
import type { MonsterDef } from "#shared/protocol/catalogue/monsters";
import type { EntityId, Point } from "#shared/protocol/words";
import { FASTEST, MONSTER_TRAITS, MONSTERS, type MonsterTraits } from "../content/monsters";
import type { Player } from "../room/player";
import { MonsterEntry } from "../room/room-schema";
import { monsterStrength, type Strength } from "./monster-strength";

let lastNumber = 0;

export interface MonsterHome extends Point {
  /** Metres around the home that it roams. */
  radius: number;
}

const FIRST_HOSTILE_LEVEL = 5;

/** Attacks whoever comes near. */
export function isHostile({ kind, level }: MonsterDef): boolean {
  return kind === "boss" || level >= FIRST_HOSTILE_LEVEL;
}

/**
 * Quests lead players to the middle. Nothing may wait for them there: the hostile keep to the rim. The others stay so
 * near that a phone held upright, which shows little beside the character, has one in its picture, and so far apart
 * that a beginner strikes only that one.
 */
export function placeAround({ x, z, radius }: MonsterHome, angle: number, def: MonsterDef): Point {
  const far = (isHostile(def) ? 0.9 + Math.random() * 0.1 : 0.25 + Math.random() * 0.35) * radius;
  return { x: x + Math.cos(angle) * far, z: z + Math.sin(angle) * far };
}

/** A monster in a room: the synchronised `state` and what only the server knows. */
export class Monster {
  readonly kind = "monster";
  readonly id: EntityId;
  readonly state = new MonsterEntry();
  readonly def: MonsterDef;
  readonly traits: MonsterTraits;
  readonly strength: Strength;
  readonly radius: number;
  /** Metres a second: an elite's steps are as much longer as its legs. */
  readonly speed: number;

  target: Player | null = null;
  /** Its chase is over, and it walks home. */
  goesHome = false;
  /** Damage by each player since it last stood unharmed. */
  readonly wounds = new Map<Player, number>();
  nextAttackAt = 0;
  /** Where it strolls to while nothing happens. */
  stroll: Point | null = null;
  restUntil = 0;
  frozenUntil = 0;
  slowedUntil = 0;
  /** Waves that a stone has called. */
  waves = 0;
  /** A boss prepares an attack until then. */
  castingUntil = 0;

  constructor(
    readonly type: string,
    readonly home: MonsterHome,
    place: Point,
    elite = false,
  ) {
    lastNumber += 1;
    this.id = `m${lastNumber}`;
    const def = MONSTERS[type];
    const traits = MONSTER_TRAITS[type];
    if (!def || !traits) throw new Error(`Unknown monster: ${type}`);
    this.def = def;
    this.traits = traits;
    this.strength = monsterStrength(def, elite);
    this.radius = monsterHitRadius(def, elite);
    this.speed = Math.min(FASTEST, traits.speed * (elite ? ELITE_SCALE : 1));
    const { state } = this;
    state.type = type;
    state.x = place.x;
    state.z = place.z;
    state.elite = elite;
    state.facing = Math.random() * 2 * Math.PI;
    state.maxHp = this.strength.hp * (traits.crowdHealth ?? 1);
    state.hp = state.maxHp;
  }

  /** Back to full strength, all wounds forgotten. */
  calmDown(): void {
    this.target = null;
    this.wounds.clear();
    this.state.hp = this.state.maxHp;
    this.state.enraged = false;
    this.waves = 0;
  }
}
