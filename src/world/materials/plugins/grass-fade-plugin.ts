import type { Material } from "@babylonjs/core/Materials/material";
import type { MaterialDefines } from "@babylonjs/core/Materials/materialDefines";
import { MaterialPluginBase } from "@babylonjs/core/Materials/materialPluginBase";
import type { UniformBuffer } from "@babylonjs/core/Materials/uniformBuffer";
import { RegisterClass } from "@babylonjs/core/Misc/typeStore";
import { GRASS_FADE } from "#world/materials/material-state";

/** Shrinks each tuft of grass to its root where the grass ends. */
export class GrassFadePlugin extends MaterialPluginBase {
  constructor(material: Material) {
    super(material, "GrassFade", 210, { GRASSFADE: false });
    this._enable(true);
  }

  override getClassName(): string {
    return "GrassFadePlugin";
  }

  override prepareDefines(defines: MaterialDefines): void {
    defines.GRASSFADE = true;
  }

  override getUniforms(): { ubo: { name: string; size: number; type: string }[]; vertex: string } {
    return { ubo: [{ name: "vGrassFade", size: 4, type: "vec4" }], vertex: "uniform vec4 vGrassFade;" };
  }

  override bindForSubMesh(uniforms: UniformBuffer): void {
    uniforms.updateFloat4("vGrassFade", GRASS_FADE.x, GRASS_FADE.z, GRASS_FADE.start, GRASS_FADE.end);
  }

  override getCustomCode(shaderType: string): Record<string, string> | null {
    if (shaderType !== "vertex") return null;
    return {
      CUSTOM_VERTEX_UPDATE_WORLDPOS: `
        #ifdef GRASSFADE
          vec3 grassRoot = finalWorld[3].xyz;
          float grassSize = 1. - smoothstep(vGrassFade.z, vGrassFade.w, distance(grassRoot.xz, vGrassFade.xy));
          worldPos.xyz = grassRoot + (worldPos.xyz - grassRoot) * grassSize;
          vPositionW = worldPos.xyz;
        #endif`,
    };
  }
}

RegisterClass("BABYLON.GrassFadePlugin", GrassFadePlugin);
