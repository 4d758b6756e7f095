import type { Material } from "@babylonjs/core/Materials/material";
import type { MaterialDefines } from "@babylonjs/core/Materials/materialDefines";
import { MaterialPluginBase } from "@babylonjs/core/Materials/materialPluginBase";
import { PBRBaseMaterial } from "@babylonjs/core/Materials/PBR/pbrBaseMaterial";
import { RegisterClass } from "@babylonjs/core/Misc/typeStore";

/** Snow on whatever faces up, with a ragged line. Leaves stand at every angle: they get some even when steep. */
export class SnowPlugin extends MaterialPluginBase {
  constructor(material: Material) {
    super(material, "SnowCover", 220, { SNOWCOVER: false, SNOWLEAF: false });
    this._enable(true);
  }

  override getClassName(): string {
    return "SnowPlugin";
  }

  override prepareDefines(defines: MaterialDefines): void {
    defines.SNOWCOVER = true;
    defines.SNOWLEAF = /^(leafcards_|shrub_)/.test(this._material.name);
  }

  override getCustomCode(shaderType: string): Record<string, string> | null {
    if (shaderType !== "fragment") return null;
    // the constructor of the base class calls this before any field of this class is set
    const pbr = this._material instanceof PBRBaseMaterial;
    const blend = pbr
      ? "surfaceAlbedo = mix(surfaceAlbedo, vec3(.78, .82, .88), snowCover);"
      : "baseColor.rgb = mix(baseColor.rgb, vec3(.86, .9, .96), snowCover);";
    return {
      CUSTOM_FRAGMENT_DEFINITIONS: `
        #ifdef SNOWCOVER
          float snowHash(vec2 p) { return fract(sin(dot(p, vec2(127.1, 311.7))) * 43758.5453); }
          float snowValue(vec2 p) {
            vec2 i = floor(p);
            vec2 f = fract(p);
            vec2 u = f * f * (3. - 2. * f);
            return mix(
              mix(snowHash(i), snowHash(i + vec2(1., 0.)), u.x),
              mix(snowHash(i + vec2(0., 1.)), snowHash(i + vec2(1., 1.)), u.x),
              u.y
            );
          }
        #endif`,
      // at the earlier hook for the albedo, the normal isn't known yet
      [pbr ? "CUSTOM_FRAGMENT_UPDATE_ALPHA" : "CUSTOM_FRAGMENT_UPDATE_DIFFUSE"]: `
        #ifdef SNOWCOVER
          float snowNoise = snowValue(vPositionW.xz * 1.7) * .5 + snowValue(vPositionW.xz * 6.3) * .25;
          #ifdef SNOWLEAF
            float snowCover = smoothstep(-.35, .45, normalW.y + (snowNoise - .35) * .9) * .82;
          #else
            float snowCover = smoothstep(.22, .62, normalW.y + (snowNoise - .35) * .5);
          #endif
          ${blend}
        #endif`,
    };
  }
}

RegisterClass("BABYLON.SnowPlugin", SnowPlugin);
