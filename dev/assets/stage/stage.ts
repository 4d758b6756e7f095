/** A bare stage for models: late sun, steppe underfoot, and whoever is called onto it. */

import "@babylonjs/core/Animations/animatable";
import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { Engine } from "@babylonjs/core/Engines/engine";
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { Scene } from "@babylonjs/core/scene";
import "#world/scene/load-model-file";
import { type Actor, Cast } from "./cast";
import { layGround } from "./ground";
import { lightStage } from "./light";

export interface View {
  alpha: number;
  beta: number;
  radius: number;
  target: [number, number, number];
  fov?: number;
}

export class Stage {
  readonly scene: Scene;
  readonly camera: ArcRotateCamera;
  readonly cast: Cast;
  private shadows!: ShadowGenerator;

  constructor(readonly canvas: HTMLCanvasElement) {
    const engine = new Engine(canvas, true, { preserveDrawingBuffer: true, premultipliedAlpha: false });
    this.scene = new Scene(engine);
    this.camera = new ArcRotateCamera("camera", 0, 0, 1, Vector3.Zero(), this.scene);
    this.cast = new Cast(this.scene);
  }

  async open(cutOut = false): Promise<void> {
    this.shadows = await lightStage(this.scene);
    if (cutOut) this.scene.clearColor = new Color4(0, 0, 0, 0);
    else layGround(this.scene, true);
  }

  look({ alpha, beta, radius, target, fov = 0.8 }: View): void {
    const { camera } = this;
    camera.setTarget(new Vector3(...target));
    Object.assign(camera, { alpha, beta, radius, fov, minZ: Math.max(0.05, radius - 20), maxZ: radius + 200 });
  }

  async enter(actor: Actor): Promise<TransformNode> {
    const root = await this.cast.enter(actor);
    for (const mesh of root.getChildMeshes()) {
      mesh.receiveShadows = true;
      this.shadows.addShadowCaster(mesh, false);
    }
    return root;
  }

  leave(root: TransformNode): void {
    for (const mesh of root.getChildMeshes()) this.shadows.removeShadowCaster(mesh, false);
    root.dispose();
  }
}
