/** Gives one piece of a model a mesh and a material of its own, for skins that treat it differently. */

import type { Document, Primitive } from "@gltf-transform/core";

/**
 * Splits the first primitive of the first mesh in two. The chosen piece moves to a new node with
 * the same skin, and the rest stays where it was. The mesh must be an indexed list of triangles,
 * and `pieceOf` must hold one entry per vertex.
 */
export function ownMaterial(document: Document, pieceOf: Uint8Array, piece: number, name: string): void {
  const root = document.getRoot();
  const mesh = root.listMeshes()[0]!;
  const holder = root.listNodes().find((node) => node.getMesh() === mesh)!;
  const whole = mesh.listPrimitives()[0]!;
  const buffer = root.listBuffers()[0]!;
  const indices = whole.getIndices()!.getArray()!;

  const part = (wanted: (p: number) => boolean): Primitive => {
    // A triangle goes by its first corner: index 7 looks up index 6, so three corners stay or
    // leave together.
    const kept = [...indices].filter((_, i) => wanted(pieceOf[indices[i - (i % 3)]!]!));
    // Renumbers vertices by first use: kept 5, 9, 5 gives the order 5, 9, and both fives become 0.
    const order = [...new Set(kept)];
    const moved = new Map(order.map((from, to) => [from, to]));
    const made = document.createPrimitive();
    for (const semantic of whole.listSemantics()) {
      const from = whole.getAttribute(semantic)!;
      const size = from.getElementSize();
      // The slice only supplies an array of the right type and length; the loop overwrites its
      // values.
      const data = from.getArray()!.slice(0, order.length * size);
      for (const [to, v] of order.entries()) data.set(from.getArray()!.subarray(v * size, (v + 1) * size), to * size);
      made.setAttribute(semantic, document.createAccessor().setBuffer(buffer).setType(from.getType()).setArray(data));
    }
    // Sixteen-bit indices limit each part to 65,536 vertices.
    const list = new Uint16Array(kept.map((v) => moved.get(v)!));
    return made.setIndices(document.createAccessor().setBuffer(buffer).setType("SCALAR").setArray(list));
  };

  const rest = part((p) => p !== piece).setMaterial(whole.getMaterial());
  const own = part((p) => p === piece).setMaterial(whole.getMaterial()!.clone().setName(name));
  // Both parts hold copies by now; disposing any earlier would take away the data they read.
  for (const accessor of [whole.getIndices()!, ...whole.listAttributes()]) accessor.dispose();
  whole.dispose();
  mesh.addPrimitive(rest);
  const node = document
    .createNode(`${holder.getName()}_${name}`)
    .setMesh(document.createMesh(`${mesh.getName()}_${name}`).addPrimitive(own))
    .setSkin(holder.getSkin());
  root.listScenes()[0]!.addChild(node);
}
