/**
 * What a message shows, step by step: the cues of a script wait here until they are due. The place of a target is
 * looked up only then, so that an effect appears where the target has moved.
 */
import type { Observer } from "@babylonjs/core/Misc/observable";
import type { Scene } from "@babylonjs/core/scene";
import type { EntityId, Point } from "#shared/protocol/words";
import type { School } from "./sprites/fx-palettes";
import type { SkillFxSkin } from "./sprites/skill-fx-skins";

/** One timed step. */
export interface FxCue<C> {
  delayMs: number;
  call: C;
}

/** An entity or a place on the ground. */
export type FxTarget = { id: EntityId } | Point;

export type SpellFxCall =
  | { fx: "bolt"; from: FxTarget; to: FxTarget; flyMs: number; school: School }
  | { fx: "fireball"; from: FxTarget; to: FxTarget; flyMs: number }
  | { fx: "bloodDrain"; from: FxTarget; to: FxTarget; ms: number }
  | { fx: "chainLightning"; points: FxTarget[] }
  | { fx: "fireBurst" | "iceRing" | "bloodPillar"; at: FxTarget; radius: number }
  | { fx: "burn" | "freeze"; at: FxTarget; ms: number }
  | { fx: "lightningStrike"; at: FxTarget }
  | { fx: "castCircle"; at: FxTarget; school: School; ms: number; radius?: number }
  | { fx: "impact"; at: FxTarget; school: School };

export type MeleeFxCall =
  | { fx: "cleave"; at: FxTarget; radius: number; ms: number; hitAtMs: number }
  | { fx: "quake"; at: FxTarget; radius: number }
  | { fx: "slam" | "warcry" | "xSlash" | "critFlash" | "ironShimmer"; at: FxTarget }
  | { fx: "stab" | "shadowStep"; from: FxTarget; to: FxTarget }
  | { fx: "fan"; at: FxTarget; facing: number; radius: number; angleDeg: number }
  | { fx: "finisher"; at: FxTarget; hitAtMs: number }
  | { fx: "skillHit"; at: FxTarget; size: number; assassin: boolean };

/** What a runner needs of the library that it plays on. */
interface CueLibrary {
  skin: SkillFxSkin | null;
  dispose(): void;
}

interface PendingCue<C> {
  /** Page ms. */
  at: number;
  call: C;
  skin: SkillFxSkin | null;
}

/** A cue that is this late is dropped: the page was hidden, and had no frames. */
const OVER_MS = 1000;

export abstract class CueQueue<C, L extends CueLibrary> {
  private pending: PendingCue<C>[] = [];
  private readonly frame: Observer<Scene>;
  private warned = false;

  /** `fx` exists before, so its observer runs first: running effects are moved before new ones start. */
  constructor(
    protected readonly scene: Scene,
    readonly fx: L,
  ) {
    this.frame = scene.onBeforeRenderObservable.add(() => this.flush());
  }

  /** The skin is that of the player who cast. */
  play(cues: readonly FxCue<C>[], now = performance.now(), skin: SkillFxSkin | null = null): void {
    for (const { delayMs, call } of cues) {
      if (delayMs > 0) this.pending.push({ at: now + delayMs * this.slowdown(), call, skin });
      else this.runWith(skin, call);
    }
  }

  /** @frame */
  flush(now = performance.now()): void {
    if (this.pending.length === 0 || !this.pending.some(({ at }) => at <= now)) return;
    const due = this.pending.filter(({ at }) => at <= now);
    this.pending = this.pending.filter(({ at }) => at > now);
    for (const { at, call, skin } of due) if (now - at < OVER_MS) this.runWith(skin, call);
  }

  dispose(): void {
    this.scene.onBeforeRenderObservable.remove(this.frame);
    this.pending = [];
    this.fx.dispose();
  }

  /** By which factor the delays are longer. */
  protected slowdown(): number {
    return 1;
  }

  /** Does nothing when its target is gone. */
  protected abstract run(call: C): void;

  private runWith(skin: SkillFxSkin | null, call: C): void {
    this.fx.skin = skin;
    try {
      this.run(call);
    } catch (error) {
      if (!this.warned) console.warn("Beceri efekti oynatılamadı:", error);
      this.warned = true;
    } finally {
      this.fx.skin = null;
    }
  }
}
