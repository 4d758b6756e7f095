/**
 * Which clip a body shows: a looping base (idle, move, dead), actions on top of it, and legs that keep running below an
 * action. The engine fades between clips as soon as one starts.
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
/** Of a pose that tests and tools hold still: nothing interrupts it. */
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
  /** In the saddle: walks no more by itself. */
  private riding = false;
  /** The horse moves. */
  riderMoves = false;
  private model: CharacterInstance | null = null;
  private bodyMasks: BodyMasks | null = null;
  /** What is asked for; null to start the base anew. */
  private state: BaseState | null = null;
  private asked: BaseState = "idle";
  private base: Clip | null = null;
  private action: Action | null = null;
  /** The run that goes on below an action. */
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

  /** What it shows, with the legs after "|" where they run on below an action; null without a model. */
  clipAt(now: number): string | null {
    const { action, legs, base } = this;
    if (!action || now >= action.until) return base?.name ?? null;
    return legs ? `${action.clip.name}|${legs.name}` : action.clip.name;
  }

  /** Takes over a new body, which goes on with whatever the old one did. */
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

  /** Into the saddle or out of it, at once: a frame of the old clip would show between the two. */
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

  // Actions. False when something more important runs, or the body has no such clip.

  attack(now: number, intervalMs: number): boolean {
    const sets = ATTACK_CLIPS[this.kind];
    return this.act(sets[this.swing++ % sets.length]!, ATTACK, now, intervalMs);
  }

  skill(skillId: string | null, now: number, castMs: number): boolean {
    return this.act(skillClips(skillId), SKILL, now, 0, castMs);
  }

  hit(now: number): boolean {
    return this.act(HIT_CLIPS[this.swing++ % HIT_CLIPS.length]!, HIT, now);
  }

  /** A skill or the like would go before a strike from the saddle. */
  blocksAttack(now: number): boolean {
    return this.dead || (this.action !== null && now < this.action.until && this.action.priority > ATTACK);
  }

  /** Name of the clip, null when refused. */
  emote(candidates: readonly string[], loop: boolean, now: number): string | null {
    const clip = this.dead || this.riding ? null : this.find(candidates);
    if (!clip) return null;
    this.playAlone(clip, loop);
    this.action = { clip, speed: 1, until: loop ? Number.POSITIVE_INFINITY : now + clip.ms, priority: EMOTE };
    this.state = null;
    return clip.name;
  }

  /** Stands still at a share of a clip until it is told null. False for a clip that it has not. */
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

  /** Plays one clip on and on for somebody whom nobody else moves; answers its name. */
  loop(candidates: readonly string[], once = false): string | null {
    const clip = this.find(candidates);
    if (!clip) return null;
    this.playAlone(clip, !once);
    this.base = clip;
    return clip.name;
  }

  /** How long the action still lasts. */
  actionMs(now: number): number {
    return this.action ? this.action.until - now : 0;
  }

  // Death of monsters, and far bodies.

  /** 0 without a clip. */
  deathClipMs(): number {
    return this.dead && this.base ? this.base.ms : 0;
  }

  /** @frame */
  poseDeath(share: number): void {
    if (this.dead) this.base?.poseAt(share);
  }

  /** @frame Every how many frames the base moves the body, -1 for none. */
  setAnimLod(step: number): void {
    if (this.base && !this.action && !this.dead) this.base.step = step;
  }

  /** Of the base: how many frames apart its poses are, 0 for each frame, -1 for none. */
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

  /** `atOnce`: nobody has seen the pose before. */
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
      // Players fall and stay down; monsters are posed by the age of their death.
      if (this.kind === "monster") clip.stop();
    }
  }

  private baseClip(state: BaseState): Clip | null {
    if (state === "move") return this.find(this.moveClips);
    return this.find(state === "idle" && this.riding ? RIDER_IDLE_CLIPS : BASE_CLIPS[state]);
  }

  /** The player has started or stopped to run during an action. */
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

  /** `keepLegs`: the run goes on with the whole body. */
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
 * Goes on with all bones where half of them have played. Started anew, because bones that only wake up would jump to
 * the clip instead of fading into it.
 */
function playWhole(clip: Clip, loop: boolean, speed: number): void {
  clip.play(loop, speed, true, clip.progress);
}
