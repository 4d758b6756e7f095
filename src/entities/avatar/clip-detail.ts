/** Far bodies move in steps: their clip is paused and set to its frame only every few pictures. */
import type { AnimationGroup } from "@babylonjs/core/Animations/animationGroup";
import { frameRate } from "../models/clip-playback";

export class ClipDetail {
  private held: AnimationGroup | null = null;
  /** When the clip would have started had it never been paused. */
  private startedAt = 0;
  /** Spreads the work of many bodies over the frames. */
  private readonly phase = Math.floor(Math.random() * 12);

  /** `step`: every how many frames the clip moves; 0 for all, -1 for none. */
  update(clip: AnimationGroup | null, step: number, frameNo: number, now: number): void {
    const { held } = this;
    if (held && (held !== clip || step === 0)) {
      if (held === clip && held.isStarted && !held.isPlaying) held.restart();
      this.held = null;
    }
    if (!clip || step === 0) return;

    const rate = frameRate(clip);
    if (this.held !== clip) {
      this.startedAt = now - ((clip.getCurrentFrame() - clip.from) / rate) * 1000;
      clip.pause();
      this.held = clip;
    }
    const span = clip.to - clip.from;
    if (step > 0 && span > 0 && (frameNo + this.phase) % step === 0) {
      clip.goToFrame(clip.from + ((((now - this.startedAt) / 1000) * rate) % span));
    }
  }
}
