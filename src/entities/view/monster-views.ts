/** Shows the monsters, from their first appearance until their bodies have dissolved. */

import { gameEvents } from "#control/game-events";
import { Avatar } from "#entities/avatar/avatar";
import { CLIP_FALLBACKS } from "#entities/models/clip-names";
import type { GroundRings } from "#entities/monsters/ground-rings";
import { GROUND_SHADE_SCALE } from "#entities/monsters/ground-shades";
import type { MonsterDeaths } from "#entities/monsters/monster-deaths";
import type { MonsterDress } from "#entities/monsters/monster-dress";
import { monsterLook } from "#entities/monsters/monster-looks";
import { SnapshotBuffer } from "#entities/motion/snapshot-buffer";
import { ownEntry } from "#shared/own-entry";
import type { MonsterDef } from "#shared/protocol/catalogue/monsters";
import type { MonsterState, StateMap } from "#shared/protocol/room-state";
import type { EntityId } from "#shared/protocol/words";
import { monsterTitle } from "#shared/social/nameplates";
import type { StoneMistState, StoneMists } from "#world/particles/stone-mists";
import { type Culling, ENTITY_RANGES } from "./culling";
import type { EntityContext, MonsterEntry } from "./entity-context";
import { followBuffer } from "./player-views";

const STONE_GONE_MS = 2500;
/** Monsters that were dead from the start count as dead for this long, so that no death animation is shown. */
const LONG_DEAD_MS = 10_000_000;
const WALKS_FROM = 0.5;

const spot = { id: "", x: 0, z: 0 };

export interface MonsterParts {
  dress: MonsterDress;
  deaths: MonsterDeaths;
  rings: GroundRings;
  culling: Culling;
}

export class MonsterViews {
  stoneMists: StoneMists | null = null;
  private isWatched = false;
  private readonly mist: StoneMistState = {
    x: 0,
    z: 0,
    height: 0,
    color: [0, 0, 0],
    dead: false,
    hitAt: 0,
    visible: false,
  };

  constructor(
    private readonly ctx: EntityContext,
    private readonly parts: MonsterParts,
  ) {}

  sync(monsters: StateMap<MonsterState>, now: number): void {
    monsters.forEach((state, id) => {
      const entry = this.meet(state, id, now);
      entry.buf.push(now, state.x, state.z, state.facing);
    });
    for (const entry of this.ctx.monsters.values()) if (!monsters.has(entry.id)) this.remove(entry);
  }

  /** Call it once the player sees the world: announces all bosses, and from now on each new one. */
  announceBosses(): void {
    this.isWatched = true;
    for (const { id, state } of this.ctx.monsters.values()) this.meetBoss(id, state);
  }

  /** Returns the monster's entry. The first call creates its body. */
  meet(state: MonsterState, id: EntityId, now: number): MonsterEntry {
    let entry = this.ctx.monsters.get(id);
    if (entry && entry.type !== state.type) {
      this.remove(entry); // the id was reused, or the type has arrived only now
      entry = undefined;
    }
    if (!entry) {
      entry = this.create(state, id, now);
      this.ctx.monsters.set(id, entry);
      this.meetBoss(id, state); // at the end, because listeners ask for its position
    }
    entry.state = state;
    if (!entry.avatar.hasModel && entry.model !== "crystal") this.ctx.lazyLoad(entry.model);
    this.name(entry);
    return entry;
  }

  /**
   * Call it when a model has loaded: rebuilds the monsters that were waiting for it. Each is replaced at once, else a
   * player who fights one would lose his target.
   */
  remake(model: string): void {
    for (const entry of [...this.ctx.monsters.list]) {
      if (entry.model !== model || entry.avatar.hasModel) continue;
      this.remove(entry);
      this.meet(entry.state, entry.id, performance.now());
    }
  }

  /** @frame */
  update(now: number, dt: number): void {
    this.stoneMists?.begin();
    const { list } = this.ctx.monsters;
    for (let i = 0; i < list.length; i++) this.updateOne(list[i]!, now, dt);
    this.stoneMists?.end();
  }

  private remove({ id, avatar }: MonsterEntry): void {
    avatar.dispose();
    this.ctx.monsters.delete(id);
  }

