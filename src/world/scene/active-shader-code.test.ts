import "@babylonjs/core/Shaders/default.fragment";
import "@babylonjs/core/Shaders/default.vertex";
import "@babylonjs/core/Shaders/pbr.fragment";
import "@babylonjs/core/Shaders/pbr.vertex";
import type { _IProcessingOptions } from "@babylonjs/core/Engines/Processors/shaderProcessingOptions";
import { Process } from "@babylonjs/core/Engines/Processors/shaderProcessor";
import { ShaderStore } from "@babylonjs/core/Engines/shaderStore";
import { WebGL2ShaderProcessor } from "@babylonjs/core/Engines/WebGL/webGL2ShaderProcessors";
import { expect, test } from "vitest";
import { mulberry32 } from "#shared/random/rng";
import { activeShaderCode } from "./active-shader-code";

const { IncludesShadersStore, ShadersStore } = ShaderStore;
const INDEX_PARAMETERS = { maxSimultaneousLights: 2, maxSimultaneousMorphTargets: 0 };
const ASKED_FOR = /(?:ifdef |defined\()(\w+)/g;
const NAMES = [
  ...new Set([...Object.values(IncludesShadersStore).join().matchAll(ASKED_FOR)].map(([, name]) => name!)),
];

/** The shader code that the engine gives to WebGL. */
function finish(code: string, defines: string, isFragment: boolean): string {
  const options: Partial<_IProcessingOptions> = {
    defines: defines.split("\n"),
    indexParameters: INDEX_PARAMETERS,
    isFragment,
    shouldUseHighPrecisionShader: true,
    processor: new WebGL2ShaderProcessor(),
    supportsUniformBuffers: true,
    includesShadersStore: IncludesShadersStore,
    version: "200",
    platformName: "WEBGL2",
  };
  let finished = "";
  Process(code, options as _IProcessingOptions, (result: string) => {
    finished = result;
  });
  return finished;
}

test.each(["defaultVertex", "defaultPixel", "pbrVertex", "pbrPixel"])("%s shaders stay what they were", (name) => {
  const code = ShadersStore[`${name}Shader`]!;
  const isFragment = name.endsWith("Pixel");
  const random = mulberry32(7);
  for (let share = 0; share < 1; share += 0.05) {
    const defines = NAMES.filter(() => random() < share).map(
      (define) => `#define ${define} ${Math.floor(random() * 3)}`,
    );
    const all = defines.join("\n");
    const active = activeShaderCode(code, all, INDEX_PARAMETERS, true);
    expect(finish(active, all, isFragment)).toBe(finish(code, all, isFragment));
  }
});
