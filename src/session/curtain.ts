/**
 * The loading screen stays in front of the first frames: while shaders still compile, half of the world is
 * missing in them.
 */
import type { Scene } from "@babylonjs/core/scene";
import { reportOnce } from "#platform/page/error-reports";
import { isPictureWhole } from "#world/scene/whole-picture";

/** The curtain lifts after this time, even if shaders of things out of view still compile. */
const LONGEST_MS = 2500;
/** The curtain lifts after this time in any case. Without a shader cache, sky and ground take seconds to compile. */
const LONGEST_IN_VIEW_MS = 8000;
const FADE_MS = 250;
/** More new meshes than this in a frame: the world is still filling up. Plants add a few in any frame. */
const FEW_MESHES = 8;

/** Runs `afterFirstFrame` once the curtain is gone. Returns a function that tells whether it still hides the world. */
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
    const isGrowing = length > shown + FEW_MESHES; // the first frames draw more meshes each time
    shown = length;
    if (waited < LONGEST_MS && (isGrowing || !scene.getEngine().areAllEffectsReady())) return;
    if (waited < LONGEST_IN_VIEW_MS && !isPictureWhole(scene)) return;
    scene.onAfterRenderObservable.remove(watch);
    isClosed = false;
    // The curtain lets clicks through from now on: earlier ones would have hit windows that the player couldn't see.
    curtain.classList.add("lifting");
    curtain.animate({ opacity: [1, 0] }, FADE_MS).onfinish = () => {
      curtain.remove();
      runInTurn(scene, afterFirstFrame);
    };
  });
  return () => isClosed;
}

/** Runs one function a frame, so that none of them makes the picture stutter. */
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
