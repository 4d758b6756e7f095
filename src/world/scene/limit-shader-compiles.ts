import type { Engine } from "@babylonjs/core/Engines/engine";
import { yieldToBrowser } from "#platform/page/yield-to-browser";

/** One at a time would take far longer in all: the browser draws the page at every yield. */
const BATCH = 5;

/** Compiles the shaders that a frame needs in batches, and yields between them: all at once would block the page. */
export function limitShaderCompiles(engine: Engine): void {
  let batch = Promise.resolve();
  let compiled = 0;
  const create = engine.createEffect.bind(engine);
  engine.createEffect = (name, options, ...rest) => {
    if (Array.isArray(options)) return create(name, options, ...rest);
    const prepare = options.extraInitializationsAsync;
    const extraInitializationsAsync = async () => {
      if (++compiled % BATCH === 0) batch = batch.then(yieldToBrowser);
      await batch;
      await prepare?.();
    };
    return create(name, { ...options, extraInitializationsAsync }, ...rest);
  };
}
