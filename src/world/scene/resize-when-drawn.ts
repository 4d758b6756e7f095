/**
 * A canvas is blank from the moment it changes its size until it is drawn on, and while new shaders are prepared nobody
 * draws for seconds. So the picture is stretched until then.
 * @engine Turning the phone right after a change of the quality shows a black land when this no longer fits.
 */
import type { AbstractEngine } from "@babylonjs/core/Engines/abstractEngine";
import type { Scene } from "@babylonjs/core/scene";

/** Also for the changes of the resolution, which the engine makes by a change of the size. */
export function resizeWhenDrawn(engine: AbstractEngine, scene: Scene): void {
  const resize = engine.resize.bind(engine);
  let isDue = false;
  engine.resize = () => {
    isDue = true;
  };
  scene.onBeforeAnimationsObservable.add(() => {
    if (!isDue) return;
    isDue = false;
    resize();
  });
}
