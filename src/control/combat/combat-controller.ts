/**
 * The player's side of a fight: the held attack and the four skills. The server decides every hit, cost and cooldown.
 * So that keys react at once, the client starts animations and cooldowns without waiting; the answer confirms or undoes
 * them.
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

/** What the entity view's `nearestBoss` returns, for the boss bar. */
export interface NearestBossInfo {
  id: EntityId;
  name: string;
  hp: number;
  maxHp: number;
  enraged: boolean;
}

/** The damage numbers that float above bodies. `height`: metres above the ground. */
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
  /** True while the server may not receive our messages: a new attack then waits until it answers. */
  isSilent(): boolean;
  /** True while the player holds the attack key or button, or the autopilot attacks. */
  attackHeld(): boolean;
  autoFacing(): number | null;
  /** The monster in the target frame. */
  targetId(): EntityId | null;
  /** The first of these that exists: the targets of autopilot, target frame and player frame, the duel opponent. */
  skillTarget(): EntityId | null;
  bossCast(id: EntityId, now: number): Readonly<CastBarState> | null;
  makeSkillBar(slots: readonly (SlotSkill | null)[], cooldowns: CooldownTracker, use: (slot: number) => void): Bar;
}

/** What the controller calls on `SkillBar`. */
export interface CombatSkillBar {
  update(now: number, mana: number, dead: boolean): void;
  /** `slot`: null without a cast; -1 for a skill that is not on the bar. */
  setCast(slot: number | null, progress: number): void;
  flash(slot: number): void;
}

/** What the controller calls on `GameHud`. */
export interface CombatHud extends LootHud {
  /** `seconds` until the respawn, whole; null hides the death screen. */
  setDeath(seconds: number | null, now: number): void;
  /** Null hides the boss bar. */
  setBoss(boss: (NearestBossInfo & { cast: Readonly<CastBarState> | null }) | null): void;
}

/** What the controller calls on `EntityView`. */
export interface CombatEntities extends Drops {
  /** Reuses its result: valid until the next call. */
  aimTargets(inArena: boolean): readonly Readonly<AimTarget>[];
  /** Where damage numbers start. `y`: at 90 % of the body's height, counted from the ground. */
  anchor(id: EntityId, out: Point & { y: number }): boolean;
  nearestBoss(x: number, z: number, range: number): NearestBossInfo | null;
  selfSkill(skillId: string, now: number, castMs: number): void;
  endSelfSkill(skillId: string, now: number): void;
  selfSwing(now: number, intervalMs: number): void;
  onDamage(message: DamageMessage, now: number): void;
  onCast(message: CastMessage, now: number): void;
}

/** A skill key that is pressed this shortly before the end of a cast is queued. */
const CAST_BUFFER_MS = 250;
/** Casts shorter than this show no cast bar. */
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

  /** Whether the attack is held, as last sent to the server. */
  get attacking(): boolean {
    return this.sentHeld;
  }

  /** Reach of the normal attack, metres. */
  basicReach(): number {
    const { map, me } = this.options;
    const range = map.classes[this.cls]?.attackRange ?? DEFAULTS.attackRange;
    const fight = map.rules.mountFight;
    return fight ? mountedAttackRange(fight, this.cls, range, me()?.mounted ?? false) : range;
  }

  /** The facing to attack in while standing. `extra`: metres added to the reach in which targets are looked for. */
  aim(extra = 0): number {
    return this.options.autoFacing() ?? this.assist(this.options.cameraFacing(), extra);
  }

  /**
   * The facing of a character that stands. It follows the enemy also during the cast of a skill, because the blow falls
   * only at the end, and some skills reach farther than the normal attack.
   */
  standingFacing(facing: number, now: number): number {
    const strikes = this.castLock.locked(now) && this.slots[this.castLock.index]?.kind === "damage";
    if (strikes) return this.options.autoFacing() ?? this.assist(facing, SKILL_AIM_BONUS);
    return this.sentHeld ? this.aim() : facing;
  }

  /** The facing to attack in while walking. */
  aimWhileMoving(moveFacing: number): number {
    return this.assist(moveFacing, 0);
  }

  /** Tells the server whether the attack is held. `again`: sends it even if it hasn't changed, after a reconnection. */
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

  /** `slot`: 0 to 3. */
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
    const isDash = skill.kind === "dash"; // its animation starts with the server's answer
    if (!isDash && skill.kind !== "buff") faceNow(this.aim(SKILL_AIM_BONUS));
    const isTargeted = isDash || skill.spell?.shape === "single" || (skill.spell?.targetRange ?? 0) > 0;
    const targetId = isTargeted ? skillTarget() : null;
    send("skill", targetId === null ? { skillId: skill.id } : { skillId: skill.id, targetId });
    if (!isDash) entities.selfSkill(skill.id, now, castMs);
    this.cooldowns.start(skill.id, now, skill.cooldownMs);
    this.skillBar.flash(slot);
  }

  /** Handles the results of skills and of picking up loot, including gold that a party member picked up. */
  onResult(result: ActionResult, request: SentRequest | null, now: number): void {
    const { action, ok, message, gold } = result;
    if (!ok && message) this.options.hud.notice(message, "error");
    if (request?.type === "skill") this.settleSkill(request.payload.skillId, request.sentAt, ok, now);
    if (action === "pickup") this.loot.onResult(result, request);
    if (ok && gold) this.floatGold(gold, now);
  }

  /** Casts that the server has started by itself also lock the other skills. */
  onCast(message: CastMessage, now: number): void {
    const { entities, selfId } = this.options;
    entities.onCast(message, now);
    const { sourceId, skillId, castMs } = message;
    if (sourceId !== selfId || !skillId || !castMs || this.castLock.locked(now)) return;
    const isLateAnswer = skillId === this.castLock.skillId && now - this.castLock.end < ANSWER_MS;
    // On a slow line, the answer to a skill key can arrive after its cast is already over.
    if (isLateAnswer) return;
    this.castLock.begin(
      now,
      castMs,
      this.slots.findIndex((skill) => skill?.id === skillId),
      skillId,
    );
  }

  /** During the automatic hunt: shows the server's casts and attacks as if the player had pressed the keys. */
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
    if (!player.stunned) this.swing(view, now);
    this.skillBar.update(now, player.mp, player.dead);
    this.showCast(now);
    hud.setDeath(this.respawnSeconds(now), now);
    this.showBoss(now);
    this.loot.showPrompt();
  }

  /** Call it when the page loses the focus: no key release will arrive. */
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
    if (skillId !== this.castLock.skillId) return; // another skill has begun since
    this.castLock.cancel();
    this.options.entities.endSelfSkill(skillId, now);
  }

  private floatGold(gold: number, now: number): void {
    const position = this.options.pos();
    if (position) this.options.numbers.spawnText(position.x, 2.2, position.z, `+${goldAmountText(gold)}`, "gold", now);
  }

  private followDeath(dead: boolean, now: number): void {
    if (dead === (this.diedAt !== null)) return;
    this.diedAt = dead ? now : null;
    if (!dead) return;
    this.sentHeld = false; // the server stops the attack by itself
    this.castLock.cancel();
  }

  /** Only the animation: the server decides when the attacks really hit. */
  private swing(view: SelfView, now: number): void {
    const { entities } = this.options;
    if (this.castLock.locked(now)) this.nextSwingAt = this.castLock.end;
    if (!this.sentHeld || now < this.nextSwingAt) return;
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

// Reused objects, overwritten by every call.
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
