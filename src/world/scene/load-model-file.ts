import "@babylonjs/loaders/glTF/2.0/glTFLoader";
import "@babylonjs/loaders/glTF/2.0/Extensions/EXT_texture_webp";
import "@babylonjs/loaders/glTF/2.0/Extensions/KHR_mesh_quantization";
import type { AssetContainer } from "@babylonjs/core/assetContainer";
import { LoadAssetContainerAsync } from "@babylonjs/core/Loading/sceneLoader";
import type { Scene } from "@babylonjs/core/scene";
import { assetUrl } from "#platform/asset-manifest";
import { freePicture, type Picture } from "#platform/files/bare-pixels";
import { fileTask } from "#platform/files/file-thread";
import { largestTexture } from "./texture-decoding";

/** Hands the engine a model with its pictures decoded. What can't be had this way it loads by itself, or fails. */
export async function loadModelFile(path: string, scene: Scene): Promise<AssetContainer> {
  const engine = scene.getEngine();
  const isPrepared = path.endsWith(".glb") && engine._features.forceBitmapOverHTMLImageElement;
  const file = isPrepared ? await fileTask("model", assetUrl(path), { largest: largestTexture(engine) }) : null;
  if (!file) return LoadAssetContainerAsync(path, scene);
  const { bytes, pictures } = file;
  try {
    return await LoadAssetContainerAsync(new Uint8Array(bytes), scene, {
      pluginExtension: ".glb",
      name: path,
      rootUrl: path.slice(0, path.lastIndexOf("/") + 1),
      pluginOptions: { gltf: { onParsed: ({ json }) => givePictures(json as Contents, pictures) } },
    });
  } finally {
    for (const picture of pictures) if (picture) freePicture(picture); // the GPU has it
  }
}

interface Contents {
  images?: { _data?: Promise<unknown> }[];
}

function givePictures({ images }: Contents, pictures: readonly (Picture | null)[]): void {
  images?.forEach((image, index) => {
    if (pictures[index]) image._data = Promise.resolve(pictures[index]);
  });
}
