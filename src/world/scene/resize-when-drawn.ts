/**
 * A resized canvas is blank until the next frame, which can take seconds while new shaders are compiled. So the canvas
 * is resized only when a frame is drawn; until then, the browser stretches the old picture.
 * @engine Turning the phone right after a change of the quality shows a black land when this no longer fits.
 */
import type { AbstractEngine } from "@babylonjs/core/Engines/abstractEngine";

/**
 * Works for changes of the resolution, too, which the engine makes by resizing. Call it before the first scene is
 * created: each land has its own, and any of them may be the one that is drawn.
 */
export function resizeWhenDrawn(engine: AbstractEngine): void {
  const resize = engine.resize.bind(engine);
  let isDue = false;
  let ratio = globalThis.devicePixelRatio;
  engine.resize = () => {
    isDue = true;
  };
  engine.onNewSceneAddedObservable.add(({ onBeforeAnimationsObservable }) => {
    onBeforeAnimationsObservable.add(() => {
      // No event tells that the window was moved to another screen.
      const isElsewhere = ratio !== globalThis.devicePixelRatio;
      if (!isDue && !isElsewhere) return;
      isDue = false;
      ratio = globalThis.devicePixelRatio;
      resize();
    });
  });
}
