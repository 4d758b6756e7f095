import type { Engine } from "@babylonjs/core/Engines/engine";
import { yieldToBrowser } from "#platform/page/yield-to-browser";

/** One at a time would take far longer in all: the graphics card draws the page in every pause. */
const TOGETHER = 5;

/** The shaders that a frame asks for are built after it, some in each task: the page would stand still for all. */
export function limitShaderCompiles(engine: Engine): void {
  let turn = Promise.resolve();
  let built = 0;
  const create = engine.createEffect.bind(engine);
  engine.createEffect = (name, options, ...rest) => {
    if (Array.isArray(options)) return create(name, options, ...rest);
    const prepare = options.extraInitializationsAsync;
    const extraInitializationsAsync = async () => {
      if (++built % TOGETHER === 0) turn = turn.then(yieldToBrowser);
      await turn;
      await prepare?.();
    };
    return create(name, { ...options, extraInitializationsAsync }, ...rest);
  };
}
