import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import type { SubMesh } from "@babylonjs/core/Meshes/subMesh";
import type { DrawList } from "./draw-list";
import { ShapePass } from "./shape-pass";

/** The engine keeps this for its own kinds of shadows. */
interface ShadowDrawer {
  _renderSubMeshForShadowMap(part: SubMesh, isTransparent?: boolean): void;
}

/** Only those who are near throw one. */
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
