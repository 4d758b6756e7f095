import type { Material } from "@babylonjs/core/Materials/material";
import type { MaterialDefines } from "@babylonjs/core/Materials/materialDefines";
import { MaterialPluginBase } from "@babylonjs/core/Materials/materialPluginBase";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { RegisterClass } from "@babylonjs/core/Misc/typeStore";
import type { Scene } from "@babylonjs/core/scene";

/** Names of the instance attributes, which have four numbers each. The fourth of the glow is the visibility. */
export const INSTANCE_GLOW = "instanceGlow";
export const INSTANCE_FLASH = "instanceFlash";

/** Lets instances that are drawn together differ in glow, hit flash and transparency. */
export class CrowdColorsPlugin extends MaterialPluginBase {
  constructor(material: Material) {
    super(material, "CrowdColors", 220, { CROWDCOLORS: false });
    this._enable(true);
  }

  override getClassName(): string {
    return "CrowdColorsPlugin";
  }

  override prepareDefines(defines: MaterialDefines, _scene: Scene, mesh: AbstractMesh): void {
    defines.CROWDCOLORS = mesh.isVerticesDataPresent(INSTANCE_GLOW);
  }

  override getAttributes(attributes: string[], _scene: Scene, mesh: AbstractMesh): void {
    if (mesh.isVerticesDataPresent(INSTANCE_GLOW)) attributes.push(INSTANCE_GLOW, INSTANCE_FLASH);
  }

  override getCustomCode(shaderType: string): Record<string, string> {
    if (shaderType === "vertex")
      return {
        CUSTOM_VERTEX_DEFINITIONS: `
          #ifdef CROWDCOLORS
            attribute vec4 ${INSTANCE_GLOW};
            attribute vec4 ${INSTANCE_FLASH};
            varying vec4 vInstanceGlow;
            varying vec4 vInstanceFlash;
          #endif`,
        CUSTOM_VERTEX_MAIN_END: `
          #ifdef CROWDCOLORS
            vInstanceGlow = ${INSTANCE_GLOW};
            vInstanceFlash = ${INSTANCE_FLASH};
          #endif`,
      };
    return {
      CUSTOM_FRAGMENT_DEFINITIONS: `
        #ifdef CROWDCOLORS
          varying vec4 vInstanceGlow;
          varying vec4 vInstanceFlash;
        #endif`,
      CUSTOM_FRAGMENT_BEFORE_FINALCOLORCOMPOSITION: `
        #ifdef CROWDCOLORS
          vec3 instanceGlow = vInstanceGlow.rgb * vLightingIntensity.y;
          #ifdef EMISSIVE
            #ifdef GAMMAEMISSIVE
              instanceGlow *= toLinearSpace(emissiveColorTex.rgb);
            #else
              instanceGlow *= emissiveColorTex.rgb;
            #endif
          #endif
          finalEmissive += instanceGlow;
        #endif`,
      CUSTOM_FRAGMENT_BEFORE_FRAGCOLOR: `
        #ifdef CROWDCOLORS
          finalColor.rgb = mix(finalColor.rgb, vInstanceFlash.rgb, vInstanceFlash.a);
          finalColor.a *= vInstanceGlow.a;
        #endif`,
    };
  }
}

RegisterClass("BABYLON.CrowdColorsPlugin", CrowdColorsPlugin);
