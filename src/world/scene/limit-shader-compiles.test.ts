import type { Engine } from "@babylonjs/core/Engines/engine";
import { expect, test, vi } from "vitest";
import { compileAside } from "./limit-shader-compiles";

test("a shader that is let go of while it is compiled is not asked about any more", () => {
  const gl = {
    SIGNALED: 1,
    fenceSync: () => ({}),
    deleteSync: () => {},
    flush: () => {},
    getSyncParameter: () => gl.SIGNALED,
    validateProgram: () => {},
    getProgramParameter: vi.fn(() => true),
    deleteShader: () => {},
  };
  const engine = { _gl: gl, getCaps: () => ({}), _deletePipelineContext: () => {} } as unknown as Engine;
  compileAside(engine);
  const begin = () => {
    const shader = { isReady: false, isAsync: true, vertexShader: {}, program: {}, context: gl };
    expect(engine._isRenderingStateCompiled(shader as never)).toBe(false);
    return shader as never;
  };
  const [unwanted, wanted] = [begin(), begin()];
  engine._deletePipelineContext(unwanted);
  expect(engine._isRenderingStateCompiled(unwanted)).toBe(false);
  expect(gl.getProgramParameter).not.toHaveBeenCalled();
  expect(engine._isRenderingStateCompiled(wanted)).toBe(true);
});
