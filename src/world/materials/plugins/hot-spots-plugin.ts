import type { Material } from "@babylonjs/core/Materials/material";
import type { MaterialDefines } from "@babylonjs/core/Materials/materialDefines";
import { MaterialPluginBase } from "@babylonjs/core/Materials/materialPluginBase";
import { PBRBaseMaterial } from "@babylonjs/core/Materials/PBR/pbrBaseMaterial";
import { RegisterClass } from "@babylonjs/core/Misc/typeStore";

/**
 * Lets the ground glow in some places of the land only, some 15 m wide: a texture that glows in each of its repeats
 * looks like wallpaper.
 */
export class HotSpotsPlugin extends MaterialPluginBase {
  constructor(material: Material) {
    super(material, "HotSpots", 207, { HOTSPOTS: false });
    this._enable(true);
  }

  override getClassName(): string {
    return "HotSpotsPlugin";
  }

  override prepareDefines(defines: MaterialDefines): void {
    defines.HOTSPOTS = true;
  }

  override getCustomCode(shaderType: string): Record<string, string> | null {
    if (shaderType !== "fragment") return null;
    // standard materials would add the glow to the lit stone, which makes it white
    const [point, glow] =
      this._material instanceof PBRBaseMaterial
        ? ["CUSTOM_FRAGMENT_BEFORE_FINALCOLORCOMPOSITION", "finalEmissive *= hotSpot;"]
        : [
            "CUSTOM_FRAGMENT_BEFORE_FOG",
            `emissiveColor *= hotSpot;
          color.rgb = finalDiffuse * baseAmbientColor * (1. - emissiveColor.r) + emissiveColor;`,
          ];
    return {
      [point]: `
        #if defined(HOTSPOTS) && defined(EMISSIVE)
          vec2 hotPlace = vPositionW.xz * .13;
          hotPlace += 1.3 * sin(hotPlace.yx * .77 + vec2(0., 2.));
          float hotSpot = smoothstep(.3, 1.2, sin(hotPlace.x) + sin(hotPlace.y * 1.17));
          ${glow}
        #endif`,
    };
  }
}

RegisterClass("BABYLON.HotSpotsPlugin", HotSpotsPlugin);