  private updateOne(entry: MonsterEntry, now: number, dt: number): void {
    const { avatar, state } = entry;
    const { culling, deaths } = this.parts;
    const def = this.defOf(state);
    avatar.aim = now < entry.strikesUntil ? entry.strikesAt : Number.NaN;
    followBuffer(avatar, entry.buf, now, dt);
    this.noticeDeath(entry, def, now);
    if (state.dead) avatar.setAnim("dead", now);
    avatar.tag.setHp(state.hp, state.maxHp, true);
    avatar.tick(now);

    culling.measure(avatar);
    const stone = def?.kind === "stone";
    let gone = false;
    if (state.dead) gone = stone ? now - entry.diedAt > STONE_GONE_MS : deaths.dying(entry, def, now);
    const tagRange = def?.kind === "normal" ? ENTITY_RANGES.monsterTag : ENTITY_RANGES.tag;
    const inView = culling.cull(avatar, !state.dead, gone, tagRange);
    const visible = avatar.root.isEnabled(false);
    // Only for visible ones: starting a clip touches every bone, and most monsters of a map are out of sight.
    if (!state.dead && culling.canBeSeen(avatar, inView)) {
      avatar.setAnim(avatar.speed > WALKS_FROM ? "move" : "idle", now);
    }
    culling.thinOut(avatar, inView);
    if (stone) this.touchMist(entry, def, visible, now);
  }

  private noticeDeath(entry: MonsterEntry, def: MonsterDef | undefined, now: number): void {
    const { state, avatar, id } = entry;
    if (state.dead && entry.diedAt === 0) {
      entry.diedAt = now;
      if (def?.kind === "stone") emitSpot("stoneBreak", id, state);
    } else if (!state.dead && entry.diedAt !== 0) {
      entry.diedAt = 0;
      entry.death = null;
      avatar.clearDeath();
      this.meetBoss(id, state);
    }
  }

  private touchMist(entry: MonsterEntry, def: MonsterDef, visible: boolean, now: number): void {
    if (!this.stoneMists) return;
    const { mist } = this;
    const { state, avatar } = entry;
    const look = monsterLook(def.model);
    mist.x = state.x;
    mist.z = state.z;
    mist.height = look.height;
    mist.color = this.parts.dress.mistColor(state.type, def.mistColor, look.color);
    mist.dead = state.dead;
    mist.hitAt = avatar.lastHitAt;
    mist.visible = visible;
    this.stoneMists.touch(entry.id, mist, avatar.distance, now);
  }

  private create(state: MonsterState, id: EntityId, now: number): MonsterEntry {
    const { scene, models, shadows, labels } = this.ctx;
    const { dress, rings } = this.parts;
    const { x = 0, z = 0, facing = 0 } = state;
    const def = this.defOf(state);
    const look = monsterLook(def?.model ?? "");
    const kind = def?.kind === "boss" || def?.kind === "stone" ? def.kind : "monster";
    const avatar = new Avatar(scene, models, shadows, labels, look, kind, "monster", CLIP_FALLBACKS.move);
    dress.dressMonster(avatar, look);
    if (look.rune) void dress.dressStone(avatar, look.rune, x, z);
    rings.setGroundShade(avatar, Math.min(7, look.height * GROUND_SHADE_SCALE[kind === "stone" ? "stone" : "beast"]));
    avatar.place(x, z, facing);

    const stone = look.model === "crystal";
    // No death animation for monsters that were already dead when the player came.
    const diedAt = state.dead ? (stone ? now : now - LONG_DEAD_MS || -1) : 0;
    return {
      id,
      avatar,
      state,
      buf: new SnapshotBuffer(),
      type: state.type,
      model: look.model,
      named: false,
      diedAt,
      death: null,
      strikesAt: 0,
      strikesUntil: 0,
    };
  }

  private name(entry: MonsterEntry): void {
    const { avatar, state } = entry;
    const alive = !state.dead;
    if (avatar.aura && avatar.aura.isEnabled(false) !== alive) avatar.aura.setEnabled(alive);
    if (avatar.shade) avatar.shade.shown = alive;
    if (!avatar.setElite(state.elite) && entry.named) return;
    entry.named = true;
    const def = this.defOf(state);
    const boss = def?.kind === "boss";
    const { height } = monsterLook(def?.model ?? "");
    this.parts.rings.setEliteAura(avatar, state.elite || boss, height, boss);
    if (def) avatar.tag.setName(monsterTitle(def.name, state.elite), def.level);
    else avatar.tag.setText(state.type);
  }

  private meetBoss(id: EntityId, state: MonsterState): void {
    if (this.isWatched && !state.dead && this.defOf(state)?.kind === "boss") emitSpot("bossSpawn", id, state);
  }

  private defOf(state: MonsterState): MonsterDef | undefined {
    return ownEntry(this.ctx.map.monsters, state.type);
  }
}

function emitSpot(event: "bossSpawn" | "stoneBreak", id: EntityId, { x, z }: MonsterState): void {
  spot.id = id;
  spot.x = x;
  spot.z = z;
  gameEvents.emit(event, spot);
}
