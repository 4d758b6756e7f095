import type { Material } from "@babylonjs/core/Materials/material";
import type { MaterialDefines } from "@babylonjs/core/Materials/materialDefines";
import { MaterialPluginBase } from "@babylonjs/core/Materials/materialPluginBase";
import type { UniformBuffer } from "@babylonjs/core/Materials/uniformBuffer";
import { RegisterClass } from "@babylonjs/core/Misc/typeStore";
import { COVER_FADE } from "#world/materials/material-state";

/**
 * Shrinks the small plants to nothing towards the edge of the area that has them. Their second texture coordinates say
 * where each one grows, but not how high the ground is there: so they also sink.
 */
export class CoverFadePlugin extends MaterialPluginBase {
  constructor(material: Material) {
    super(material, "CoverFade", 211, { COVERFADE: false });
    this._enable(true);
  }

  override getClassName(): string {
    return "CoverFadePlugin";
  }

  override prepareDefines(defines: MaterialDefines): void {
    defines.COVERFADE = true;
  }

  override getUniforms(): { ubo: { name: string; size: number; type: string }[]; vertex: string } {
    return { ubo: [{ name: "vCoverFade", size: 4, type: "vec4" }], vertex: "uniform vec4 vCoverFade;" };
  }

  override bindForSubMesh(uniforms: UniformBuffer): void {
    uniforms.updateFloat4("vCoverFade", COVER_FADE.x, COVER_FADE.z, COVER_FADE.start, COVER_FADE.end);
  }

  override getCustomCode(shaderType: string): Record<string, string> | null {
    if (shaderType !== "vertex") return null;
    return {
      CUSTOM_VERTEX_UPDATE_WORLDPOS: `
        #if defined(COVERFADE) && defined(UV2)
          float coverSize = 1. - smoothstep(vCoverFade.z, vCoverFade.w, distance(uv2, vCoverFade.xy));
          worldPos.xz = uv2 + (worldPos.xz - uv2) * coverSize;
          worldPos.y -= (1. - coverSize) * 1.2;
          vPositionW = worldPos.xyz;
        #endif`,
    };
  }
}

RegisterClass("BABYLON.CoverFadePlugin", CoverFadePlugin);
