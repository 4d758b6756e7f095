/**
 * The loading screen stays in front of the first frames: while shaders still compile, half of the world is
 * missing in them.
 */
import type { Scene } from "@babylonjs/core/scene";
import { reportOnce } from "#platform/page/error-reports";
import { isPictureWhole } from "#world/scene/whole-picture";

/** Nobody waits longer for what is not in view yet. */
const LONGEST_MS = 2500;
/** Nor for sky and ground, which browsers that have never seen the game prepare for long. */
const LONGEST_IN_VIEW_MS = 8000;
const FADE_MS = 250;
/** More new meshes than this in a frame: the world is still filling up. Plants add a few in any frame. */
const FEW_MESHES = 8;

/** `afterFirstFrame` begins when it is gone. Returns whether it still hides everything. */
export function liftCurtain(curtain: Element, scene: Scene, afterFirstFrame: (() => void)[]): () => boolean {
  curtain.classList.add("curtain");
  let firstFrameAt: number | null = null;
  let isClosed = true;
  let shown = 0;
  const watch = scene.onAfterRenderObservable.add(() => {
    const now = performance.now();
    firstFrameAt ??= now;
    const waited = now - firstFrameAt;
    const { length } = scene.getActiveMeshes();
    const isGrowing = length > shown + FEW_MESHES; // the first frames draw more and more
    shown = length;
    if (waited < LONGEST_MS && (isGrowing || !scene.getEngine().areAllEffectsReady())) return;
    if (waited < LONGEST_IN_VIEW_MS && !isPictureWhole(scene)) return;
    scene.onAfterRenderObservable.remove(watch);
    isClosed = false;
    curtain.classList.add("lifting"); // until now it also took the presses of impatient players: they would act unseen
    curtain.animate({ opacity: [1, 0] }, FADE_MS).onfinish = () => {
      curtain.remove();
      runInTurn(scene, afterFirstFrame);
    };
  });
  return () => isClosed;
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
