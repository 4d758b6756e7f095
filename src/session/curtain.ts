/**
 * The loading screen stays in front of the first frames: while shaders still compile, half of the world is
 * missing in them.
 */
import type { Scene } from "@babylonjs/core/scene";
import { reportOnce } from "#platform/page/error-reports";

/** Nobody waits longer for the last detail. */
const LONGEST_MS = 2500;
const FADE_MS = 450;

/** `afterFirstFrame` begins when it is gone. */
export function liftCurtain(curtain: Element, scene: Scene, afterFirstFrame: (() => void)[]): void {
  curtain.classList.add("curtain");
  let firstFrameAt: number | null = null;
  const watch = scene.onAfterRenderObservable.add(() => {
    const now = performance.now();
    firstFrameAt ??= now;
    if (now - firstFrameAt < LONGEST_MS && !scene.getEngine().areAllEffectsReady()) return;
    scene.onAfterRenderObservable.remove(watch);
    curtain.animate({ opacity: [1, 0] }, FADE_MS).onfinish = () => {
      curtain.remove();
      runInTurn(scene, afterFirstFrame);
    };
  });
}

/** One piece a frame. */
function runInTurn(scene: Scene, work: (() => void)[]): void {
  const frames = scene.onAfterRenderObservable.add(() => {
    const next = work.shift();
    if (!next) scene.onAfterRenderObservable.remove(frames);
    else {
      try {
        next();
      } catch (failure) {
        reportOnce("afterFirstFrame", failure);
      }
    }
  });
}
