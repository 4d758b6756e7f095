import type { Engine } from "@babylonjs/core/Engines/engine";
import { _finalizePipelineContext } from "@babylonjs/core/Engines/thinEngine.functions";
import type { WebGLPipelineContext } from "@babylonjs/core/Engines/WebGL/webGLPipelineContext";
import type { Effect } from "@babylonjs/core/Materials/effect";
import { yieldToBrowser } from "#platform/page/yield-to-browser";

/** Ms in which the engine may take over shaders that the browser has compiled. */
const TAKEN_OVER_MS = 8;

/** Prepares each shader that a frame needs in a task of its own: all at once would block the page. */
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

/**
 * Where a browser doesn't tell when a shader is compiled, the engine asks for it at once and the page waits. Here a fence
 * behind the shaders tells.
 * @engine The page stands still while it loads when this no longer fits.
 */
export function compileAside(engine: Engine): void {
  const gl = engine._gl as WebGL2RenderingContext;
  const caps = engine.getCaps();
  if (caps.parallelShaderCompile || !("fenceSync" in gl)) return;
  caps.parallelShaderCompile = { COMPLETION_STATUS_KHR: 0 };
  const begun = new WeakSet<object>();
  const deleted = new WeakSet<object>();
  /** Behind all of them: whoever asks for the first waits for those after it, too. */
  let fence: WebGLSync | null = null;
  const deletePipeline = engine._deletePipelineContext.bind(engine);
  engine._deletePipelineContext = (shader) => {
    deleted.add(shader);
    deletePipeline(shader);
  };
  engine._isRenderingStateCompiled = (shader) => {
    if (deleted.has(shader)) return false; // the engine asks once more
    const pipeline = shader as WebGLPipelineContext;
    if (!pipeline.vertexShader) return true; // asked before
    if (!begun.has(shader)) {
      begun.add(shader);
      gl.validateProgram(pipeline.program!); // else some link it only when they are asked about it
      gl.deleteSync(fence);
      fence = gl.fenceSync(gl.SYNC_GPU_COMMANDS_COMPLETE, 0);
      gl.flush();
      return false;
    }
    if (fence && gl.getSyncParameter(fence, gl.SYNC_STATUS) !== gl.SIGNALED) return false;
    gl.deleteSync(fence);
    fence = null;
    _finalizePipelineContext(pipeline, gl, engine.validateShaderPrograms);
    return true;
  };
}
