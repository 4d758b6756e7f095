import { Mesh } from "@babylonjs/core/Meshes/mesh";

/**
 * What throws the shadows of these meshes, which stand for good: the map of the shadows knows no materials, so those in
 * one part of the land (`kit_planks|0,1`) need a single draw call there.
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
    merged.receiveShadows = true; // as they do, or it would need a shader of its own
    merged.layerMask = 0; // never in the frame
    merged.isPickable = false;
    merged.freezeWorldMatrix();
    return merged;
  });
}
