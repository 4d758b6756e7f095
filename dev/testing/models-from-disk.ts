/** For tests: import it first to load models from the asset folder, because there is no server to request them from. */
import { readFileSync } from "node:fs";
import { dirname, extname, join } from "node:path";
import type { Scene } from "@babylonjs/core/scene";
import { vi } from "vitest";
import { assetFolder } from "../asset-folder";

vi.mock("@babylonjs/core/Loading/sceneLoader", async (original) => {
  const real = await original<typeof import("@babylonjs/core/Loading/sceneLoader")>();
  return {
    ...real,
    LoadAssetContainerAsync(address: string, scene: Scene) {
      const { pathname } = new URL(address, "http://localhost");
      return real.LoadAssetContainerAsync(modelFile(join(assetFolder(), pathname)), scene, {
        pluginExtension: extname(pathname),
      });
    },
  };
});

/** A `.gltf` gets the files beside it embedded. */
function modelFile(path: string): Uint8Array | string {
  const bytes = readFileSync(path);
  if (path.endsWith(".glb")) return new Uint8Array(bytes);
  const model = JSON.parse(bytes.toString()) as { buffers: { uri: string }[]; images?: { uri: string }[] };
  for (const part of [...model.buffers, ...(model.images ?? [])]) {
    if (part.uri.startsWith("data:")) continue;
    const content = readFileSync(join(dirname(path), decodeURIComponent(part.uri)));
    part.uri = `data:application/octet-stream;base64,${content.toString("base64")}`;
  }
  return `data:${JSON.stringify(model)}`;
}
