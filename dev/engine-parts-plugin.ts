/**
 * The engine fetches shaders and parts of its model loader when it first needs them, each after the last, while the player
 * waits for the first frame. The build makes them part of the script that asks for them.
 * @engine The build stops and says what is missing when this no longer fits.
 */
import type { Plugin } from "vite";

/** Modules that the engine imports late, by their paths. An update may move them: then the build stops and says which. */
const PARTS = [
  "Shaders/[\\w./]+",
  "animationGroup\\.pure",
  "glTFLoaderAnimation\\.pure",
  "pbrMaterial(?:\\.pure|LoadingAdapter)",
];
const LATE_IMPORTS = PARTS.map((part) => new RegExp(`\\bimport\\("([^"]*/${part}\\.js)"\\)`, "g"));
/** For a graphics interface that the game does not use. */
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
