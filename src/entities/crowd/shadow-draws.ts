import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import type { SubMesh } from "@babylonjs/core/Meshes/subMesh";
import type { DrawList } from "./draw-list";
import { ShapePass } from "./shape-pass";

/** A private method of the engine's shadow generator. */
interface ShadowDrawer {
  _renderSubMeshForShadowMap(part: SubMesh, isTransparent?: boolean): void;
}

/** Makes the shadow generator draw the instances that cast shadows, which are only the near ones. */
export function drawShadowsOf(list: DrawList, shadows: ShadowGenerator): void {
  const drawer = shadows as unknown as ShadowDrawer;
  const drawWhole = drawer._renderSubMeshForShadowMap.bind(shadows);
  const shapes = new ShapePass(drawWhole);
  drawer._renderSubMeshForShadowMap = (part, isTransparent) => {
    if (part.getMesh() !== list) {
      drawWhole(part, isTransparent);
      return;
    }
    shapes.begin();
    for (let i = 0; i < list.entries.length; i++) {
      const { mesh, casters } = list.entries[i]!;
      if (casters === 0) continue;
      const everybody = mesh.forcedInstanceCount;
      mesh.forcedInstanceCount = casters;
      shapes.draw(mesh);
      mesh.forcedInstanceCount = everybody;
    }
  };
  shadows.addShadowCaster(list, false);
}
