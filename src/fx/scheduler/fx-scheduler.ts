/**
 * Decides which short effects run: a crowded fight asks for many more than anybody could see. Each kind has a fixed
 * number of slots; when all are taken, a new effect replaces the oldest of its kind.
 */

import type { Locate, Pose } from "#fx/locate";
import type { BuffMessage, DamageMessage, DashRecord } from "#shared/protocol/combat-messages";
import type { EntityId, Point } from "#shared/protocol/words";
import { buffFxKind, FX_ANCHORS, FX_DURATIONS, FX_SLOTS, type FxKind, meleeFxKind } from "./fx-kinds";

export interface FxSlot extends Pose {
  readonly id: number;
  readonly kind: FxKind;
  /** Seconds that it has run. */
  t: number;
  readonly duration: number;
  size: number;
  variant: number;
}

/** Draws the slots. */
export interface FxStage {
  create(slot: Readonly<FxSlot>): void;
  start(slot: Readonly<FxSlot>): void;
  /** `progress` from 0 to just below 1. */
  draw(slot: Readonly<FxSlot>, progress: number): void;
  stop(slot: Readonly<FxSlot>): void;
  flash(id: EntityId, on: boolean): void;
  tick(dt: number): void;
  setTimeScale?(scale: number): void;
}

export interface FxWorld {
  locate: Locate;
  /** Writes the camera target. */
  focus(out: Point): void;
  /** Radius of the skill, 4 without one. */
  skillSize(skillId: string): number;
  /** `hitVariant` of its class. */
  attacker?(id: EntityId): number;
}

const MOST_LIVE = 32;
/** Metres from the camera target. */
const SEEN_WITHIN = 60;
const FLASH_SECONDS = 0.12;
/** Within this time, a skill shows its effect only once: an area skill hits many targets at the same moment. */
const REPEAT_SECONDS = 0.15;
const REMEMBERED = 32;

export class FxScheduler {
  /** True for skills that are drawn elsewhere. */
  skipSkill: (skillId: string) => boolean = () => false;

  /** Most effects that run at once: 12 on low quality, else 32. */
  limit = MOST_LIVE;
  /** All slots that have been built so far, by id. */
  readonly allSlots: FxSlot[] = [];

  private readonly idle: Partial<Record<FxKind, FxSlot[]>> = {};
  /** Oldest first. */
  private readonly live: FxSlot[] = [];
  private pace = 1;
  private clock = 0;
  private readonly flashes = Array.from({ length: REMEMBERED }, () => ({ id: "", left: 0 }));
  private readonly casts = Array.from({ length: REMEMBERED }, () => ({
    sourceId: "",
    skillId: "",
    at: Number.NEGATIVE_INFINITY,
  }));
  private nextCast = 0;

  private readonly source: Pose = { x: 0, z: 0, facing: 0 };
  private readonly target: Pose = { x: 0, z: 0, facing: 0 };
  private readonly point: Point = { x: 0, z: 0 };
  private readonly camera: Point = { x: 0, z: 0 };

  constructor(
    private readonly stage: FxStage,
    private readonly world: FxWorld,
  ) {}

  /** Builds all slots of a kind, unless they are there: else its first effect would have to wait for them. */
  prepare(kind: FxKind): FxSlot[] {
    this.idle[kind] ??= Array.from({ length: FX_SLOTS[kind] }, () => {
      const duration = FX_DURATIONS[kind];
      const slot: FxSlot = {
        id: this.allSlots.length,
        kind,
        t: 0,
        duration,
        x: 0,
        z: 0,
        facing: 0,
        size: 1,
        variant: 0,
      };
      this.allSlots.push(slot);
      this.stage.create(slot);
      return slot;
    });
    return this.idle[kind];
  }

  get activeCount(): number {
    return this.live.length;
  }

  /** How fast time passes for the effects. */
  get timeScale(): number {
    return this.pace;
  }

  set timeScale(scale: number) {
    this.pace = Math.max(0.01, scale);
    this.stage.setTimeScale?.(this.pace);
  }

  setLimit(effects: number): void {
    this.limit = Math.max(1, Math.min(MOST_LIVE, Math.floor(effects)));
    while (this.live.length > this.limit) this.end(this.live[0]!);
  }

  /** Variant 1 of `upgradeOk`: from +7 on. */
  playAt(kind: FxKind, x: number, z: number, facing = 0, size = 1, variant = 0): void {
    this.point.x = x;
    this.point.z = z;
    this.play(kind, this.point, facing, size, variant);
  }

