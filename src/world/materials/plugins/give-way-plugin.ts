import type { Material } from "@babylonjs/core/Materials/material";
import type { MaterialDefines } from "@babylonjs/core/Materials/materialDefines";
import { MaterialPluginBase } from "@babylonjs/core/Materials/materialPluginBase";
import type { UniformBuffer } from "@babylonjs/core/Materials/uniformBuffer";
import { RegisterClass } from "@babylonjs/core/Misc/typeStore";
import { SIGHT } from "#world/materials/material-state";

/**
 * Shrinks a tree to its root while its crown is between the camera and the player: of one that is only cut open, pieces
 * of trunk and leaves float in the air. Every tree is a mesh of its own here, one metre high before it is scaled.
 */
export class GiveWayPlugin extends MaterialPluginBase {
  constructor(material: Material) {
    super(material, "GiveWay", 212, { GIVEWAY: false });
    this._enable(true);
  }

  override getClassName(): string {
    return "GiveWayPlugin";
  }

  override prepareDefines(defines: MaterialDefines): void {
    defines.GIVEWAY = true;
  }

  override getUniforms(): { ubo: { name: string; size: number; type: string }[]; vertex: string } {
    return {
      ubo: [
        { name: "vSightFrom", size: 3, type: "vec3" },
        { name: "vSightTo", size: 3, type: "vec3" },
      ],
      vertex: "uniform vec3 vSightFrom;\nuniform vec3 vSightTo;",
    };
  }

  override bindForSubMesh(uniforms: UniformBuffer): void {
    uniforms.updateVector3("vSightFrom", SIGHT.from);
    uniforms.updateVector3("vSightTo", SIGHT.to);
  }

  override getCustomCode(shaderType: string): Record<string, string> | null {
    if (shaderType !== "vertex") return null;
    return {
      CUSTOM_VERTEX_UPDATE_WORLDPOS: `
        #ifdef GIVEWAY
          vec3 treeFoot = finalWorld[3].xyz;
          vec3 sightWay = vSightFrom - vSightTo;
          float sightLength = length(sightWay.xz);
          float sightAt = dot(treeFoot.xz - vSightTo.xz, sightWay.xz) / sightLength;
          vec3 sightNear = vSightTo + clamp(sightAt / sightLength, 0., 1.) * sightWay;
          // One behind the player hides him only where he stands among its branches.
          float treeAside = distance(treeFoot.xz, sightNear.xz) + max(-sightAt, 0.) - .5 * length(finalWorld[0].xyz);
          float treeAbove = treeFoot.y + finalWorld[1].y - sightNear.y;
          float treeSize = max(smoothstep(.2, .7, treeAside), smoothstep(.3, -.3, treeAbove));
          worldPos.xyz = mix(treeFoot, worldPos.xyz, treeSize);
          vPositionW = worldPos.xyz;
        #endif`,
    };
  }
}

RegisterClass("BABYLON.GiveWayPlugin", GiveWayPlugin);
