/**
 * The player's side of a fight: the held attack and the four skills. The server decides every hit, cost and
 * cooldown; what is started here at once is what a key press must feel like, and the answer confirms it or takes it
 * back.
 */

import { withKeyNames } from "#control/input/key-placeholders";
import { RELEASE_AGAIN_MS } from "#control/movement/move-send-limiter";
import type { SentRequest } from "#platform/server/pending-requests";
import { attackInterval, skillCastMs, skillLockedText } from "#shared/character/cast-timing";
import { mountedAttackRange, NO_SKILL_MOUNTED_TEXT } from "#shared/character/mounts";
import { goldAmountText } from "#shared/number-texts";
import type { CastMessage, DamageMessage } from "#shared/protocol/combat-messages";
import type { ActionResult } from "#shared/protocol/results";
import type { SelfView } from "#shared/protocol/self-view";
import type { ClassId, EntityId, Point } from "#shared/protocol/words";
import { type AimTarget, aimAssist } from "./aim-assist";
import { CastBar, type CastBarState } from "./cast-bar";
import { CastLock } from "./cast-lock";
import { CooldownTracker } from "./cooldown-tracker";
import { type DamageKind, damageText } from "./damage-text";
import { type Drops, type LootHud, LootPickup, type LootPickupOptions } from "./loot-pickup";
import { type SkillBlock, type SlotSkill, skillBlockReason, skillSlots } from "./skill-slots";

/** `nearestBoss` of the entity view, for the boss bar. */
export interface NearestBossInfo {
  id: EntityId;
  name: string;
  hp: number;
  maxHp: number;
  enraged: boolean;
}

/** Numbers that rise over bodies; heights count from the ground. */
export interface CombatNumbers {
  readonly showHits: boolean;
  spawn(x: number, height: number, z: number, text: string, crit: boolean, classes: string, now: number): void;
  spawnText(x: number, height: number, z: number, text: string, kind: string, now: number): void;
}

export interface CombatOptions<Bar extends CombatSkillBar> extends LootPickupOptions {
  hud: CombatHud;
  entities: CombatEntities;
  numbers: CombatNumbers;
  self(): SelfView | null;
  cameraFacing(): number;
  /** Turns the character and sends the facing at once. */
  faceNow(facing: number): void;
  /** The server may hear nothing: a new strike waits until it answers. */
  isSilent(): boolean;
  /** The input holds the attack, or the autopilot wants it. */
  attackHeld(): boolean;
  autoFacing(): number | null;
  /** Target of the target frame. */
  targetId(): EntityId | null;
  /** First of: autopilot, target frame, player frame, duel opponent. */
  skillTarget(): EntityId | null;
  bossCast(id: EntityId, now: number): Readonly<CastBarState> | null;
  makeSkillBar(slots: readonly (SlotSkill | null)[], cooldowns: CooldownTracker, use: (slot: number) => void): Bar;
}

/** What the controller calls on `SkillBar`. */
export interface CombatSkillBar {
  update(now: number, mana: number, dead: boolean): void;
  /** Null without a cast; -1 for a skill that is not on the bar. */
  setCast(slot: number | null, progress: number): void;
  flash(slot: number): void;
}

/** What the controller calls on `GameHud`. */
export interface CombatHud extends LootHud {
  /** Whole seconds; null hides it. */
  setDeath(seconds: number | null, now: number): void;
  /** Null hides it. */
  setBoss(boss: (NearestBossInfo & { cast: Readonly<CastBarState> | null }) | null): void;
}

/** What the controller calls on `EntityView`. */
export interface CombatEntities extends Drops {
  /** Valid until the next call. */
  aimTargets(inArena: boolean): readonly Readonly<AimTarget>[];
  /** `y`: 0.9 of the body, from the ground. */
  anchor(id: EntityId, out: Point & { y: number }): boolean;
  nearestBoss(x: number, z: number, range: number): NearestBossInfo | null;
  selfSkill(skillId: string, now: number, castMs: number): void;
  selfSwing(now: number, intervalMs: number): void;
  onDamage(message: DamageMessage, now: number): void;
  onCast(message: CastMessage, now: number): void;
}

