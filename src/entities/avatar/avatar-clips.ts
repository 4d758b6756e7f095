/**
 * Decides which animation clips a body plays: a looping base (idle, move, dead), and actions that replace it. If a
 * player acts while running, the legs keep running, and only the upper body plays the action. A new clip fades in by
 * itself.
 */

import type { Clip } from "#entities/models/clip";
import { CLIP_FALLBACKS, findClip } from "#entities/models/clip-names";
import type { CharacterInstance } from "#entities/models/model-cache";
import { ANIM_SPEED, clipSpeed, PLAYER_ATTACK_ANIM_SPEED, RUN_ANIM_RATE } from "#shared/character/cast-timing";
import { ATTACK_CLIPS, HIT_CLIPS, skillClips } from "./action-clips";
import type { AvatarKind } from "./avatar-options";
import { type BodyMasks, splitBodyMasks } from "./body-masks";

export type BaseState = "idle" | "move" | "dead";

const EMOTE = 0;
const HIT = 1;
const ATTACK = 2;
const SKILL = 3;
/** Highest priority, for poses that tests and tools freeze: nothing interrupts them. */
const HELD_PRIORITY = 99;

const MONSTER_ATTACK_ANIM_SPEED = 1.5;
const HIT_SPEED = 1.4;

const BASE_CLIPS: Readonly<Record<BaseState, readonly string[]>> = {
  idle: CLIP_FALLBACKS.idle,
  move: ["Running_A", "Walking_A"],
  dead: CLIP_FALLBACKS.dead,
};
const RIDER_IDLE_CLIPS = ["Sit_Chair_Idle", "Sit_Chair_Pose", "Idle"];

interface Action {
  clip: Clip;
  speed: number;
  until: number;
  priority: number;
}

export class AvatarClips {
  /** The body sits on a horse, so it plays no walking clip. */
  private riding = false;
  /** The horse under this body is moving. */
  riderMoves = false;
  private model: CharacterInstance | null = null;
  private bodyMasks: BodyMasks | null = null;
  /** The base that is playing; null makes the next `request` start it again. */
  private state: BaseState | null = null;
  private asked: BaseState = "idle";
  private base: Clip | null = null;
  private action: Action | null = null;
  /** The running clip that moves only the legs during an action. */
  private legs: Clip | null = null;
  private legsMove = false;
  private swing = 0;
  private seen = false;

  constructor(
    private readonly kind: AvatarKind,
    private readonly moveClips: readonly string[] = BASE_CLIPS.move,
  ) {}

  get dead(): boolean {
    return this.state === "dead";
  }

  get clipNames(): string[] {
    return [...(this.model?.anims.keys() ?? [])];
  }

  /**
   * Name of the clip that is playing; null without a model. If the legs play another one, its name follows after "|".
   */
  clipAt(now: number): string | null {
    const { action, legs, base } = this;
    if (!action || now >= action.until) return base?.name ?? null;
    return legs ? `${action.clip.name}|${legs.name}` : action.clip.name;
  }

  /** Sets a new body, which continues the clip of the old one. */
  setModel(model: CharacterInstance): void {
    const { action } = this;
    this.model = model;
    this.bodyMasks = this.kind === "monster" ? null : splitBodyMasks(model.root);
    this.legs = this.base = this.action = null;
    const sameAction = action && model.anims.get(action.clip.name);
    if (sameAction) {
      if (action.priority === HELD_PRIORITY) sameAction.hold(action.clip.progress);
      else sameAction.play(action.until === Number.POSITIVE_INFINITY, action.speed, false);
      this.action = { ...action, clip: sameAction };
      this.state = null;
    } else {
      this.state ??= "idle";
      this.startBase(this.state, true);
    }
  }

  find(candidates: readonly string[]): Clip | null {
    const name = this.model && findClip(candidates, this.model.anims.keys());
    return (name && this.model?.anims.get(name)) || null;
  }

  /** Changes to the sitting clip or back at once: waiting for the next `request` would show a frame of the old clip. */
  ride(on: boolean, now: number): void {
    this.riding = on;
    this.state = null;
    this.request(this.asked, now);
  }

