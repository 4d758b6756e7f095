import { PLAYER_RADIUS, sweepMove } from "#shared/collision/movement";
import { zoneAt } from "#shared/layout/zones";
import type { Point } from "#shared/protocol/words";
import type { Player } from "../room/player";
import type { WorldRoom } from "../room/world-room";
import { afflict, stun } from "./ailments";
import { BossFight } from "./boss-fight";
import { monsterBlow, strike } from "./damage";
import { distance, facingDifference } from "./geometry";
import { isHostile, Monster, placeAround } from "./monster";

const ATTACK_MS = 1_600;
/** Metres at which a stranger is attacked; young monsters leave people alone. */
const NOTICE_RANGE = 7;
/** Much stronger characters are feared. */
const FEARED_LEVELS = 12;
/** A pack helps its own within this distance. */
const HELP_RANGE = 8;
/** Monsters that join the first one against a player: none at first, one from level 10 on, two from level 20 on. */
const MOST_HELPERS = 2;
const LEVELS_PER_HELPER = 10;
/** Metres from home at which a chase ends. */
const LEASH = 34;
const PERSONAL_SPACE = 1.1;
const AILMENT_PERCENT = 12;

const step: Point = { x: 0, z: 0 };

/** How the monsters of a room behave: they stroll, notice, chase, strike and go home. */
export class MonsterMind {
  private readonly bossFights = new Map<Monster, BossFight>();

  constructor(private readonly room: WorldRoom) {}

  tick(dt: number, now: number): void {
    for (const monster of this.room.monsters.values()) {
      if (monster.state.dead || monster.def.kind === "stone" || monster.frozenUntil > now) continue;
      this.dropLostTarget(monster);
      if (monster.goesHome) this.goHome(monster, dt, now);
      else if (monster.target) this.fight(monster, monster.target, dt, now);
      else this.idle(monster, dt, now);
    }
  }

  /** Somebody struck it: its pack joins in, a stone calls its wave. */
  provoke(monster: Monster): void {
    const { target, def, state } = monster;
    if (!target) return;
    if (def.kind === "stone") {
      this.callWave(monster, target);
      return;
    }
    const helpers = helpersAt(def.level);
    if (def.kind === "boss" || helpers === 0) return;
    const pack = [...this.room.monsters.values()].filter(
      (other) => other.type === monster.type && !other.state.dead && distance(other.state, state) < HELP_RANGE,
    );
    const angry = pack.filter((other) => other !== monster && other.target === target).length;
    const calm = pack.filter((other) => !other.target);
    for (const other of calm.slice(0, Math.max(0, helpers - angry))) other.target = target;
  }

  /** Some of its kind, angry at the player. */
  summon(type: string, count: number, near: Point, target: Player): Monster[] {
    return Array.from({ length: count }, (_, index) => {
      const angle = (index / count) * 2 * Math.PI;
      const spot = this.room.freePlace({ x: near.x + Math.cos(angle) * 4, z: near.z + Math.sin(angle) * 4 });
      const monster = new Monster(type, { ...spot, radius: 4 }, spot);
      monster.target = target;
      this.room.addMonster(monster);
      return monster;
    });
  }

  forget(monster: Monster): void {
    this.bossFights.get(monster)?.breakOff();
    this.bossFights.delete(monster);
  }

  /** Whoever still fights it is chased next; else, or too far from home, the chase is over. */
  private dropLostTarget(monster: Monster): void {
    const { target, home, state } = monster;
    if (!target || monster.goesHome) return;
    const isTooFar = distance(state, home) >= LEASH + home.radius;
    if (!isTooFar && this.canChase(target)) return;
    const isNear = (player: Player): boolean => distance(player.state, state) < NOTICE_RANGE * 2;
    const next = [...monster.wounds.keys()].find((player) => this.canChase(player) && isNear(player));
    monster.target = (!isTooFar && next) || null;
    if (monster.target) return;
    this.forget(monster);
    monster.goesHome = true;
  }

  private canChase(player: Player): boolean {
    const { state, id, leaving } = player;
    const isHere = !leaving && !state.dead && this.room.players.get(id) === player;
    return isHere && zoneAt(this.room.info.zones, state.x, state.z) !== "town";
  }

  /** Nothing on the way stops or hurts it: else it would stand at the end of its chase for ever. */
  private goHome(monster: Monster, dt: number, now: number): void {
    const { state, home } = monster;
    monster.calmDown();
    state.facing = Math.atan2(home.z - state.z, home.x - state.x);
    const before = { x: state.x, z: state.z };
    this.walk(monster, state.facing, dt, now);
    monster.goesHome = distance(state, home) > home.radius && distance(before, state) > 0.01;
  }

