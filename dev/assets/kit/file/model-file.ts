/** A built figure as a model: one mesh, one material, one skin over the skeleton's nodes. */

import { type Accessor, Document, type Mesh, type Node } from "@gltf-transform/core";
import type { Skeleton } from "../rig/skeleton";
import type { Placement, Quat, Vec3 } from "../vector";
import type { BuiltFigure } from "./figure";
import { addPicture } from "./output";

/** A node below a bone that only marks a place, such as a hand's grip. */
export interface Slot {
  name: string;
  bone: string;
  placement: Placement;
  scale: number;
}

export async function figureModel(built: BuiltFigure, slots: readonly Slot[]): Promise<Document> {
  // The mesh is scaled by the same fit as the bone offsets and the bind matrices below; if one of
  // them differed, the skin would come away from its bones.
  const { document, body, accessor } = await paintedMesh(built, built.fit);
  const { figure, fit } = built;
  body
    .listPrimitives()[0]!
    .setAttribute("JOINTS_0", accessor("VEC4", built.joints))
    .setAttribute("WEIGHTS_0", accessor("VEC4", built.weights));

  const { nodes, root } = boneNodes(document, figure.skeleton, fit);
  for (const slot of slots) {
    const node = document
      .createNode(slot.name)
      .setTranslation([...slot.placement.at])
      .setRotation([...slot.placement.turn])
      .setScale([slot.scale, slot.scale, slot.scale]);
    // A slot's placement counts from its bone and is not multiplied by fit. The node stays out of
    // the `nodes` map, so it does not become a joint of the skin.
    nodes.get(slot.bone)!.addChild(node);
  }
  // One matrix a bone, in the order of skeleton.bones. Each undoes the placement that sculptedBone
  // gives, which carries a vertex from the sculpted figure into the bone's own space.
  const binds = new Float32Array(
    figure.skeleton.bones.flatMap((bone) => inverseMatrix(figure.skeleton.sculptedBone(bone.name), fit)),
  );
  const skin = document.createSkin(figure.name).setSkeleton(root).setInverseBindMatrices(accessor("MAT4", binds));
  // The map gives its nodes back in the order of skeleton.bones, the same order as the matrices.
  // The numbers in JOINTS_0 point into this list, so the order must not change.
  for (const node of nodes.values()) skin.addJoint(node);
  document
    .createScene(figure.name)
    .addChild(root)
    .addChild(document.createNode(`${figure.name}_body`).setMesh(body).setSkin(skin));
  return document;
}

/** A thing without bones; `unit` metres of clay become one unit of the file. */
export async function thingModel(built: BuiltFigure, unit: number): Promise<Document> {
  // With a unit of 0.5 the scale is 2, so half a metre of clay comes out as 1.
  const { document, body } = await paintedMesh(built, 1 / unit);
  document.createScene(built.figure.name).addChild(document.createNode(built.figure.name).setMesh(body));
  return document;
}

type Store = (type: Parameters<Accessor["setType"]>[0], array: Parameters<Accessor["setArray"]>[0]) => Accessor;

async function paintedMesh(
  built: BuiltFigure,
  scale: number,
): Promise<{ document: Document; body: Mesh; accessor: Store }> {
  const document = new Document();
  const buffer = document.createBuffer();
  // Handed back to the caller too, so that joints, weights and matrices land in the same buffer as
  // the mesh.
  const accessor: Store = (type, array) => document.createAccessor().setBuffer(buffer).setType(type).setArray(array);
  const { atlas, figure, pictures } = built;
  const { size } = pictures;
  // `shrink` divides the side length: a picture of 1024 texels with shrink 4 is stored at 256.
  const picture = (data: Uint8Array, name: string, quality: number, shrink = 1) =>
    addPicture(document, name, { data, width: size, height: size }, { quality, shrinkTo: size / shrink });

  // Both factors are multiplied with the surface picture set below, so 1 leaves its values as they
  // are.
  const material = document
    .createMaterial("painted")
    .setBaseColorTexture(await picture(pictures.color, "color", 84))
    .setRoughnessFactor(1)
    .setMetallicFactor(1);
  if (built.quality.relief) material.setNormalTexture(await picture(pictures.normal, "normal", 80, 2));
  const surface = await picture(pictures.surface, "surface", 76, 4);
  // One picture serves both uses, because glTF reads occlusion from red, roughness from green and
  // metal from blue.
  material.setMetallicRoughnessTexture(surface).setOcclusionTexture(surface);
  // The emissive factor is black by default and would multiply the glow away.
  if (pictures.glow)
    material.setEmissiveTexture(await picture(pictures.glow, "glow", 80, 2)).setEmissiveFactor([1, 1, 1]);

  // Below 65536 vertices the highest index is 65534, which fits 16 bits and stays clear of 65535,
  // the number glTF reserves.
  const primitive = document
    .createPrimitive()
    .setIndices(accessor("SCALAR", atlas.pieceOf.length < 65536 ? new Uint16Array(atlas.indices) : atlas.indices))
    .setAttribute("POSITION", accessor("VEC3", scale === 1 ? atlas.positions : atlas.positions.map((v) => v * scale)))
    .setAttribute("NORMAL", accessor("VEC3", atlas.normals))
    .setAttribute("TEXCOORD_0", accessor("VEC2", atlas.uvs))
    .setMaterial(material);
  return { document, body: document.createMesh(`${figure.name}_body`).addPrimitive(primitive), accessor };
}

/** The skeleton in its rest pose, as nodes. */
export function boneNodes(document: Document, skeleton: Skeleton, fit = 1): { nodes: Map<string, Node>; root: Node } {
  const nodes = new Map<string, Node>();
  for (const bone of skeleton.bones) {
    const node = document
      .createNode(bone.name)
      .setTranslation(skeleton.offset(bone.name).map((v) => v * fit) as [number, number, number]);
    nodes.set(bone.name, node);
    // A parent has to stand before its children in skeleton.bones, since its node is looked up
    // here.
    if (bone.parent) nodes.get(bone.parent)!.addChild(node);
  }
  // The first bone is taken as the root, so the other bones must hang below it.
  return { nodes, root: nodes.get(skeleton.bones[0]!.name)! };
}

/**
 * Inverts a turn and a shift without a general matrix inverse, which holds only while `turn` has
 * length 1.
 */
function inverseMatrix({ turn, at }: Placement, fit: number): number[] {
  const [x, y, z, w] = turn as Quat;
  // Rows of the rotation are the columns of its inverse.
  const rows: Vec3[] = [
    [1 - 2 * (y * y + z * z), 2 * (x * y - z * w), 2 * (x * z + y * w)],
    [2 * (x * y + z * w), 1 - 2 * (x * x + z * z), 2 * (y * z - x * w)],
    [2 * (x * z - y * w), 2 * (y * z + x * w), 1 - 2 * (x * x + y * y)],
  ];
  // The shift back is the scaled position turned by the inverse rotation and negated. Without a
  // turn, a bone at height 1 with fit 2 gives -2 in y.
  const back = [0, 1, 2].map((c) => -rows.reduce((sum, row, r) => sum + row[c]! * at[r]! * fit, 0));
  // glTF stores matrices column by column, so each group of four numbers here is one column, with
  // the shift last.
  return [...rows[0]!, 0, ...rows[1]!, 0, ...rows[2]!, 0, ...back, 1];
}
