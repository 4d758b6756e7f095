import "@babylonjs/loaders/glTF/2.0/glTFLoader";
import "@babylonjs/loaders/glTF/2.0/Extensions/EXT_texture_webp";
import "@babylonjs/loaders/glTF/2.0/Extensions/KHR_mesh_quantization";
import "@babylonjs/loaders/glTF/2.0/Extensions/KHR_texture_transform";
import type { AnimationGroup } from "@babylonjs/core/Animations/animationGroup";
import type { AssetContainer } from "@babylonjs/core/assetContainer";
import { LoadAssetContainerAsync } from "@babylonjs/core/Loading/sceneLoader";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";
import type { GLTFLoader } from "@babylonjs/loaders/glTF/2.0/glTFLoader";
import type { IGLTFLoaderExtension } from "@babylonjs/loaders/glTF/2.0/glTFLoaderExtension";
import { registerGLTFExtension } from "@babylonjs/loaders/glTF/2.0/glTFLoaderExtensionRegistry";
import { assetUrl } from "#platform/asset-manifest";
import { fileTask } from "#platform/files/file-thread";
import { yieldToBrowser } from "#platform/page/yield-to-browser";
import { largestTexture } from "./texture-decoding";

const CLIP_BY_CLIP = "clip-by-clip";

/**
 * Hands the engine a model with its pictures decoded. What can't be had this way it loads by itself, or fails.
 * Null when the scene has gone meanwhile: another land is wanted by now.
 */
export async function loadModelFile(path: string, scene: Scene): Promise<AssetContainer | null> {
  const engine = scene.getEngine();
  const isPrepared = path.endsWith(".glb") && engine._features.forceBitmapOverHTMLImageElement;
  const file = isPrepared ? await fileTask("model", assetUrl(path), { largest: largestTexture(engine) }) : null;
  const text = path.endsWith(".gltf") ? await fileTask("bytes", assetUrl(path)) : null;
  try {
    if (scene.isDisposed) return null;
    const given = file ? readModel(path, file, scene) : text && readText(path, text, scene);
    const model = await (given ?? LoadAssetContainerAsync(path, scene));
    model.meshes.forEach(giveIndices);
    return model;
  } catch (error) {
    if (scene.isDisposed) return null;
    throw error;
  } finally {
    for (const picture of file?.pictures ?? []) picture?.close(); // the GPU has it
  }
}

/** Files may leave out which corners make a triangle. Whoever merges, shares or repeats a mesh needs the list. */
function giveIndices(mesh: AbstractMesh): void {
  if (!(mesh instanceof Mesh) || !mesh.isUnIndexed || mesh.getTotalVertices() === 0) return;
  mesh.isUnIndexed = false;
  mesh.setIndices(Uint32Array.from({ length: mesh.getTotalVertices() }, (_, corner) => corner));
}

/** Reads each clip of a file in a task of its own: some have dozens. */
class ClipByClip implements IGLTFLoaderExtension {
  readonly name = CLIP_BY_CLIP;
  readonly enabled = true;
  private readonly begun = new WeakSet<object>();

  constructor(private readonly loader: GLTFLoader) {}

  loadAnimationAsync(...clip: Parameters<GLTFLoader["loadAnimationAsync"]>): Promise<AnimationGroup> | null {
    const [, animation] = clip;
    if (this.begun.has(animation)) return null; // now the loader itself
    this.begun.add(animation);
    return yieldToBrowser().then(() => this.loader.loadAnimationAsync(...clip));
  }

  dispose(): void {}
}

registerGLTFExtension(CLIP_BY_CLIP, false, (loader) => new ClipByClip(loader));

interface ModelFile {
  bytes: ArrayBuffer;
  pictures: readonly (ImageBitmap | null)[];
}

function readModel(path: string, { bytes, pictures }: ModelFile, scene: Scene): Promise<AssetContainer> {
  return LoadAssetContainerAsync(new Uint8Array(bytes), scene, {
    pluginExtension: ".glb",
    name: path,
    rootUrl: folderOf(path),
    pluginOptions: { gltf: { onParsed: ({ json }) => givePictures(json as Contents, pictures) } },
  });
}

/** Its vertices and pictures lie in files beside it. */
function readText(path: string, bytes: ArrayBuffer, scene: Scene): Promise<AssetContainer> {
  const text = new TextDecoder().decode(bytes);
  return LoadAssetContainerAsync(`data:${text}`, scene, {
    pluginExtension: ".gltf",
    name: path,
    rootUrl: folderOf(path),
  });
}

function folderOf(path: string): string {
  return path.slice(0, path.lastIndexOf("/") + 1);
}

interface Contents {
  images?: object[];
}

/** One by one: the GPU takes each at once, however long that takes. */
function givePictures({ images }: Contents, pictures: readonly (ImageBitmap | null)[]): void {
  images?.forEach((image, index) => {
    const picture = pictures[index];
    if (!picture) return;
    let given: Promise<ImageBitmap> | undefined;
    Object.defineProperty(image, "_data", { get: () => (given ??= yieldToBrowser().then(() => picture)) });
  });
}
