import "@babylonjs/loaders/glTF/2.0/glTFLoader";
import "@babylonjs/loaders/glTF/2.0/Extensions/EXT_texture_webp";
import "@babylonjs/loaders/glTF/2.0/Extensions/KHR_mesh_quantization";
import "@babylonjs/loaders/glTF/2.0/Extensions/KHR_texture_transform";
import type { AnimationGroup } from "@babylonjs/core/Animations/animationGroup";
import type { AssetContainer } from "@babylonjs/core/assetContainer";
import type { Skeleton } from "@babylonjs/core/Bones/skeleton";
import { LoadAssetContainerAsync } from "@babylonjs/core/Loading/sceneLoader";
import { Material } from "@babylonjs/core/Materials/material";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";
import type { GLTFLoader } from "@babylonjs/loaders/glTF/2.0/glTFLoader";
import type { IGLTFLoaderExtension } from "@babylonjs/loaders/glTF/2.0/glTFLoaderExtension";
import {
  registeredGLTFExtensions,
  registerGLTFExtension,
} from "@babylonjs/loaders/glTF/2.0/glTFLoaderExtensionRegistry";
import { assetUrl } from "#platform/asset-manifest";
import { fileTask } from "#platform/files/file-thread";
import { plainPicture } from "#platform/files/picture-decoding";
import { yieldToBrowser } from "#platform/page/yield-to-browser";

const CLIP_BY_CLIP = "clip-by-clip";

/**
 * Gives the engine a model whose pictures are already decoded. Where it can't use these, it loads the file by itself.
 * Null when the scene was disposed meanwhile, because another land is wanted.
 */
export async function loadModelFile(path: string, scene: Scene): Promise<AssetContainer | null> {
  const engine = scene.getEngine();
  try {
    const load = engine._features.forceBitmapOverHTMLImageElement ? loadPrepared : LoadAssetContainerAsync;
    const model = await load(path, scene);
    if (!model) return null;
    if (model.skeletons.some(isLoose)) throw new Error("Modelin kemikleri sahnesinde yok");
    listTriangles(model);
    return model;
  } catch (error) {
    if (scene.isDisposed) return null;
    throw error;
  }
}

/** True for a skeleton whose bones no node can move: animating it would fail. */
function isLoose({ bones }: Skeleton): boolean {
  return bones.length === 0 || bones.some((bone) => !bone.getTransformNode());
}

/**
 * Gives every mesh a list of triangles, which merging and instancing need: files may have no indices, or strips and
 * fans. Lines and points, such as the edges that CAD programs write, belong to no surface and are dropped.
 */
function listTriangles({ meshes, materials }: AssetContainer): void {
  for (const mesh of meshes) {
    if (!(mesh instanceof Mesh) || !mesh.geometry) continue;
    const mode = mesh.material?.fillMode ?? Material.TriangleFillMode;
    const corners = mesh.isUnIndexed ? Uint32Array.from({ length: mesh.getTotalVertices() }, (_, k) => k) : null;
    mesh.isUnIndexed = false;
    if (mode === Material.TriangleStripDrawMode || mode === Material.TriangleFanDrawMode) {
      mesh.setIndices(trianglesOf(corners ?? mesh.getIndices()!, mode === Material.TriangleFanDrawMode));
    } else if (mode !== Material.TriangleFillMode) {
      mesh.geometry.dispose();
      mesh.releaseSubMeshes();
    } else if (corners) mesh.setIndices(corners);
  }
  for (const material of materials) material.fillMode = Material.TriangleFillMode;
}

/** Triangles of a strip, or of a fan, in which all share the first corner. */
function trianglesOf(band: ArrayLike<number>, isFan: boolean): number[] {
  const triangles: number[] = [];
  for (let k = 0; k + 2 < band.length; k++) {
    const a = band[isFan ? 0 : k]!;
    const [b, c] = [band[k + 1]!, band[k + 2]!];
    if (a === b || b === c || c === a) continue; // degenerate triangles, which join two strips
    triangles.push(...(isFan || k % 2 === 0 ? [a, b, c] : [a, c, b]));
  }
  return triangles;
}

/** Reads each clip of a file in a task of its own: some have dozens. */
class ClipByClip implements IGLTFLoaderExtension {
  readonly name = CLIP_BY_CLIP;
  readonly enabled = true;
  private readonly begun = new WeakSet<object>();

  constructor(private readonly loader: GLTFLoader) {}

