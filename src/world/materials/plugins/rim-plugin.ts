import type { Material } from "@babylonjs/core/Materials/material";
import type { MaterialDefines } from "@babylonjs/core/Materials/materialDefines";
import { MaterialPluginBase } from "@babylonjs/core/Materials/materialPluginBase";
import type { UniformBuffer } from "@babylonjs/core/Materials/uniformBuffer";
import { RegisterClass } from "@babylonjs/core/Misc/typeStore";
import { RIM_LIGHT } from "#world/materials/material-state";

/** A coloured light on the edges of a character, strongest where they face up. */
export class RimPlugin extends MaterialPluginBase {
  constructor(material: Material) {
    super(material, "Rim", 210, { RIMLIGHT: false });
    this._enable(true);
  }

  override getClassName(): string {
    return "RimPlugin";
  }

  override prepareDefines(defines: MaterialDefines): void {
    defines.RIMLIGHT = RIM_LIGHT.on;
  }

  override getUniforms(): { ubo: { name: string; size: number; type: string }[]; fragment: string } {
    return {
      ubo: [{ name: "vRimColor", size: 4, type: "vec4" }],
      fragment: "#ifdef RIMLIGHT\nuniform vec4 vRimColor;\n#endif",
    };
  }

  override bindForSubMesh(uniforms: UniformBuffer): void {
    if (RIM_LIGHT.on) uniforms.updateFloat4("vRimColor", RIM_LIGHT.r, RIM_LIGHT.g, RIM_LIGHT.b, RIM_LIGHT.power);
  }

  override getCustomCode(shaderType: string): Record<string, string> | null {
    if (shaderType !== "fragment") return null;
    return {
      CUSTOM_FRAGMENT_BEFORE_FINALCOLORCOMPOSITION: `
        #ifdef RIMLIGHT
          float rimEdge = pow(1. - clamp(dot(normalW, viewDirectionW), 0., 1.), vRimColor.w);
          finalEmissive += vRimColor.rgb * rimEdge * (.35 + .65 * clamp(normalW.y * .5 + .5, 0., 1.));
        #endif`,
    };
  }
}

RegisterClass("BABYLON.RimPlugin", RimPlugin);
