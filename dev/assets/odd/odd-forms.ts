/** Ways in which models from other hands are written: each looks as before, and each is allowed. */

import type { Accessor, Document, Node, Primitive, vec3 } from "@gltf-transform/core";
import {
  EXTMeshoptCompression,
  KHRMaterialsPBRSpecularGlossiness,
  KHRTextureTransform,
} from "@gltf-transform/extensions";
import { compactPrimitive, unweld } from "@gltf-transform/functions";

export type Form = (model: Document) => unknown;

/** Scale and offset of texture coordinates, as if the texture were the middle of a larger picture. */
const PLACED = { scale: 0.5, offset: 0.25 };
const CENTIMETRES = 100;
/** Drawing modes of a part. */
const [LINES, TRIANGLE_STRIP] = [1, 5] as const;

/** Every three vertices are a triangle. */
export const withoutIndices: Form = (model) => model.transform(unweld());

export const withoutNormals: Form = (model) => {
  for (const part of partsOf(model)) part.setAttribute("NORMAL", null);
};

/** Two materials, whose triangles lie in the same list of vertices. */
export const withSharedVertices: Form = (model) => {
  for (const mesh of model.getRoot().listMeshes())
    for (const part of mesh.listPrimitives()) mesh.addPrimitive(splitOff(model, part, (corner) => corner % 2 === 0));
};

/** As if the model shared a larger picture with others. */
export const withPlacedTextures: Form = (model) => {
  const { scale, offset } = PLACED;
  const placing = model.createExtension(KHRTextureTransform).setRequired(true);
  const place = placing.createTransform().setScale([scale, scale]).setOffset([offset, offset]);
  for (const material of model.getRoot().listMaterials()) {
    const uses = [
      material.getBaseColorTextureInfo(),
      material.getNormalTextureInfo(),
      material.getMetallicRoughnessTextureInfo(),
      material.getOcclusionTextureInfo(),
      material.getEmissiveTextureInfo(),
    ];
    for (const use of uses) use?.setExtension("KHR_texture_transform", place);
  }
  for (const places of new Set(partsOf(model).map((part) => part.getAttribute("TEXCOORD_0")!)))
    change(places, (at) => (at - offset) / scale);
};

/** In centimetres, below a node that scales the model down again, and whose name is a prefix of the clips' names. */
export const inCentimetres: Form = (model) => {
  const root = model.getRoot();
  const [scene] = root.listScenes();
  const nodes = root.listNodes();
  const small = model.createNode("Armature").setScale([1 / CENTIMETRES, 1 / CENTIMETRES, 1 / CENTIMETRES]);
  for (const child of scene!.listChildren()) small.addChild(child);
  scene!.addChild(small);
  for (const node of nodes) node.setTranslation(node.getTranslation().map((way) => way * CENTIMETRES) as vec3);
  for (const points of new Set(partsOf(model).map((part) => part.getAttribute("POSITION")!)))
    change(points, (way) => way * CENTIMETRES);
  for (const binds of new Set(root.listSkins().map((skin) => skin.getInverseBindMatrices()!)))
    change(binds, (cell, k) => (k % 16 >= 12 && k % 16 < 15 ? cell * CENTIMETRES : cell));
  for (const clip of root.listAnimations()) clip.setName(`Armature|${clip.getName()}`);
  const moves = root
    .listAnimations()
    .flatMap((clip) => clip.listChannels())
    .filter((channel) => channel.getTargetPath() === "translation");
  for (const ways of new Set(moves.map((move) => move.getSampler()!.getOutput()!)))
    change(ways, (step) => step * CENTIMETRES);
};

/** With vertex colours, whose alpha an opaque material ignores. */
export const withColours: Form = (model) => {
  for (const part of partsOf(model)) {
    const points = part.getAttribute("POSITION")!;
    const white = new Uint8Array(points.getCount() * 4).fill(255);
    const colours = model.createAccessor().setType("VEC4").setNormalized(true).setArray(white);
    part.setAttribute("COLOR_0", colours.setBuffer(points.getBuffer()));
  }
};

/** Head and body have a skin each, which lists only the bones that move them, and names the first one as its root. */
export const withTwoSkins: Form = (model) => {
  for (const node of model.getRoot().listNodes()) {
    const skin = node.getSkin();
    const [part] = node.getMesh()?.listPrimitives() ?? [];
    if (!skin || !part) continue;
    const points = part.getAttribute("POSITION")!;
    const neck = 0.87 * points.getMax([])[1]!;
    const rest = splitOff(model, part, (corner) => points.getElement(corner, [])[1]! < neck);
    const body = model.createMesh(`${node.getName()}_body`).addPrimitive(rest);
    const other = model.createNode(`${node.getName()}_other`).setMesh(body).setSkin(skin.clone());
    node.getParentNode()?.addChild(other);
    if (!node.getParentNode()) model.getRoot().listScenes()[0]!.addChild(other);
    for (const part of [node, other]) keepOwn(part);
  }
};

