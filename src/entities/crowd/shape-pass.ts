/**
 * Speeds up passes without textures: shadow map and outlines. There, meshes differ only in vertices and positions, but
 * the engine would bind everything again for each of them. Here only the first mesh with a shader is drawn by the
 * engine, and the others reuse what it has bound.
 */
import type { DrawWrapper } from "@babylonjs/core/Materials/drawWrapper";
import type { Effect } from "@babylonjs/core/Materials/effect";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { SubMesh } from "@babylonjs/core/Meshes/subMesh";

export class ShapePass {
  /** Shaders for which everything except the vertices is already bound. */
  private readonly bound = new Set<Effect>();

  constructor(private readonly drawWhole: (part: SubMesh) => void) {}

  /** @frame Call it at the start of each pass: other code may have used the same shaders since. */
  begin(): void {
    this.bound.clear();
  }

  /** @frame */
  draw(mesh: Mesh): void {
    const part = mesh.subMeshes[0]!;
    const known = part._getDrawWrapper();
    if (known?.effect && this.bound.has(known.effect)) {
      drawVertices(mesh, part, known);
      return;
    }
    this.drawWhole(part);
    const effect = part._getDrawWrapper()?.effect;
    if (effect?.isReady()) this.bound.add(effect);
  }
}

/** Draws a mesh for which everything except the vertices is already bound. */
export function drawVertices(mesh: Mesh, part: SubMesh, wrapper: DrawWrapper): void {
  const material = part.getMaterial()!;
  material._preBind(wrapper, material._getEffectiveOrientation(mesh));
  mesh.geometry!._bind(wrapper.effect!);
  mesh.getEngine().drawElementsType(material.fillMode, part.indexStart, part.indexCount, mesh.forcedInstanceCount);
}
