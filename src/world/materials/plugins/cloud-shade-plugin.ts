import type { Material } from "@babylonjs/core/Materials/material";
import type { MaterialDefines } from "@babylonjs/core/Materials/materialDefines";
import { MaterialPluginBase } from "@babylonjs/core/Materials/materialPluginBase";
import type { BaseTexture } from "@babylonjs/core/Materials/Textures/baseTexture";
import type { UniformBuffer } from "@babylonjs/core/Materials/uniformBuffer";
import { RegisterClass } from "@babylonjs/core/Misc/typeStore";
import { cloudShadeTexture } from "#world/materials/cloud-shade";
import { CLOUD_SHADE } from "#world/materials/material-state";

/** Shadows of clouds that wander over lit surfaces. */
export class CloudShadePlugin extends MaterialPluginBase {
  private readonly clouds: BaseTexture;

  constructor(material: Material) {
    super(material, "CloudShade", 206, { CLOUDSHADE: false });
    this.clouds = cloudShadeTexture(material.getScene());
    this._enable(true);
  }

  override getClassName(): string {
    return "CloudShadePlugin";
  }

  override prepareDefines(defines: MaterialDefines): void {
    defines.CLOUDSHADE = CLOUD_SHADE.on && CLOUD_SHADE.strength > 0;
  }

  override getSamplers(samplers: string[]): void {
    samplers.push("cloudShadeSampler");
  }

  override getUniforms(): { ubo: { name: string; size: number; type: string }[]; fragment: string } {
    return {
      ubo: [{ name: "vCloud", size: 4, type: "vec4" }],
      fragment: "#ifdef CLOUDSHADE\nuniform vec4 vCloud;\n#endif",
    };
  }

  override bindForSubMesh(uniforms: UniformBuffer): void {
    const { on, strength, time, period, speed } = CLOUD_SHADE;
    if (!on || strength <= 0) return;
    const u = cloudOffset(time, speed[0], period);
    const v = cloudOffset(time, speed[1], period);
    uniforms.updateFloat4("vCloud", u, v, 1 / period, strength);
    uniforms.setTexture("cloudShadeSampler", this.clouds);
  }

  override getCustomCode(shaderType: string): Record<string, string> | null {
    if (shaderType !== "fragment") return null;
    return {
      CUSTOM_FRAGMENT_DEFINITIONS: "#ifdef CLOUDSHADE\nuniform sampler2D cloudShadeSampler;\n#endif",
      CUSTOM_FRAGMENT_BEFORE_FINALCOLORCOMPOSITION: `
        #ifdef CLOUDSHADE
          float cloudLit = 1. - vCloud.w * texture2D(cloudShadeSampler, vPositionW.xz * vCloud.z + vCloud.xy).r;
          finalDiffuse *= cloudLit;
          #ifdef SPECULARTERM
            finalSpecularScaled *= cloudLit;
          #endif
        #endif`,
    };
  }
}

/** Share of a repeat by which the clouds have moved along an axis. */
function cloudOffset(time: number, speed: number, period: number): number {
  const repeats = (time * speed) / period;
  return repeats - Math.floor(repeats);
}

RegisterClass("BABYLON.CloudShadePlugin", CloudShadePlugin);
