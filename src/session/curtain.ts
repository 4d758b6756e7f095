/**
 * The loading screen stays in front of the first frames: while the graphics card still prepares its programs, half of
 * the world is missing in them.
 */
import type { Scene } from "@babylonjs/core/scene";

/** Nobody waits longer for the last detail. */
const LONGEST_MS = 2500;
const FADE_MS = 450;

export function liftCurtain(curtain: Element, scene: Scene): void {
  curtain.classList.add("curtain");
  let firstFrameAt: number | null = null;
  const watch = scene.onAfterRenderObservable.add(() => {
    const now = performance.now();
    firstFrameAt ??= now;
    if (now - firstFrameAt < LONGEST_MS && !scene.getEngine().areAllEffectsReady()) return;
    scene.onAfterRenderObservable.remove(watch);
    curtain.animate({ opacity: [1, 0] }, FADE_MS).onfinish = () => curtain.remove();
  });
}