  private fight(monster: Monster, target: Player, dt: number, now: number): void {
    const { state, traits, def } = monster;
    if (def.kind === "boss") {
      const fight = this.bossFights.get(monster) ?? new BossFight(this.room, monster);
      this.bossFights.set(monster, fight);
      fight.tick(now);
      if (monster.castingUntil > now) return;
    }
    const reach = monster.radius + target.radius + traits.reach;
    const gap = distance(state, target.state);
    const facing = Math.atan2(target.state.z - state.z, target.state.x - state.x);
    this.walk(monster, facing, dt, now, gap > reach ? gap - reach * 0.8 : 0);
    state.facing = facing;
    if (gap > reach * 1.15 || monster.nextAttackAt > now) return;
    monster.nextAttackAt = now + ATTACK_MS;
    strike(this.room, monster, target, monsterBlow(monster, target));
    const { inflicts } = traits;
    if (!inflicts || target.state.dead || Math.random() * 100 >= AILMENT_PERCENT) return;
    if (inflicts === "stun") stun(target, 1_000);
    else afflict(monster, target, inflicts);
  }

  private idle(monster: Monster, dt: number, now: number): void {
    const { state, home, def } = monster;
    if (isHostile(def)) {
      monster.target = this.intruder(monster, now);
      if (monster.target) return;
    }
    if (monster.stroll) {
      const { stroll } = monster;
      const left = distance(state, stroll);
      state.facing = Math.atan2(stroll.z - state.z, stroll.x - state.x);
      const before = { x: state.x, z: state.z };
      this.walk(monster, state.facing, dt, now);
      if (left < 0.5 || distance(before, state) < 0.01) {
        monster.stroll = null;
        monster.restUntil = now + 2_000 + Math.random() * 6_000;
      }
    } else if (monster.restUntil < now) {
      const angle = Math.atan2(state.z - home.z, state.x - home.x) + Math.random() - 0.5;
      monster.stroll = placeAround(home, angle, def);
    }
  }

  private intruder(monster: Monster, now: number): Player | null {
    let nearest: Player | null = null;
    let least = NOTICE_RANGE + monster.radius;
    for (const player of this.room.players.values()) {
      const feared = monster.def.kind !== "boss" && player.character.level > monster.def.level + FEARED_LEVELS;
      if (player.state.dead || player.protected || player.shelteredUntil > now || feared) continue;
      const gap = distance(player.state, monster.state);
      if (gap >= least || zoneAt(this.room.info.zones, player.state.x, player.state.z) === "town") continue;
      if (this.isBeset(player, monster)) continue;
      least = gap;
      nearest = player;
    }
    return nearest;
  }

  /**
   * Whether enough monsters chase the player already: walking into a pack must not be worse than striking first. In
   * dungeons there is no such limit.
   */
  private isBeset(player: Player, { def }: Monster): boolean {
    if (def.kind === "boss" || this.room.map.dungeon) return false;
    let angry = 0;
    for (const { target } of this.room.monsters.values()) if (target === player) angry += 1;
    return angry > helpersAt(def.level);
  }

  /** Moves the monster by at most `most` metres, around obstacles. At 0, it still makes way for others. */
  private walk(monster: Monster, facing: number, dt: number, now: number, most = Number.POSITIVE_INFINITY): void {
    const { state, slowedUntil, speed, radius } = monster;
    const length = speed * dt * (slowedUntil > now ? 0.6 : 1);
    let dx = Math.cos(facing) * Math.min(length, most);
    let dz = Math.sin(facing) * Math.min(length, most);
    for (const other of this.room.monsters.values()) {
      if (other === monster || other.state.dead || other.radius < radius) continue; // the smaller one gives way
      if (distance(state, other.state) > Math.max(PERSONAL_SPACE, radius + other.radius)) continue;
      // To the side: straight back it would wait behind the other for ever, and forward it would run into its target.
      const away = facingDifference(Math.atan2(state.z - other.state.z, state.x - other.state.x), facing);
      const aside = Math.max(Math.PI / 2, Math.abs(away) - Math.PI / 3) * (away > 0 ? 1 : -1);
      dx += Math.cos(facing + aside) * length;
      dz += Math.sin(facing + aside) * length;
    }
    if (dx === 0 && dz === 0) return;
    sweepMove(state, dx, dz, PLAYER_RADIUS, this.room.grid, step);
    state.x = step.x;
    state.z = step.z;
  }

  /** One wave for each quarter of its strength. */
  private callWave(stone: Monster, target: Player): void {
    const { wave } = stone.def;
    const quarters = Math.floor((1 - stone.state.hp / stone.state.maxHp) * 4);
    if (!wave || quarters <= stone.waves || stone.state.hp === 0) return;
    stone.waves = quarters;
    this.summon(wave, 3, stone.state, target);
  }
}

function helpersAt(level: number): number {
  return Math.min(MOST_HELPERS, Math.floor(level / LEVELS_PER_HELPER));
}
