/**
 * A canvas is blank from the moment it changes its size until it is drawn on, and while new shaders are prepared nobody
 * draws for seconds. So the picture is stretched until then.
 * @engine Turning the phone right after a change of the quality shows a black land when this no longer fits.
 */
import type { AbstractEngine } from "@babylonjs/core/Engines/abstractEngine";

/**
 * Also for the changes of the resolution, which the engine makes by a change of the size. Call it before the first scene:
 * each land has its own, and any of them may be the one that is drawn.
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
      const isElsewhere = ratio !== globalThis.devicePixelRatio; // on another screen, of which no event tells
      if (!isDue && !isElsewhere) return;
      isDue = false;
      ratio = globalThis.devicePixelRatio;
      resize();
    });
  });
}
