import type { Engine } from "@babylonjs/core/Engines/engine";
import type { Effect } from "@babylonjs/core/Materials/effect";
import { breathe } from "#platform/page/breathe";

/**
 * The shaders that a frame asks for are built after it, each in a task of its own: the page would stand still for all.
 * Nobody reads their long texts afterwards.
 */
export function spreadShaders(engine: Engine): void {
  const create = engine.createEffect.bind(engine);
  engine.createEffect = (name, options, ...rest) => {
    if (Array.isArray(options)) return create(name, options, ...rest);
    const prepare = options.extraInitializationsAsync;
    const extraInitializationsAsync = async () => {
      await breathe();
      effect.onCompileObservable.addOnce(forgetText);
      await prepare?.();
    };
    const effect = create(name, { ...options, extraInitializationsAsync }, ...rest);
    return effect;
  };
}

function forgetText(effect: Effect): void {
  effect._vertexSourceCodeBeforeMigration = effect._fragmentSourceCodeBeforeMigration = "";
}
