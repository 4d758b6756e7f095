import type { Material } from "@babylonjs/core/Materials/material";
import type { MaterialDefines } from "@babylonjs/core/Materials/materialDefines";
import { MaterialPluginBase } from "@babylonjs/core/Materials/materialPluginBase";
import type { UniformBuffer } from "@babylonjs/core/Materials/uniformBuffer";
import { RegisterClass } from "@babylonjs/core/Misc/typeStore";
import { SIGHT } from "#world/materials/material-state";

/**
 * Thins out what stands between the camera and the player, around the middle of the screen, and whatever the camera
 * nearly touches. Single pixels are left out, so nothing has to be sorted or blended.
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
      ubo: [{ name: "vSight", size: 4, type: "vec4" }],
      fragment: "#ifdef CLEARSIGHT\nuniform vec4 vSight;\n#endif",
    };
  }

  override bindForSubMesh(uniforms: UniformBuffer): void {
    uniforms.updateFloat4("vSight", SIGHT.pixel, SIGHT.middle, SIGHT.depth, SIGHT.floor);
  }

  override getCustomCode(shaderType: string): Record<string, string> | null {
    if (shaderType !== "fragment") return null;
    return {
      CUSTOM_FRAGMENT_MAIN_BEGIN: `
        #ifdef CLEARSIGHT
          float sightDepth = 1. / gl_FragCoord.w;
          if (sightDepth < vSight.z - .6) {
            float sightMiddle = distance(gl_FragCoord.xy * vSight.x, vec2(vSight.y, .5)) * sightDepth;
            float sightLeft = max(smoothstep(1.5, 3.6, sightMiddle), smoothstep(vSight.z - 1.3, vSight.z - .6, sightDepth));
            float sightRise = smoothstep(vSight.w - .3, vSight.w + .3, vPositionW.y);
            sightLeft = mix(1., sightLeft, sightRise) * smoothstep(.7, 2.2, sightDepth);
            if (fract(52.9829189 * fract(dot(floor(gl_FragCoord.xy), vec2(.06711056, .00583715)))) > sightLeft) discard;
          }
        #endif`,
    };
  }
}

RegisterClass("BABYLON.SightPlugin", SightPlugin);