/** A skill key this close to the end of a cast still counts. */
const CAST_BUFFER_MS = 250;
/** Shorter casts show no bar. */
const CAST_BAR_MS = 350;

/** Metres. */
const AIM_REACH_BONUS = 1.5;
const SKILL_AIM_BONUS = 2;
const BOSS_BAR_RANGE = 40;
const HIT_NUMBERS_RANGE = 30;

/** For this long after a cast, a message about the same skill is its late answer; after that, it is a new cast. */
const ANSWER_MS = 3000;

const DEFAULTS = { attackRange: 2, attackIntervalMs: 700 };

const BLOCK_TEXTS: Readonly<Record<Exclude<SkillBlock, "" | "dead">, (skill: SlotSkill) => string>> = {
  locked: (skill) => skillLockedText(skill.minLevel ?? 0),
  unlearned: () => withKeyNames("Bu beceriyi öğrenmedin ({skills} ile puan ver)"),
  mana: () => "Yetersiz mana",
};

export class CombatController<Bar extends CombatSkillBar = CombatSkillBar> {
  readonly cooldowns = new CooldownTracker();
  readonly skillBar: Bar;
  readonly loot: LootPickup;
  private readonly slots: readonly (SlotSkill | null)[];
  private readonly castLock = new CastLock(CAST_BUFFER_MS);
  private readonly selfCast: CastBar;
  private readonly shownCast: CastBarState = { name: "", progress: 0 };

  private sentHeld = false;
  private releaseAgainAt = Number.POSITIVE_INFINITY;
  private nextSwingAt = 0;
  private diedAt: number | null = null;

  constructor(
    private readonly options: CombatOptions<Bar>,
    host: HTMLElement,
    private readonly cls: ClassId,
  ) {
    this.loot = new LootPickup(options);
    this.slots = skillSlots(options.map.skills, cls);
    this.skillBar = options.makeSkillBar(this.slots, this.cooldowns, (slot) => this.useSkill(slot, performance.now()));
    this.selfCast = new CastBar(host);
    this.selfCast.el.classList.add("self-cast");
  }

  /** The attack hold as sent. */
  get attacking(): boolean {
    return this.sentHeld;
  }

  /** Metres. */
  basicReach(): number {
    const { map, me } = this.options;
    const range = map.classes[this.cls]?.attackRange ?? DEFAULTS.attackRange;
    const fight = map.rules.mountFight;
    return fight ? mountedAttackRange(fight, this.cls, range, me()?.mounted ?? false) : range;
  }

  /** Facing to attack in while standing. `extra`: metres beyond the reach of a blow. */
  aim(extra = 0): number {
    return this.options.autoFacing() ?? this.assist(this.options.cameraFacing(), extra);
  }

  /** Facing to attack in on the way. */
  aimWhileMoving(moveFacing: number): number {
    return this.assist(moveFacing, 0);
  }

  /** `again` after a reconnection: sends the hold even when it did not change. */
  syncAttack(now: number, again = false): void {
    const { me, attackHeld, isSilent, faceNow } = this.options;
    const player = me();
    const held = player !== null && !player.dead && attackHeld();
    if (held === this.sentHeld && !again && now < this.releaseAgainAt) return;
    if (held && !this.sentHeld) {
      if (isSilent()) return;
      faceNow(this.aim());
      this.nextSwingAt = now;
    }
    this.sendHeld(held, now);
  }