/** As one triangle strip, in which degenerate triangles join the real ones. */
export const asBands: Form = (model) => {
  for (const part of partsOf(model)) {
    const corners = part.getIndices()!;
    const all = Array.from(corners.getArray()!);
    const band = all.flatMap((corner, k) => (k % 3 === 2 ? [corner, corner, corner, all[k + 1] ?? corner] : [corner]));
    const list = model.createAccessor().setType("SCALAR").setArray(Uint32Array.from(band));
    part.setMode(TRIANGLE_STRIP).setIndices(list.setBuffer(corners.getBuffer()));
  }
};

/** With edges as lines, and with a camera, as programs for architecture write them. */
export const withEdges: Form = (model) => {
  for (const mesh of model.getRoot().listMeshes()) {
    const [part] = mesh.listPrimitives();
    mesh.addPrimitive(part!.clone().setMode(LINES));
  }
  const eye = model.createCamera("eye").setType("perspective").setYFov(1).setZNear(0.1);
  model.getRoot().listScenes()[0]!.addChild(model.createNode("eye").setCamera(eye));
};

/** Only bones, as when somebody has exported nothing else. */
export const withoutSurface: Form = (model) => {
  for (const mesh of model.getRoot().listMeshes()) mesh.dispose();
};

/** Colours as they were written before metal and roughness. */
export const withOldColours: Form = (model) => {
  const old = model.createExtension(KHRMaterialsPBRSpecularGlossiness);
  for (const material of model.getRoot().listMaterials()) {
    const look = old.createPBRSpecularGlossiness().setDiffuseTexture(material.getBaseColorTexture());
    material.setExtension("KHR_materials_pbrSpecularGlossiness", look).setBaseColorTexture(null);
  }
};

/** Smaller, but unreadable without a decoder. */
export const compressed: Form = (model) => model.createExtension(EXTMeshoptCompression).setRequired(true);

function change(list: Accessor, to: (value: number, index: number) => number): void {
  const values = Array.from({ length: list.getCount() }, (_, index) => list.getElement(index, [])).flat();
  list.setNormalized(false).setArray(Float32Array.from(values, to));
}

function partsOf(model: Document): Primitive[] {
  return model
    .getRoot()
    .listMeshes()
    .flatMap((mesh) => mesh.listPrimitives());
}

/** Some of its triangles, chosen by their first corner, in another material. */
function splitOff(model: Document, part: Primitive, isOther: (corner: number) => boolean): Primitive {
  const corners = part.getIndices()!;
  const all: number[] = Array.from(corners.getArray()!);
  const list = (other: boolean) => {
    const chosen = all.filter((_, k) => isOther(all[k - (k % 3)]!) === other);
    return model.createAccessor().setType("SCALAR").setArray(Uint32Array.from(chosen)).setBuffer(corners.getBuffer());
  };
  const other = part.clone().setIndices(list(true));
  part.setIndices(list(false));
  return other.setMaterial(part.getMaterial()?.clone() ?? null);
}

/**
 * For a node whose mesh has one part: removes the vertices that it doesn't draw, and the bones that move none of the
 * rest.
 */
function keepOwn(node: Node): void {
  const skin = node.getSkin()!;
  const part = node.getMesh()!.listPrimitives()[0]!;
  compactPrimitive(part);
  const carriers = part.getAttribute("JOINTS_0")!;
  const shares = part.getAttribute("WEIGHTS_0")!.getArray()!;
  const bones: number[] = Array.from(carriers.getArray()!);
  const kept = [...new Set(bones.filter((_, k) => shares[k]! > 0))];
  change(carriers, (bone) => Math.max(0, kept.indexOf(bone)));
  carriers.setArray(Uint16Array.from(carriers.getArray()!));

  const joints: Node[] = skin.listJoints();
  const binds = skin.getInverseBindMatrices()!.clone();
  binds.setArray(Float32Array.from(kept.flatMap((bone) => binds.getElement(bone, []))));
  skin.setInverseBindMatrices(binds).setSkeleton(joints[kept[0]!]!);
  for (const joint of joints) skin.removeJoint(joint);
  for (const bone of kept) skin.addJoint(joints[bone]!);
}
