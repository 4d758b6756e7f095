/**
 * The engine imports shaders and parts of its model loader only when it first needs them, one after the other, while the
 * player waits for the first frame. This plugin bundles them with the script that imports them.
 * @engine The build stops and says what is missing when this no longer fits.
 */
import type { Plugin } from "vite";

/** Patterns for the paths of the modules that the engine imports dynamically. */
const PARTS = [
  "Shaders/[\\w./]+",
  "animationGroup\\.pure",
  "glTFLoaderAnimation\\.pure",
  "pbrMaterial(?:\\.pure|LoadingAdapter)",
];
const LATE_IMPORTS = PARTS.map((part) => new RegExp(`\\bimport\\("([^"]*/${part}\\.js)"\\)`, "g"));
/** Shaders for WebGPU, which the game doesn't use. */
const WEBGPU_SHADER = /\bimport\("[^"]*\/ShadersWGSL\/[^"]*"\)/g;

export function engineParts(): Plugin {
  const missing = new Set([...LATE_IMPORTS, WEBGPU_SHADER]);
  return {
    name: "engine-parts",
    apply: "build",
    transform: {
      filter: { id: /\/@babylonjs\/.*\.js$/, code: /\bimport\("/ },
      handler(code) {
        for (const pattern of missing) if (code.search(pattern) >= 0) missing.delete(pattern);
        return { code: joinParts(code), map: null };
      },
    },
    buildEnd(failure) {
      if (failure || missing.size === 0) return;
      throw new Error(`The engine no longer has these late imports: ${[...missing].join(" ")}`);
    },
  };
}

function joinParts(code: string): string {
  const parts: string[] = [];
  let joined = code.replace(WEBGPU_SHADER, "null");
  for (const pattern of LATE_IMPORTS)
    joined = joined.replace(pattern, (_, path: string) => {
      parts.push(`import * as enginePart${parts.length} from "${path}";`);
      return `Promise.resolve(enginePart${parts.length - 1})`;
    });
  return parts.join("") + joined;
}
