/**
 * The engine fetches shaders and parts of its model loader when it first needs them, each after the last, while the player
 * waits for the first picture. The build makes them part of the script that asks for them.
 */
import type { Plugin } from "vite";

const PART =
  /\bimport\("([^"]*\/(?:Shaders\/[\w./]+|animationGroup\.pure|glTFLoaderAnimation\.pure|pbrMaterial(?:\.pure|LoadingAdapter)|textureProcessor)\.js)"\)/g;
/** For a kind of graphics that the game does not use. */
const WEBGPU_SHADER = /\bimport\("[^"]*\/ShadersWGSL\/[^"]*"\)/g;

export function engineParts(): Plugin {
  return {
    name: "engine-parts",
    apply: "build",
    transform: {
      filter: { id: /\/@babylonjs\/.*\.js$/, code: /\bimport\("/ },
      handler: (code) => ({ code: joinParts(code), map: null }),
    },
  };
}

export function joinParts(code: string): string {
  const parts: string[] = [];
  const joined = code.replace(WEBGPU_SHADER, "null").replace(PART, (_, path: string) => {
    parts.push(`import * as enginePart${parts.length} from "${path}";`);
    return `Promise.resolve(enginePart${parts.length - 1})`;
  });
  return parts.join("") + joined;
}
