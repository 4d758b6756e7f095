/**
 * The outer sides of walls, as seen from the next room. Each stays hidden until the player is beyond its wall: before
 * that, it could only hide the player from a camera that has come behind the wall.
 */
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";
import type { Point } from "#shared/protocol/words";
import type { MeshKit } from "#world/props/kits/mesh-kit";

export class OuterSides {
  private readonly sides: readonly { mesh: Mesh; z: number }[];

  /** `kit`: one mesh for each wall. */
  constructor(scene: Scene, kit: MeshKit, pbr: boolean, normals: boolean) {
    this.sides = kit.build(scene, pbr, normals).meshes.map((mesh) => {
      mesh.isPickable = false;
      mesh.receiveShadows = true;
      mesh.freezeWorldMatrix();
      mesh.setEnabled(false);
      return { mesh, z: mesh.getBoundingInfo().boundingBox.maximumWorld.z };
    });
  }

  /** @frame Where the player is. */
  update(player: Readonly<Point>): void {
    for (let i = 0; i < this.sides.length; i++) {
      const { mesh, z } = this.sides[i]!;
      const isBeyond = player.z > z;
      if (mesh.isEnabled(false) !== isBeyond) mesh.setEnabled(isBeyond);
    }
  }
}