  /** @frame */
  request(state: BaseState, now: number): void {
    const firstSeenDead = state === "dead" && !this.seen;
    this.seen = true;
    this.asked = state;
    if (state === "dead" && this.action) this.endAction(false);
    this.legsMove = state === "move" && !this.riding;
    if (this.action) {
      const keeps = this.action.priority !== EMOTE || (state === "idle" && !this.riding);
      if (now < this.action.until && keeps) {
        this.splitLegs();
        return;
      }
      if (this.legs && state === "move") {
        const { legs } = this;
        this.endAction(true);
        this.base = legs;
        this.state = "move";
        return;
      }
      this.endAction(false);
      this.state = null;
    }
    let wanted = state;
    if (this.riding && state !== "dead") {
      this.riderMoves = state === "move";
      wanted = "idle";
    }
    if (this.state === wanted || !this.model) return;
    this.state = wanted;
    this.startBase(wanted, firstSeenDead);
  }

  // Actions. They return false if a more important one is playing, or if the body has no such clip.

  attack(now: number, intervalMs: number): boolean {
    const sets = ATTACK_CLIPS[this.kind];
    return this.act(sets[this.swing++ % sets.length]!, ATTACK, now, intervalMs);
  }

  skill(skillId: string | null, now: number, castMs: number): boolean {
    return this.act(skillClips(skillId), SKILL, now, 0, castMs);
  }

  /** The next `request` fades back into the base. */
  endSkill(now: number): void {
    if (this.action?.priority === SKILL) this.action.until = Math.min(this.action.until, now);
  }

  hit(now: number): boolean {
    return this.act(HIT_CLIPS[this.swing++ % HIT_CLIPS.length]!, HIT, now);
  }

  /**
   * Whether something more important is playing, such as a skill. For attacks on horseback, which use no action here.
   */
  blocksAttack(now: number): boolean {
    return this.dead || (this.action !== null && now < this.action.until && this.action.priority > ATTACK);
  }

  /** Returns the name of the clip that plays, or null if it can't. */
  emote(candidates: readonly string[], loop: boolean, now: number): string | null {
    const clip = this.dead || this.riding ? null : this.find(candidates);
    if (!clip) return null;
    this.playAlone(clip, loop);
    this.action = { clip, speed: 1, until: loop ? Number.POSITIVE_INFINITY : now + clip.ms, priority: EMOTE };
    this.state = null;
    return clip.name;
  }

  /**
   * Freezes the body in a clip, at `share` of its length, until called with null. False if the body has no such clip.
   */
  hold(name: string | null, share = 0): boolean {
    const clip = name === null ? null : this.model?.anims.get(name);
    if (!this.model || clip === undefined) return false;
    this.endAction(false);
    this.state = null;
    if (!clip) return true;
    this.stopAllBut(clip, null);
    clip.hold(share);
    this.action = { clip, speed: 1, until: Number.POSITIVE_INFINITY, priority: HELD_PRIORITY };
    return true;
  }

  /** Plays a clip in a loop and returns its name. For bodies on which `request` is never called. */
  loop(candidates: readonly string[], once = false): string | null {
    const clip = this.find(candidates);
    if (!clip) return null;
    this.playAlone(clip, !once);
    this.base = clip;
    return clip.name;
  }

  /** How many ms are left of the action. */
  actionMs(now: number): number {
    return this.action ? this.action.until - now : 0;
  }

  // The death of monsters, and fewer poses for distant bodies.

  /** Length of the death clip; 0 if there is none. */
  deathClipMs(): number {
    return this.dead && this.base ? this.base.ms : 0;
  }

  /** @frame */
  poseDeath(share: number): void {
    if (this.dead) this.base?.poseAt(share);
  }

  /** @frame `step`: the base clip poses the body only in every nth frame; -1 means never. */
  setAnimLod(step: number): void {
    if (this.base && !this.action && !this.dead) this.base.step = step;
  }

  /** How many frames apart the base clip poses the body: 0 means every frame, -1 never. */
  get animLod(): number {
    const step = this.action || this.dead ? 1 : (this.base?.step ?? 1);
    return step === 1 ? 0 : step;
  }

