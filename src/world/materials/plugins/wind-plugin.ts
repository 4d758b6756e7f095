import type { Material } from "@babylonjs/core/Materials/material";
import type { MaterialDefines } from "@babylonjs/core/Materials/materialDefines";
import { MaterialPluginBase } from "@babylonjs/core/Materials/materialPluginBase";
import type { UniformBuffer } from "@babylonjs/core/Materials/uniformBuffer";
import { RegisterClass } from "@babylonjs/core/Misc/typeStore";
import { WIND } from "#world/materials/material-state";

/** Metres that a vertex of alpha 0 would sway. */
export const WIND_REACH = 0.25;

/** Sways the upper parts of plants. A vertex with a colour of alpha 1 stands still; one of alpha 0 sways most. */
export class WindPlugin extends MaterialPluginBase {
  constructor(material: Material) {
    super(material, "Wind", 205, { WINDSWAY: false });
    this._enable(true);
  }

  override getClassName(): string {
    return "WindPlugin";
  }

  override prepareDefines(defines: MaterialDefines): void {
    defines.WINDSWAY = WIND.on;
  }

  override getUniforms(): { ubo: { name: string; size: number; type: string }[]; vertex: string } {
    return {
      ubo: [{ name: "vWind", size: 2, type: "vec2" }],
      vertex: "#ifdef WINDSWAY\nuniform vec2 vWind;\n#endif",
    };
  }

  override bindForSubMesh(uniforms: UniformBuffer): void {
    if (WIND.on) uniforms.updateFloat2("vWind", WIND.time, WIND.strength);
  }

  override getCustomCode(shaderType: string): Record<string, string> | null {
    if (shaderType !== "vertex") return null;
    return {
      CUSTOM_VERTEX_UPDATE_POSITION: `
        #if defined(WINDSWAY) && defined(VERTEXCOLOR)
          float windAmount = (1. - colorUpdated.a) * ${WIND_REACH} * vWind.y;
          colorUpdated.a = 1.;
        #endif`,
      CUSTOM_VERTEX_UPDATE_WORLDPOS: `
        #if defined(WINDSWAY) && defined(VERTEXCOLOR)
          float windPhase = worldPos.x * .21 + worldPos.z * .17;
          worldPos.x += (sin(vWind.x * 1.3 + windPhase) + .5 * sin(vWind.x * 2.9 + windPhase * 2.3)) * windAmount * .6667;
          worldPos.z += cos(vWind.x * 1.1 + windPhase * 1.3) * windAmount * .6;
          vPositionW = worldPos.xyz;
        #endif`,
    };
  }
}

RegisterClass("BABYLON.WindPlugin", WindPlugin);
