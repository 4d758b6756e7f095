import type { Material } from "@babylonjs/core/Materials/material";
import type { MaterialDefines } from "@babylonjs/core/Materials/materialDefines";
import { MaterialPluginBase } from "@babylonjs/core/Materials/materialPluginBase";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { RegisterClass } from "@babylonjs/core/Misc/typeStore";
import type { Scene } from "@babylonjs/core/scene";

/** Numbers that each copy of a mesh has for itself, four of each; the last one of the glow is its visibility. */
export const COPY_GLOW = "copyGlow";
export const COPY_FLASH = "copyFlash";

/** The glow of rare gear, the flash of a hit and the mist of ghosts, for figures that are drawn together. */
export class CrowdColorsPlugin extends MaterialPluginBase {
  constructor(material: Material) {
    super(material, "CrowdColors", 220, { CROWDCOLORS: false });
    this._enable(true);
  }

  override getClassName(): string {
    return "CrowdColorsPlugin";
  }

  override prepareDefines(defines: MaterialDefines, _scene: Scene, mesh: AbstractMesh): void {
    defines.CROWDCOLORS = mesh.isVerticesDataPresent(COPY_GLOW);
  }

  override getAttributes(attributes: string[], _scene: Scene, mesh: AbstractMesh): void {
    if (mesh.isVerticesDataPresent(COPY_GLOW)) attributes.push(COPY_GLOW, COPY_FLASH);
  }

  override getCustomCode(shaderType: string): Record<string, string> {
    if (shaderType === "vertex")
      return {
        CUSTOM_VERTEX_DEFINITIONS: `
          #ifdef CROWDCOLORS
            attribute vec4 ${COPY_GLOW};
            attribute vec4 ${COPY_FLASH};
            varying vec4 vCopyGlow;
            varying vec4 vCopyFlash;
          #endif`,
        CUSTOM_VERTEX_MAIN_END: `
          #ifdef CROWDCOLORS
            vCopyGlow = ${COPY_GLOW};
            vCopyFlash = ${COPY_FLASH};
          #endif`,
      };
    return {
      CUSTOM_FRAGMENT_DEFINITIONS: `
        #ifdef CROWDCOLORS
          varying vec4 vCopyGlow;
          varying vec4 vCopyFlash;
        #endif`,
      CUSTOM_FRAGMENT_BEFORE_FINALCOLORCOMPOSITION: `
        #ifdef CROWDCOLORS
          vec3 copyGlow = vCopyGlow.rgb * vLightingIntensity.y;
          #ifdef EMISSIVE
            #ifdef GAMMAEMISSIVE
              copyGlow *= toLinearSpace(emissiveColorTex.rgb);
            #else
              copyGlow *= emissiveColorTex.rgb;
            #endif
          #endif
          finalEmissive += copyGlow;
        #endif`,
      CUSTOM_FRAGMENT_BEFORE_FRAGCOLOR: `
        #ifdef CROWDCOLORS
          finalColor.rgb = mix(finalColor.rgb, vCopyFlash.rgb, vCopyFlash.a);
          finalColor.a *= vCopyGlow.a;
        #endif`,
    };
  }
}

RegisterClass("BABYLON.CrowdColorsPlugin", CrowdColorsPlugin);