  /** 0 to 3. */
  useSkill(slot: number, now: number): void {
    const { map, hud, entities, me, self, isCutOff, send, faceNow, skillTarget } = this.options;
    const skill = this.slots[slot];
    const player = me();
    const view = self();
    if (!skill || !player || !view || isCutOff()) return;
    if (this.castLock.locked(now)) {
      this.castLock.press(slot, now);
      return;
    }
    const rank = view.skills[skill.id] ?? 0;
    const block = skillBlockReason(skill, rank, player.mp, player.dead, view.level);
    if (block === "dead") return;
    if (player.mounted && map.rules.mountFight) {
      hud.notice(NO_SKILL_MOUNTED_TEXT, "error");
      return;
    }
    if (block !== "") {
      hud.notice(BLOCK_TEXTS[block](skill), "error");
      return;
    }
    if (this.cooldowns.isCooling(skill.id, now)) return;

    const castMs = skillCastMs(skill, Math.max(1, rank));
    this.castLock.begin(now, castMs, slot, skill.id);
    const isDash = skill.kind === "dash"; // its animation comes with the server's answer
    if (!isDash && skill.kind !== "buff") faceNow(this.aim(SKILL_AIM_BONUS));
    const isTargeted = isDash || skill.spell?.shape === "single" || (skill.spell?.targetRange ?? 0) > 0;
    const targetId = isTargeted ? skillTarget() : null;
    send("skill", targetId === null ? { skillId: skill.id } : { skillId: skill.id, targetId });
    if (!isDash) entities.selfSkill(skill.id, now, castMs);
    this.cooldowns.start(skill.id, now, skill.cooldownMs);
    this.skillBar.flash(slot);
  }

  /** To a skill or a pick-up, own or the party's. */
  onResult(result: ActionResult, request: SentRequest | null, now: number): void {
    const { action, ok, message, gold } = result;
    if (!ok && message) this.options.hud.notice(message, "error");
    if (request?.type === "skill") this.settleSkill(request.payload.skillId, request.sentAt, ok, now);
    if (action === "pickup") this.loot.onResult(result, request);
    if (ok && gold) this.floatGold(gold, now);
  }

  /** Casts that the server started by itself lock as well. */
  onCast(message: CastMessage, now: number): void {
    const { entities, selfId } = this.options;
    entities.onCast(message, now);
    const { sourceId, skillId, castMs } = message;
    if (sourceId !== selfId || !skillId || !castMs || this.castLock.locked(now)) return;
    const isLateAnswer = skillId === this.castLock.skillId && now - this.castLock.end < ANSWER_MS;
    if (isLateAnswer) return; // on a slow line the cast that a key began is over by now
    this.castLock.begin(
      now,
      castMs,
      this.slots.findIndex((skill) => skill?.id === skillId),
      skillId,
    );
  }

  /** While the server fights for the player: what it does looks as if a key had been pressed. */
  showOwnCast({ skillId, castMs = 0 }: CastMessage, now: number): void {
    const { entities, map, self } = this.options;
    if (skillId) {
      entities.selfSkill(skillId, now, castMs);
      const skill = map.skills[skillId];
      if (skill) this.cooldowns.start(skillId, now, skill.cooldownMs);
      return;
    }
    const view = self();
    if (view) entities.selfSwing(now, this.swingInterval(view));
  }

  onDamage(message: DamageMessage, now: number): void {
    const { entities, numbers, selfId, pos } = this.options;
    entities.onDamage(message, now);
    if (!numbers.showHits || !entities.anchor(message.targetId, anchor)) return;
    const kind = damageKind(message, selfId);
    const position = pos();
    const isFar = !position || Math.hypot(anchor.x - position.x, anchor.z - position.z) > HIT_NUMBERS_RANGE;
    if (kind === "other" && isFar) return;
    const { text, style } = damageText(message, kind);
    numbers.spawn(anchor.x, anchor.y, anchor.z, text, message.crit, style ? `${kind} ${style}` : kind, now);
  }

  frame(now: number): void {
    const { me, self, hud } = this.options;
    const player = me();
    const view = self();
    if (!player || !view) return;
    this.followDeath(player.dead, now);
    this.syncAttack(now);
    const due = this.castLock.takeDue(now);
    if (due !== null) this.useSkill(due, now);
    this.swing(view, player.stunned, now);
    this.skillBar.update(now, player.mp, player.dead);
    this.showCast(now);
    hud.setDeath(this.respawnSeconds(now), now);
    this.showBoss(now);
    this.loot.showPrompt();
  }

