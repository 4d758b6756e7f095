import type { Engine } from "@babylonjs/core/Engines/engine";
import type { Effect } from "@babylonjs/core/Materials/effect";
import { yieldToBrowser } from "#platform/page/yield-to-browser";

/** Longest time in ms that the engine may spend at once on taking over compiled shaders. */
const TAKEN_OVER_MS = 8;

/**
 * Prepares each shader that a frame needs in a task of its own: all at once would block the page.
 * @engine The world shows before its shaders are there, and the page stands still, when this no longer fits.
 */
export function limitShaderCompiles(engine: Engine): void {
  const create = engine.createEffect.bind(engine);
  engine.createEffect = (name, options, ...rest) => {
    if (Array.isArray(options)) return create(name, options, ...rest);
    const prepare = options.extraInitializationsAsync;
    const extraInitializationsAsync = async () => {
      await prepare?.();
      await yieldToBrowser();
    };
    return create(name, { ...options, extraInitializationsAsync }, ...rest);
  };
  engine.areAllEffectsReady = () => {
    const { _compiledEffects: shaders } = engine as unknown as { _compiledEffects: Record<string, Effect> };
    const until = performance.now() + TAKEN_OVER_MS;
    for (const key in shaders) if (!shaders[key]!.isReady() || performance.now() > until) return false;
    return true;
  };
}
