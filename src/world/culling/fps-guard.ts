/**
 * Keeps the game fluid on weak devices: after a few slow seconds it lowers view distance, then resolution, and raises
 * them again when the frame rate allows. The player's own choice stays stored.
 */
import type { Engine } from "@babylonjs/core/Engines/engine";
import { VIEW_STEPS, type ViewStep } from "#platform/settings/settings-store";

/**
 * A second with fewer frames than `target` is slow, one with more than `headroom` is fast. After `downAfter` slow or
 * `upAfter` fast ones in a row, something changes; `scaleStep` and `maxScale` belong to the resolution. The target is
 * below 30, because phones draw no more while they save energy.
 */
const FPS_GUARD = { target: 29, downAfter: 3, headroom: 50, upAfter: 10, scaleStep: 0.25, maxScale: 2 };

export interface FpsGuardState {
  /** View steps given up. */
  drop: number;
  /** Resolution factor. */
  scale: number;
  /** Slow and fast seconds in a row. */
  below: number;
  above: number;
}

const START: FpsGuardState = { drop: 0, scale: 1, below: 0, above: 0 };

/** The state after one more second at that frame rate. */
export function fpsGuardStep({ drop, scale, ...last }: FpsGuardState, fps: number, maxDrop: number): FpsGuardState {
  const below = fps < FPS_GUARD.target ? last.below + 1 : 0;
  const above = fps > FPS_GUARD.headroom ? last.above + 1 : 0;
  const settled = { drop, scale, below: 0, above: 0 };
  if (below >= FPS_GUARD.downAfter) {
    return drop < maxDrop
      ? { ...settled, drop: drop + 1 }
      : { ...settled, scale: Math.min(FPS_GUARD.maxScale, scale + FPS_GUARD.scaleStep) };
  }
  if (above >= FPS_GUARD.upAfter) {
    return scale > 1
      ? { ...settled, scale: Math.max(1, scale - FPS_GUARD.scaleStep) }
      : { ...settled, drop: Math.max(0, drop - 1) };
  }
  return { drop, scale, below, above };
}

export function lowerViewStep(step: ViewStep, places: number): ViewStep {
  return VIEW_STEPS[Math.max(0, VIEW_STEPS.indexOf(step) - Math.max(0, places))] ?? "near";
}

export class FpsGuard {
  state: Readonly<FpsGuardState> = START;
  private timer: ReturnType<typeof setInterval> | null = null;

  constructor(
    private readonly engine: Pick<Engine, "getFps">,
    private readonly chosen: () => ViewStep,
    private readonly out: (step: ViewStep, scale: number) => void,
  ) {}

  setEnabled(on: boolean): void {
    if (on === (this.timer !== null)) return;
    if (on) {
      this.timer = setInterval(() => this.tick(), 1000);
      return;
    }
    this.dispose();
    this.state = START;
    this.apply();
  }

  /** After the player chose another view distance. */
  refresh(): void {
    this.state = { ...this.state, drop: Math.min(this.state.drop, this.maxDrop()) };
    this.apply();
  }

  dispose(): void {
    clearInterval(this.timer!);
    this.timer = null;
  }

  tick(): void {
    if (document.hidden) return;
    const { drop, scale } = this.state;
    this.state = fpsGuardStep(this.state, this.engine.getFps(), this.maxDrop());
    if (this.state.drop !== drop || this.state.scale !== scale) this.apply();
  }

  private maxDrop(): number {
    return VIEW_STEPS.indexOf(this.chosen());
  }

  private apply(): void {
    this.out(lowerViewStep(this.chosen(), this.state.drop), this.state.scale);
  }
}