  private act(candidates: readonly string[], priority: number, now: number, fitMs = 0, castMs = 0): boolean {
    if (this.dead) return false;
    if (this.action && now < this.action.until && this.action.priority > priority) return false;
    const clip = this.find(candidates);
    if (!clip) return false;
    const speed = this.actionSpeed(clip.ms, priority, fitMs, castMs);

    const legs = priority >= ATTACK && this.legsMove && this.bodyMasks ? this.find(this.moveClips) : null;
    if (this.legs && this.legs !== legs) this.legs.stop();
    this.legs = null;
    this.stopAllBut(clip, legs);
    clip.play(false, speed);
    if (legs && legs !== clip) this.split(clip, legs);
    this.action = { clip, speed, until: now + clip.ms / speed, priority };
    this.state = null;
    return true;
  }

  private actionSpeed(ms: number, priority: number, fitMs: number, castMs: number): number {
    if (priority === HIT) return HIT_SPEED;
    if (castMs > 0) return clipSpeed(ms, castMs);
    const usual = ANIM_SPEED * (this.kind === "monster" ? MONSTER_ATTACK_ANIM_SPEED : PLAYER_ATTACK_ANIM_SPEED);
    return fitMs > 0 ? Math.max(usual, ms / fitMs) : usual;
  }

  /** `atOnce`: without fading, because the player hasn't seen an earlier pose. */
  private startBase(state: BaseState, atOnce: boolean): void {
    const clip = this.baseClip(state);
    if (!clip && state === "dead") {
      for (const other of this.model?.anims.values() ?? []) other.stop();
      this.base = null;
      return;
    }
    this.stopAllBut(clip, null);
    this.base = clip;
    if (!clip) return;
    if (state !== "dead") {
      const runs = state === "move" && this.kind !== "monster";
      clip.play(true, runs ? RUN_ANIM_RATE : 1, !atOnce);
    } else if (atOnce) clip.hold(1);
    else {
      clip.play(false);
      // Players play the clip. Monsters are posed by `poseDeath` instead.
      if (this.kind === "monster") clip.stop();
    }
  }

  private baseClip(state: BaseState): Clip | null {
    if (state === "move") return this.find(this.moveClips);
    return this.find(state === "idle" && this.riding ? RIDER_IDLE_CLIPS : BASE_CLIPS[state]);
  }

  /** Gives the legs a clip of their own, or takes it away, when the player starts or stops running during an action. */
  private splitLegs(): void {
    const { action } = this;
    if (!action) return;
    const { priority } = action;
    const wanted = this.legsMove && this.bodyMasks !== null && priority >= ATTACK && priority < HELD_PRIORITY;
    if (wanted === (this.legs !== null)) return;
    if (!wanted) {
      this.legs?.stop();
      this.legs = null;
      playWhole(action.clip, false, action.speed);
      return;
    }
    const legs = this.find(this.moveClips);
    if (legs && legs !== action.clip) this.split(action.clip, legs);
  }

  private split(action: Clip, legs: Clip): void {
    if (!this.bodyMasks) return;
    if (!legs.isPlaying) legs.play(true, RUN_ANIM_RATE);
    legs.bones = this.bodyMasks.lower;
    action.bones = this.bodyMasks.upper;
    this.legs = legs;
  }

  /** `keepLegs`: the running clip continues, and moves the whole body from now on. */
  private endAction(keepLegs: boolean): void {
    const { legs, action } = this;
    this.legs = this.action = null;
    if (!legs || !action) return;
    if (keepLegs) {
      action.clip.stop();
      playWhole(legs, true, RUN_ANIM_RATE);
    } else legs.stop();
  }

  private playAlone(clip: Clip, loop: boolean): void {
    this.legs = null;
    this.stopAllBut(clip, null);
    clip.play(loop);
  }

  private stopAllBut(clip: Clip | null, legs: Clip | null): void {
    for (const other of this.model?.anims.values() ?? []) if (other !== clip && other !== legs) other.stop();
  }
}

/**
 * Continues a clip that has moved half of the bones, now with all of them. The clip is started again from the same
 * time, because only a start makes the other bones fade into it instead of jumping.
 */
function playWhole(clip: Clip, loop: boolean, speed: number): void {
  clip.play(loop, speed, true, clip.progress);
}
