import { Mesh } from "@babylonjs/core/Meshes/mesh";

/**
 * Meshes that throw the shadows of these static ones. A shadow map needs no materials, so all that stands in one part
 * of the land (such as `kit_planks|0,1`) is merged, and takes a single draw call there.
 */
export function mergeCasters(meshes: readonly Mesh[]): Mesh[] {
  const groups = new Map<string, Mesh[]>();
  for (const mesh of meshes) {
    const key = `${mesh.name.split("|")[1]}#${mesh.material!.backFaceCulling}`;
    groups.set(key, [...(groups.get(key) ?? []), mesh]);
  }
  return Array.from(groups.values(), (group) => {
    if (group.length === 1) return group[0]!;
    const merged = Mesh.MergeMeshes(group, false, true)!;
    merged.name = "casters";
    merged.material = group[0]!.material;
    merged.receiveShadows = true; // like its sources: else it would need a shader of its own
    merged.layerMask = 0; // no camera draws it
    merged.isPickable = false;
    merged.freezeWorldMatrix();
    return merged;
  });
}
