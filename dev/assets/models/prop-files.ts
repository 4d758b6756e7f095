/** Writes props as the game reads them: one mesh for each material, no vertex colours, no animation. */

import { Document } from "@gltf-transform/core";
import { addPicture, modelFile } from "../kit/file/output";
import { bakeModel, type Part, type Pictures } from "../kit/joinery/bake";
import { paintLeafSheet } from "../kit/joinery/leaf-sheet";
import { cutPlainly, restartGrain } from "../kit/joinery/solid";
import type { Files } from "../workshop/job";
import type { Model } from "./model";

export async function propFiles(model: Model): Promise<Files> {
  const { path, ending = "glb", single = false } = model;
  const full = `${path}.${ending}`;
  const files = { [full]: await propFile(model, full, false) };
  return single ? files : { ...files, [`${path}_low.${ending}`]: await propFile(model, full, true) };
}

async function propFile(
  { path, texels, material = "painted", build }: Model,
  file: string,
  sparse: boolean,
): Promise<Uint8Array> {
  restartGrain(path.length * 31);
  cutPlainly(sparse);
  const { solids, leaves, apart = [] } = build(sparse);
  const document = new Document();
  document.createBuffer();
  document.createScene(path);
  for (const piece of [{ solids, texels, material }, ...apart]) {
    if (piece.solids.length === 0) continue;
    const { part, pictures } = bakeModel(piece.solids, sparse ? piece.texels / 2 : piece.texels, piece.material);
    await addPainted(document, part, pictures);
  }
  if (leaves) {
    const { size, pixels } = paintLeafSheet(sparse ? { ...leaves.sheet, size: leaves.sheet.size / 2 } : leaves.sheet);
    const sheet = await addPicture(
      document,
      leaves.part.material,
      { data: pixels, width: size, height: size },
      { quality: 84 },
    );
    addPart(document, leaves.part).setBaseColorTexture(sheet).setAlphaMode("MASK").setAlphaCutoff(0.4);
  }
  return modelFile(file, document);
}

async function addPainted(document: Document, part: Part, { size, colour, shine, glow }: Pictures): Promise<void> {
  const picture = (name: string, data: Uint8Array, quality: number, shrinkTo: number) =>
    addPicture(document, `${part.material}${name}`, { data, width: size, height: size }, { quality, shrinkTo });
  const material = addPart(document, part).setBaseColorTexture(await picture("", colour, 84, size));
  if (shine)
    material
      .setMetallicRoughnessTexture(await picture("_shine", shine, 80, size / 4))
      .setMetallicFactor(1)
      .setRoughnessFactor(1);
  if (glow) material.setEmissiveTexture(await picture("_glow", glow, 80, size / 2)).setEmissiveFactor([1, 1, 1]);
}

function addPart(document: Document, part: Part) {
  const buffer = document.getRoot().listBuffers()[0]!;
  const numbers = (type: "VEC2" | "VEC3", values: readonly number[]) =>
    document.createAccessor().setType(type).setArray(new Float32Array(values)).setBuffer(buffer);
  const material = document.createMaterial(part.material).setMetallicFactor(0).setRoughnessFactor(0.92);
  const primitive = document
    .createPrimitive()
    .setAttribute("POSITION", numbers("VEC3", part.positions))
    .setAttribute("NORMAL", numbers("VEC3", part.normals))
    .setAttribute("TEXCOORD_0", numbers("VEC2", part.uvs))
    .setIndices(document.createAccessor().setType("SCALAR").setArray(new Uint16Array(part.indices)).setBuffer(buffer))
    .setMaterial(material);
  const mesh = document.createMesh(part.material).addPrimitive(primitive);
  document.getRoot().listScenes()[0]!.addChild(document.createNode(part.material).setMesh(mesh));
  return material;
}
