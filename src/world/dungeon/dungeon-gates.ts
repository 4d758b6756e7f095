/** Iron bars between the rooms. They rise when the server has opened the way. */
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import { dungeonLayout } from "#shared/layout/dungeon-layout";
import { rectCentre } from "#shared/layout/zones";
import type { Rect } from "#shared/protocol/words";
import type { Profile } from "#world/props/kits/mesh-kit";
import { MeshKit } from "#world/props/kits/mesh-kit";

/** Metres, and metres a second. */
const GATE = { height: 3.3, hiddenFrom: 3.2, up: 1.8, down: 3 };

export class DungeonGates {
  private readonly gates: TransformNode[];
  /** Number of open gates, counted from the entrance. */
  open = 0;

  constructor(scene: Scene, shadows: ShadowGenerator, pbr: boolean) {
    this.gates = dungeonLayout().doors.map((door, k) => {
      const { x, z } = rectCentre(door);
      const gate = new TransformNode(`dzDoor${k}`, scene);
      gate.position.set(x, 0, z);
      for (const mesh of forgeBars(door).build(scene, pbr, false).meshes) {
        mesh.parent = gate;
        mesh.isPickable = false;
        mesh.receiveShadows = true;
        shadows.addShadowCaster(mesh);
      }
      return gate;
    });
  }

  /** @frame Seconds. */
  update(dt: number): void {
    for (let k = 0; k < this.gates.length; k++) {
      const gate = this.gates[k]!;
      const target = k < this.open ? GATE.height : 0;
      const { y } = gate.position;
      if (y === target) continue;
      gate.position.y = y < target ? Math.min(target, y + GATE.up * dt) : Math.max(target, y - GATE.down * dt);
      const shown = gate.position.y < GATE.hiddenFrom;
      if (gate.isEnabled(false) !== shown) gate.setEnabled(shown);
    }
  }
}

function forgeBars({ x1, x2 }: Rect): MeshKit {
  const kit = new MeshKit();
  const half = (x2 - x1 + 0.4) / 2;
  const spike: Profile = [
    [0, -0.02],
    [0.045, 0.14],
  ];
  for (let x = -half + 0.12; x <= half - 0.1; x += 0.3) {
    kit.rod("iron", [x, 0.12, 0], [x, GATE.height, 0], 0.035, 4);
    kit.lathe("iron", { x, z: 0, yaw: 0.4 }, spike, 4, { flat: true });
  }
  for (const y of [0.45, 1.35, 2.3, 3.15]) {
    kit.box("iron", { x: 0, z: 0, yaw: 0 }, 0, 0, 2 * half, 0.1, y, y + 0.09, { bottom: true });
  }
  return kit;
}
