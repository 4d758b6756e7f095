import type { Material } from "@babylonjs/core/Materials/material";
import type { MaterialDefines } from "@babylonjs/core/Materials/materialDefines";
import { MaterialPluginBase } from "@babylonjs/core/Materials/materialPluginBase";
import { RegisterClass } from "@babylonjs/core/Misc/typeStore";

/**
 * Much of the sky's light comes from around the sun, but the engine lets it shine into every shadow. Here whatever hides
 * the sun hides that part as well: otherwise figures cast hardly a shadow and seem to float.
 */
export class SkyShadePlugin extends MaterialPluginBase {
  constructor(material: Material) {
    super(material, "SkyShade", 207, { SKYSHADE: false });
    this._enable(true);
  }

  override getClassName(): string {
    return "SkyShadePlugin";
  }

  override prepareDefines(defines: MaterialDefines): void {
    defines.SKYSHADE = true;
  }

  override getCustomCode(shaderType: string): Record<string, string> | null {
    if (shaderType !== "fragment") return null;
    // `aggShadow` is the mean over all lights, of which only the sun casts shadows
    return {
      CUSTOM_FRAGMENT_BEFORE_FINALCOLORCOMPOSITION: `
        #if defined(SKYSHADE) && defined(REFLECTION) && !defined(UNLIT)
          finalIrradiance *= 1. - .6 * clamp((1. - aggShadow) * numLights, 0., 1.);
        #endif`,
    };
  }
}

RegisterClass("BABYLON.SkyShadePlugin", SkyShadePlugin);