  onDamage({ sourceId, targetId, crit, skillId }: DamageMessage): void {
    const { world, source, target } = this;
    world.focus(this.camera);
    const hasTarget = world.locate(targetId, target);
    const hasSource = world.locate(sourceId, source);
    const apart = hasTarget && hasSource && (target.x !== source.x || target.z !== source.z);
    const towards = apart ? Math.atan2(target.z - source.z, target.x - source.x) : 0;
    if (hasTarget && this.near(target)) {
      this.hitFlash(targetId);
      const facing = apart ? towards : target.facing;
      this.play(crit ? "crit" : "hit", target, facing, 1, world.attacker?.(sourceId) ?? 0);
    }

    const kind = skillId && !this.skipSkill(skillId) ? meleeFxKind(skillId) : null;
    if (!skillId || !kind || this.recentCast(sourceId, skillId)) return;
    const atCaster = FX_ANCHORS[kind] === "caster";
    const anchor = atCaster ? source : target;
    if (!(atCaster ? hasSource : hasTarget) || !this.near(anchor)) return;
    const ownFacing = hasSource ? source.facing : 0;
    const facing = apart && kind !== "fan" ? towards : ownFacing;
    this.play(kind, anchor, facing, atCaster ? world.skillSize(skillId) : 1);
  }

  onBuff({ playerId, skillId }: BuffMessage): void {
    const kind = this.skipSkill(skillId) ? null : buffFxKind(skillId);
    if (!kind) return;
    this.world.focus(this.camera);
    if (this.world.locate(playerId, this.source) && this.near(this.source)) {
      this.play(kind, this.source, this.source.facing);
    }
  }

  onDash({ fromX, fromZ, toX, toZ }: DashRecord, skillId: string): void {
    if (this.skipSkill(skillId)) return;
    const { source, target } = this;
    this.world.focus(this.camera);
    source.x = fromX;
    source.z = fromZ;
    target.x = toX;
    target.z = toZ;
    if (!this.near(source) && !this.near(target)) return;
    const facing = Math.atan2(toZ - fromZ, toX - fromX);
    this.play("shadow", source, facing);
    this.play("shadow", target, facing);
  }

  /** @frame Seconds; also while a map change fades out. */
  update(seconds: number): void {
    const { live, stage, flashes } = this;
    const dt = seconds * this.pace;
    this.clock += seconds;
    let kept = 0;
    for (const slot of live) {
      slot.t += dt;
      if (slot.t >= slot.duration) {
        stage.stop(slot);
        this.idle[slot.kind]!.push(slot);
      } else {
        live[kept++] = slot;
        stage.draw(slot, slot.t / slot.duration);
      }
    }
    live.length = kept;
    for (let i = 0; i < flashes.length; i++) {
      const flash = flashes[i]!;
      if (!flash.id) continue;
      flash.left -= dt;
      if (flash.left > 0) continue;
      stage.flash(flash.id, false);
      flash.id = "";
    }
    stage.tick(dt);
  }

  private play(kind: FxKind, { x, z }: Readonly<Point>, facing: number, size = 1, variant = 0): void {
    const { live } = this;
    const idle = this.prepare(kind);
    if (idle.length > 0) while (live.length >= this.limit) this.end(live[0]!);
    else this.end(live.find((running) => running.kind === kind)!);
    const slot = idle.pop()!;
    slot.t = 0;
    slot.x = x;
    slot.z = z;
    slot.facing = facing;
    slot.size = size > 0 ? size : 1;
    slot.variant = variant;
    live.push(slot);
    this.stage.start(slot);
    this.stage.draw(slot, 0);
  }

  private end(slot: FxSlot): void {
    const { live } = this;
    live.copyWithin(live.indexOf(slot), live.indexOf(slot) + 1);
    live.length--;
    this.stage.stop(slot);
    this.idle[slot.kind]!.push(slot);
  }

  private near({ x, z }: Readonly<Point>): boolean {
    return Math.hypot(x - this.camera.x, z - this.camera.z) <= SEEN_WITHIN;
  }

  private hitFlash(id: EntityId): void {
    const { flashes, stage } = this;
    let taken = flashes.find((flash) => flash.id === id);
    if (!taken) {
      // Takes a free record, else the one whose flash ends first.
      taken = flashes[0]!;
      for (const flash of flashes) if ((flash.id ? flash.left : -1) < (taken.id ? taken.left : -1)) taken = flash;
      if (taken.id) stage.flash(taken.id, false);
      taken.id = id;
      stage.flash(id, true);
    }
    taken.left = FLASH_SECONDS;
  }

  private recentCast(sourceId: EntityId, skillId: string): boolean {
    const { casts, clock } = this;
    for (const cast of casts) {
      if (cast.sourceId === sourceId && cast.skillId === skillId && clock - cast.at < REPEAT_SECONDS) return true;
    }
    const cast = casts[this.nextCast]!;
    cast.sourceId = sourceId;
    cast.skillId = skillId;
    cast.at = clock;
    this.nextCast = (this.nextCast + 1) % casts.length;
    return false;
  }
}