  /** When the page loses the focus. */
  release(): void {
    if (this.sentHeld) this.sendHeld(false, performance.now());
  }

  private sendHeld(held: boolean, now: number): void {
    this.releaseAgainAt = this.sentHeld && !held ? now + RELEASE_AGAIN_MS : Number.POSITIVE_INFINITY;
    this.sentHeld = held;
    this.options.send("attack", { held });
  }

  private assist(facing: number, extra: number): number {
    const { pos, me, self, entities } = this.options;
    const position = pos();
    const player = me();
    if (!position || !player || !self()) return facing;
    const reach = this.basicReach() + AIM_REACH_BONUS + extra;
    return aimAssist(position, facing, entities.aimTargets(player.inArena), reach);
  }

  private settleSkill(skillId: string, sentAt: number, ok: boolean, now: number): void {
    if (ok) {
      this.cooldowns.confirm(skillId, sentAt, now);
      return;
    }
    this.cooldowns.reject(skillId, sentAt);
    this.castLock.cancel(skillId);
  }

  private floatGold(gold: number, now: number): void {
    const position = this.options.pos();
    if (position) this.options.numbers.spawnText(position.x, 2.2, position.z, `+${goldAmountText(gold)}`, "gold", now);
  }

  private followDeath(dead: boolean, now: number): void {
    if (dead === (this.diedAt !== null)) return;
    this.diedAt = dead ? now : null;
    if (!dead) return;
    this.sentHeld = false; // the server lets go by itself
    this.castLock.cancel();
  }

  /** Only what is seen: the server paces the real blows. */
  private swing(view: SelfView, isStunned: boolean, now: number): void {
    const { entities } = this.options;
    if (this.castLock.locked(now)) this.nextSwingAt = this.castLock.end;
    if (!this.sentHeld || isStunned || now < this.nextSwingAt) return;
    const interval = this.swingInterval(view);
    entities.selfSwing(now, interval);
    this.nextSwingAt = now + interval;
  }

  private swingInterval({ stats }: SelfView): number {
    const { map } = this.options;
    const base = map.classes[this.cls]?.attackIntervalMs ?? DEFAULTS.attackIntervalMs;
    return attackInterval(base, stats.attackSpeedPct, map.rules.attackSpeedCap);
  }

  private showCast(now: number): void {
    const { castLock, shownCast } = this;
    const locked = castLock.locked(now);
    shownCast.progress = castLock.progress(now);
    this.skillBar.setCast(locked ? castLock.index : null, shownCast.progress);
    shownCast.name = this.options.map.skills[castLock.skillId]?.name ?? "";
    this.selfCast.set(locked && castLock.length >= CAST_BAR_MS ? shownCast : null);
  }

  private respawnSeconds(now: number): number | null {
    if (this.diedAt === null) return null;
    return Math.max(0, Math.ceil(this.options.map.rules.respawnSeconds - (now - this.diedAt) / 1000));
  }

  private showBoss(now: number): void {
    const { entities, hud, pos, targetId, bossCast } = this.options;
    const position = pos();
    const boss = position && entities.nearestBoss(position.x, position.z, BOSS_BAR_RANGE);
    if (!boss || boss.id === targetId()) {
      hud.setBoss(null);
      return;
    }
    shownBoss.id = boss.id;
    shownBoss.name = boss.name;
    shownBoss.hp = boss.hp;
    shownBoss.maxHp = boss.maxHp;
    shownBoss.enraged = boss.enraged;
    shownBoss.cast = bossCast(boss.id, now);
    hud.setBoss(shownBoss);
  }
}

// Scratch: overwritten by every call.
const anchor = { x: 0, y: 0, z: 0 };
const shownBoss: NearestBossInfo & { cast: Readonly<CastBarState> | null } = {
  id: "",
  name: "",
  hp: 0,
  maxHp: 0,
  enraged: false,
  cast: null,
};

function damageKind({ sourceId, targetId }: DamageMessage, selfId: EntityId): DamageKind {
  if (targetId === selfId) return "hurt";
  return sourceId === selfId ? "dealt" : "other";
}
