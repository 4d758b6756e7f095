import "@babylonjs/loaders/glTF/2.0/glTFLoader";
import "@babylonjs/loaders/glTF/2.0/Extensions/EXT_texture_webp";
import "@babylonjs/loaders/glTF/2.0/Extensions/KHR_mesh_quantization";
import type { AssetContainer } from "@babylonjs/core/assetContainer";
import { LoadAssetContainerAsync } from "@babylonjs/core/Loading/sceneLoader";
import type { Scene } from "@babylonjs/core/scene";
import { assetUrl } from "#platform/asset-manifest";
import { fileTask } from "#platform/files/file-thread";
import { largestTexture } from "./texture-decoding";

/**
 * Hands the engine a model with its pictures decoded. What can't be had this way it loads by itself, or fails.
 * Null when the scene has gone meanwhile: another land is wanted by now.
 */
export async function loadModelFile(path: string, scene: Scene): Promise<AssetContainer | null> {
  const engine = scene.getEngine();
  const isPrepared = path.endsWith(".glb") && engine._features.forceBitmapOverHTMLImageElement;
  const file = isPrepared ? await fileTask("model", assetUrl(path), { largest: largestTexture(engine) }) : null;
  try {
    return scene.isDisposed ? null : await (file ? readModel(path, file, scene) : LoadAssetContainerAsync(path, scene));
  } catch (error) {
    if (scene.isDisposed) return null;
    throw error;
  } finally {
    for (const picture of file?.pictures ?? []) picture?.close(); // the GPU has it
  }
}

interface ModelFile {
  bytes: ArrayBuffer;
  pictures: readonly (ImageBitmap | null)[];
}

function readModel(path: string, { bytes, pictures }: ModelFile, scene: Scene): Promise<AssetContainer> {
  return LoadAssetContainerAsync(new Uint8Array(bytes), scene, {
    pluginExtension: ".glb",
    name: path,
    rootUrl: path.slice(0, path.lastIndexOf("/") + 1),
    pluginOptions: { gltf: { onParsed: ({ json }) => givePictures(json as Contents, pictures) } },
  });
}

interface Contents {
  images?: { _data?: Promise<unknown> }[];
}

function givePictures({ images }: Contents, pictures: readonly (ImageBitmap | null)[]): void {
  images?.forEach((image, index) => {
    if (pictures[index]) image._data = Promise.resolve(pictures[index]);
  });
}