  loadAnimationAsync(...clip: Parameters<GLTFLoader["loadAnimationAsync"]>): Promise<AnimationGroup> | null {
    const [, animation] = clip;
    // The call below comes back here: null makes the loader read the clip itself.
    if (this.begun.has(animation)) return null;
    this.begun.add(animation);
    return yieldToBrowser().then(() => this.loader.loadAnimationAsync(...clip));
  }

  dispose(): void {}
}

registerGLTFExtension(CLIP_BY_CLIP, false, (loader) => new ClipByClip(loader));

/** Ignores cameras that were saved in a model: they aren't used, and copying their nodes would fail. */
const withoutCameras: IGLTFLoaderExtension = {
  name: "without-cameras",
  enabled: true,
  loadCameraAsync: () => Promise.resolve(null as never),
  dispose() {},
};
registerGLTFExtension(withoutCameras.name, false, () => withoutCameras);

/**
 * Each part of a body may list only the bones that move it, and the engine would take their nearest common node as
 * root. Here all parts use the top node of the file, so that they are moved in the same space.
 */
const BONES_FROM_TOP = "bones-from-top";
registerGLTFExtension(BONES_FROM_TOP, false, ({ gltf: { nodes = [], skins = [] } }) => ({
  name: BONES_FROM_TOP,
  enabled: true,
  onLoading() {
    for (const skin of skins) {
      let top = nodes[skin.joints[0] ?? -1];
      // The loop is limited, because the nodes of a broken file may form a cycle.
      for (let k = 0; k < nodes.length && top?.parent && top.parent.index >= 0; k++) top = top.parent;
      if (top) skin.skeleton = top.index;
    }
  },
  dispose() {},
}));

async function loadPrepared(path: string, scene: Scene): Promise<AssetContainer | null> {
  const isText = path.endsWith(".gltf");
  const options = { largest: scene.getEngine().getCaps().maxTextureSize };
  const { bytes, pictures } = isText
    ? { bytes: await fileTask("bytes", assetUrl(path)), pictures: [] }
    : await fileTask("model", assetUrl(path), options);
  const given = pictures.map((picture) => picture && Promise.resolve(picture));
  const prepare = (model: Contents) => {
    refuseUnknown(model);
    for (const buffer of model.buffers ?? []) {
      const url = besideModel(path, buffer.uri);
      if (url) give(buffer, () => fileTask("bytes", url).then((data) => new Uint8Array(data)));
    }
    for (const [index, image] of (model.images ?? []).entries()) {
      const url = besideModel(path, image.uri);
      if (url) given[index] = fileTask("picture", url, options).catch(plainPicture);
      const picture = given[index];
      // In a task of its own, because uploading a picture to the GPU blocks the page.
      if (picture) give(image, () => yieldToBrowser().then(() => picture));
    }
  };
  try {
    if (scene.isDisposed) return null;
    return await LoadAssetContainerAsync(
      isText ? `data:${new TextDecoder().decode(bytes)}` : new Uint8Array(bytes),
      scene,
      {
        pluginExtension: isText ? ".gltf" : ".glb",
        name: path,
        rootUrl: path.slice(0, path.lastIndexOf("/") + 1),
        pluginOptions: { gltf: { onParsed: ({ json }) => prepare(json as Contents) } },
      },
    );
  } finally {
    for (const picture of given) picture?.then((bitmap) => bitmap.close()); // the GPU has its own copy
  }
}

interface Contents {
  extensionsRequired?: string[];
  buffers?: { uri?: string }[];
  images?: { uri?: string }[];
}

function refuseUnknown({ extensionsRequired = [] }: Contents): void {
  const unknown = extensionsRequired.filter((name) => !registeredGLTFExtensions.has(name));
  if (unknown.length > 0) throw new Error(`${unknown.join(", ")} okunamıyor: modeli bu uzantı olmadan kaydet`);
}

/** Address of a part that has a file of its own. */
function besideModel(path: string, uri = "data:"): string | null {
  return uri.startsWith("data:") ? null : assetUrl(new URL(uri, `file://${path}`).pathname);
}

/**
 * Puts prepared data where the loader looks before it loads a part by itself.
 * @engine Entering a land takes longer, and the page stands still meanwhile, when this no longer fits.
 */
function give(part: object, load: () => Promise<unknown>): void {
  let data: Promise<unknown> | undefined;
  Object.defineProperty(part, "_data", { get: () => (data ??= load()) });
}
