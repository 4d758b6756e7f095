/**
 * Puts every style sheet into the cascade layer of its folder, so that a window's rules win over those of the parts that
 * it is built from, whichever file is loaded first and however long a selector is.
 */
import type { Plugin } from "vite";

/** Later layers win. `touch` enlarges controls for thumbs, so it follows all folders; what hides elements comes last. */
const LAYERS = [
  ...["base", "platform", "control", "world", "entities", "ui", "windows", "session", "boot", "touch"],
  "hidden-when-crowded",
];
const APART: readonly [RegExp, string][] = [
  [/\/src\/ui\/(theme|frame\/[\w-]+)\.css$/, "base"],
  // Places the windows that open beside the bag. In the lower layer, so that their own sheets can override it.
  [/\/src\/windows\/inventory\/[\w-]+\.css$/, "ui"],
  [/\/src\/ui\/hud\/hidden-when-crowded\.css$/, "hidden-when-crowded"],
  [/\/src\/(ui\/hud\/touch\/[\w-]+|control\/input\/touch-controls)\.css$/, "touch"],
];

export function cssLayers(): Plugin {
  return {
    name: "css-layers",
    enforce: "pre",
    transform(code, id) {
      const folder = /\/src\/([a-z]+)\/.*\.css$/.exec(id)?.[1];
      const layer = APART.find(([file]) => file.test(id))?.[1] ?? folder;
      return layer && { code: inLayer(code, layer), map: null };
    },
  };
}

/** `@import` is only valid before all other rules, so imports stay outside the layer's block. */
function inLayer(code: string, layer: string): string {
  const imports: string[] = [];
  const rules = code.replaceAll(/@import ("[^"]+");/g, (_, file: string) => {
    imports.push(`@import ${file}${file.startsWith('".') ? ` layer(${layer})` : ""};`);
    return "";
  });
  return `@layer ${LAYERS.join(", ")};\n${imports.join("\n")}\n@layer ${layer} {${rules}}\n`;
}
