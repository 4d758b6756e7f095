import type { Material } from "@babylonjs/core/Materials/material";
import type { MaterialDefines } from "@babylonjs/core/Materials/materialDefines";
import { MaterialPluginBase } from "@babylonjs/core/Materials/materialPluginBase";
import { RegisterClass } from "@babylonjs/core/Misc/typeStore";

/** Standard materials add their glow to the lit stone, which turns it white: here it takes the stone's place. */
export class LavaPlugin extends MaterialPluginBase {
  constructor(material: Material) {
    super(material, "Lava", 207, { LAVA: false });
    this._enable(true);
  }

  override getClassName(): string {
    return "LavaPlugin";
  }

  override prepareDefines(defines: MaterialDefines): void {
    defines.LAVA = true;
  }

  override getCustomCode(shaderType: string): Record<string, string> | null {
    if (shaderType !== "fragment") return null;
    return {
      CUSTOM_FRAGMENT_BEFORE_FOG: `
        #if defined(LAVA) && defined(EMISSIVE)
          color.rgb = finalDiffuse * baseAmbientColor * (1. - emissiveColor.r) + emissiveColor;
        #endif`,
    };
  }
}

RegisterClass("BABYLON.LavaPlugin", LavaPlugin);
