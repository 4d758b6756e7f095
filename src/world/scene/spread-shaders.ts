import type { Engine } from "@babylonjs/core/Engines/engine";
import { breathe } from "#platform/page/breathe";

/** The shaders that a frame asks for are built after it, each in a task of its own: the page would stand still for all. */
export function spreadShaders(engine: Engine): void {
  const create = engine.createEffect.bind(engine);
  engine.createEffect = (name, options, ...rest) => {
    if (Array.isArray(options)) return create(name, options, ...rest);
    const prepare = options.extraInitializationsAsync;
    const extraInitializationsAsync = async () => {
      await breathe();
      await prepare?.();
    };
    return create(name, { ...options, extraInitializationsAsync }, ...rest);
  };
}
