import { Mesh } from "@babylonjs/core/Meshes/mesh";

/**
 * Merges meshes into one and disposes them. Null when they don't fit together. Loaded models are mirrored, and the
 * engine turns their faces only when it merges two or more: a single one would come out inside out. The sources may
 * share their vertex data with other clones of a model, so these data are never changed.
 */
export function mergeMeshes(sources: readonly Mesh[]): Mesh | null {
  const [first] = sources;
  if (!first) return null;
  const mirrored = sources.length === 1 && first.computeWorldMatrix(true).determinant() < 0;
  const severalMaterials = new Set(sources.map(({ material }) => material)).size > 1;
  const merged = Mesh.MergeMeshes([...sources], false, true, undefined, false, severalMaterials);
  if (!merged) return null;
  if (!severalMaterials) merged.material = first.material;
  if (mirrored) {
    const indices = Array.from(merged.getIndices()!);
    for (let i = 0; i < indices.length; i += 3) [indices[i + 1], indices[i + 2]] = [indices[i + 2]!, indices[i + 1]!];
    merged.setIndices(indices);
  }
  for (const source of sources) source.dispose();
  return merged;
}

/** What meshes must have in common to be merged: the same kinds of data for each vertex. */
export function vertexLayout(mesh: Mesh): string {
  return mesh.getVerticesDataKinds().sort().join();
}
