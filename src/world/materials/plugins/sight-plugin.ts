import type { Material } from "@babylonjs/core/Materials/material";
import type { MaterialDefines } from "@babylonjs/core/Materials/materialDefines";
import { MaterialPluginBase } from "@babylonjs/core/Materials/materialPluginBase";
import { PBRBaseMaterial } from "@babylonjs/core/Materials/PBR/pbrBaseMaterial";
import type { UniformBuffer } from "@babylonjs/core/Materials/uniformBuffer";
import { RegisterClass } from "@babylonjs/core/Misc/typeStore";
import { SIGHT } from "#world/materials/material-state";

/**
 * Cuts a round opening into whatever stands between the camera and the player, the same through everything that stands
 * there, and takes away what the camera nearly touches. Leaves part along their own shapes. The rim lies in the shade, so
 * that it reads as an opening; nothing has to be sorted or blended.
 */
export class SightPlugin extends MaterialPluginBase {
  constructor(material: Material) {
    super(material, "Sight", 215, { CLEARSIGHT: false });
    this._enable(true);
  }

  override getClassName(): string {
    return "SightPlugin";
  }

  override prepareDefines(defines: MaterialDefines): void {
    defines.CLEARSIGHT = true;
  }

  override getUniforms(): { ubo: { name: string; size: number; type: string }[]; fragment: string } {
    return {
      ubo: [
        { name: "vSight", size: 4, type: "vec4" },
        { name: "vSightSide", size: 3, type: "vec3" },
      ],
      fragment: "#ifdef CLEARSIGHT\nuniform vec4 vSight;\nuniform vec3 vSightSide;\n#endif",
    };
  }

  override bindForSubMesh(uniforms: UniformBuffer): void {
    uniforms.updateFloat4("vSight", SIGHT.pixel, SIGHT.middle, SIGHT.depth, SIGHT.floor);
    uniforms.updateVector3("vSightSide", SIGHT.side);
  }

  override getCustomCode(shaderType: string): Record<string, string> | null {
    if (shaderType !== "fragment") return null;
    const pbr = this._material instanceof PBRBaseMaterial;
    return {
      CUSTOM_FRAGMENT_MAIN_BEGIN: `
        #ifdef CLEARSIGHT
          float sightEdge = 1.;
          float sightDepth = 1. / gl_FragCoord.w;
          if (sightDepth < vSight.z - .6 && vPositionW.y > vSight.w) {
            float sightMiddle = distance(gl_FragCoord.xy * vSight.x, vec2(vSight.y, .5)) * vSight.z;
            #ifdef ALPHATEST
              sightMiddle += .45 * sin(vPositionW.x * 6.) * sin(vPositionW.y * 7.) * sin(vPositionW.z * 6.);
            #endif
            float sightBehind = vSightSide.z - dot(vPositionW.xz, vSightSide.xy); // what rises there hides nobody
            sightEdge = min(max(sightMiddle - 3.2, sightBehind), (sightDepth - 1.2) * 2.);
            if (sightEdge < 0.) discard;
          }
        #endif`,
      [pbr ? "CUSTOM_FRAGMENT_UPDATE_ALPHA" : "CUSTOM_FRAGMENT_UPDATE_DIFFUSE"]: `
        #ifdef CLEARSIGHT
          ${pbr ? "surfaceAlbedo" : "baseColor.rgb"} *= mix(.4, 1., smoothstep(0., .4, sightEdge));
        #endif`,
    };
  }
}

RegisterClass("BABYLON.SightPlugin", SightPlugin);
