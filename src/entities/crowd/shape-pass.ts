/**
 * For passes that know no textures, as the shadow map and the outlines: figures differ there only in their vertices and
 * their places. The engine would bind light, bones and material for each of them; the first of a kind does it for all.
 */
import type { DrawWrapper } from "@babylonjs/core/Materials/drawWrapper";
import type { Effect } from "@babylonjs/core/Materials/effect";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { SubMesh } from "@babylonjs/core/Meshes/subMesh";

export class ShapePass {
  /** Shaders for which all but the vertices is bound. */
  private readonly bound = new Set<Effect>();

  constructor(private readonly drawWhole: (part: SubMesh) => void) {}

  /** @frame Others may have drawn with the same shaders. */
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

/** All else is bound. */
export function drawVertices(mesh: Mesh, part: SubMesh, wrapper: DrawWrapper): void {
  const material = part.getMaterial()!;
  material._preBind(wrapper, material._getEffectiveOrientation(mesh));
  mesh.geometry!._bind(wrapper.effect!);
  mesh.getEngine().drawElementsType(material.fillMode, part.indexStart, part.indexCount, mesh.forcedInstanceCount);
}
