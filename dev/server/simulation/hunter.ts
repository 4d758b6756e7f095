import { AUTO_HUNT_DEFAULTS } from "#shared/character/auto-hunt-defaults";
import { findPath } from "#shared/collision/find-path";
import { hasLineOfSight, PLAYER_RADIUS } from "#shared/collision/movement";
import { pickPotion } from "#shared/items/potions";
import type { Point, PotionKind } from "#shared/protocol/words";
import type { AutoHuntSettings } from "#shared/protocol/world/auto-hunt";
import { CLASSES } from "../content/classes";
import { ITEMS } from "../content/items/catalogue";
import { SKILLS } from "../content/skills";
import type { Player } from "../room/player";
import { hasRoomFor } from "../store/bag";
import { mayTake, take } from "./collecting";
import { drink } from "./drinking";
import { distance } from "./geometry";
import type { Drop } from "./loot";
import type { Monster } from "./monster";
import { castSkill } from "./skill-cast";

const NEW_PATH_MS = 600;
const RARITIES = ["common", "rare", "epic", "legendary"];

/** Plays a character around the place where it starts: loot first, then the nearest monster. */
export class Hunter {
  kills = 0;
  items = 0;
  gold = 0;
  /** The bag was full when something lay there. */
  bagFull = false;
  private readonly centre: Point;
  private path: Point[] = [];
  private pathAt = 0;

  constructor(
    private readonly player: Player,
    readonly startedAt: number,
  ) {
    this.centre = { x: player.state.x, z: player.state.z };
  }

  act(settings: AutoHuntSettings, now: number): void {
    const { player } = this;
    const { state, room } = player;
    if (state.stunned) return;
    player.attackHeld = false;
    const near = <T extends { state: Point }>(all: Iterable<T>, test: (one: T) => boolean): T | undefined =>
      [...all]
        .filter((one) => distance(one.state, this.centre) <= settings.radius && test(one))
        .sort((a, b) => distance(a.state, state) - distance(b.state, state))[0];

    const loot = near(room.drops.values(), (drop) => this.wants(drop, settings));
    if (loot) {
      if (this.walkTo(loot.state, 1.5, now)) this.collect(loot);
      return;
    }
    const prey = near(room.monsters.values(), (monster) => this.isPrey(monster, settings));
    if (prey) this.fight(prey, settings, now);
    else this.walkTo(this.centre, 1, now);
  }

  rest(): void {
    const { player } = this;
    player.attackHeld = false;
    player.direction.x = 0;
    player.direction.z = 0;
  }

  /** Answers what was drunk. */
  drinkWhenLow({ hpPct, mpPct }: AutoHuntSettings): PotionKind | undefined {
    const { state, character } = this.player;
    const low: [PotionKind, boolean][] = [
      ["hp", state.hp * 100 < state.maxHp * hpPct],
      ["mp", state.mp * 100 < state.maxMp * mpPct],
    ];
    return low.find(([kind, isLow]) => {
      const itemId = isLow ? pickPotion(character.bag, ITEMS, kind, character.level) : null;
      return itemId !== null && drink(this.player, itemId).ok;
    })?.[0];
  }

  private fight(prey: Monster, { skills, skillsOff }: AutoHuntSettings, now: number): void {
    const { player } = this;
    const { state, character } = player;
    if (!this.walkTo(prey.state, CLASSES[character.cls].attackRange * 0.85 + prey.radius, now)) return;
    state.facing = Math.atan2(prey.state.z - state.z, prey.state.x - state.x);
    const usable = skills
      ? Object.keys(character.skills).filter((id) => SKILLS[id]?.kind !== "passive" && !skillsOff.includes(id))
      : [];
    player.attackHeld = !usable.some((id) => castSkill(player, id, prey.id, now) === undefined);
  }

  private collect(drop: Drop): void {
    const answer = take(this.player, drop);
    this.bagFull = !answer.ok;
    if (!answer.ok) return;
    this.gold += answer.gold ?? 0;
    this.items += drop.item?.qty ?? 0;
    this.player.changed();
  }

  /** True once the player stands near enough. */
  private walkTo(goal: Point, near: number, now: number): boolean {
    const { state, direction, room } = this.player;
    if (distance(goal, state) <= near) {
      direction.x = 0;
      direction.z = 0;
      return true;
    }
    const next = hasLineOfSight(room.grid, state, goal, PLAYER_RADIUS) ? goal : this.wayPoint(goal, now);
    state.facing = Math.atan2(next.z - state.z, next.x - state.x);
    direction.x = Math.cos(state.facing);
    direction.z = Math.sin(state.facing);
    return false;
  }

  private wayPoint(goal: Point, now: number): Point {
    const { state, room } = this.player;
    if (now - this.pathAt > NEW_PATH_MS) {
      this.pathAt = now;
      this.path = findPath(room.grid, state, goal, { bound: room.info.size / 2 }) ?? [];
    }
    while (this.path[0] && distance(this.path[0], state) < 0.6) this.path.shift();
    return this.path[0] ?? goal;
  }

  private isPrey({ def, state, target }: Monster, { bosses }: AutoHuntSettings): boolean {
    if (state.dead || state.shielded || (def.kind === "boss" && !bosses)) return false;
    return target === this.player || def.level <= this.player.character.level + AUTO_HUNT_DEFAULTS.maxLevelAbove;
  }

  private wants(drop: Drop, settings: AutoHuntSettings): boolean {
    const { item, state } = drop;
    if (!mayTake(this.player, drop)) return false;
    if (!item) return settings.gold;
    if (!hasRoomFor(this.player.character, item)) return settings.stopWhenFull;
    const def = ITEMS[item.itemId];
    if (state.isChest) return settings.chests;
    if (def?.materialKind === "potion") return settings.potions;
    if (def?.slot === "material") return settings.materials;
    if (settings.equip === "none" || settings.equip === "all") return settings.equip === "all";
    return RARITIES.indexOf(item.rarity ?? "common") >= RARITIES.indexOf(settings.equip);
  }
}
