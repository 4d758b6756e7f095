/** How far the player sees: the camera's far plane, the fog before it, the bodies and the details. */
import type { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import type { Engine } from "@babylonjs/core/Engines/engine";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Scene } from "@babylonjs/core/scene";
import type { ViewStep } from "#platform/settings/settings-store";

/** Metres; `lod` scales the distances at which models get simpler. */
const VIEW_DISTANCES: Readonly<Record<ViewStep, { far: number; entities: number; lod: number }>> = {
  near: { far: 100, entities: 70, lod: 0.7 },
  mid: { far: 160, entities: 95, lod: 0.85 },
  far: { far: 320, entities: 115, lod: 1 },
  max: { far: 600, entities: 115, lod: 1 },
};

const SKY_RADIUS = 400;

export interface ViewDistanceOptions {
  scene: Scene;
  camera: ArcRotateCamera;
  engine: Engine;
  /** The scene's fog density at that moment. */
  baseFog: number;
  skyDome: AbstractMesh | null;
  /** Metres. */
  setEntityRange(range: number): void;
  setLodScale(factor: number): void;
}

export class ViewDistanceController {
  /** Null before the first `apply`. */
  current: ViewStep | null = null;
  resolutionScale = 1;

  constructor(private readonly options: ViewDistanceOptions) {
    if (options.skyDome) options.skyDome.infiniteDistance = true;
  }

  /** The camera's far plane, metres. */
  get far(): number {
    return this.options.camera.maxZ;
  }

  apply(step: ViewStep): void {
    this.current = step;
    const { scene, camera, baseFog, skyDome, setEntityRange, setLodScale } = this.options;
    const { far, entities, lod } = VIEW_DISTANCES[step];
    camera.maxZ = far;
    scene.fogDensity = fogDensityFor(baseFog, far, step === "max");
    skyDome?.scaling.setAll(Math.min(1, (far * 0.92) / SKY_RADIUS));
    setEntityRange(entities);
    setLodScale(lod);
  }

  /** 2 draws half the pixels along each side. */
  setScale(factor: number): void {
    if (factor === this.resolutionScale) return;
    const { engine } = this.options;
    // Starts from the current level, which also changes with the page's zoom, or on a screen with other pixels.
    engine.setHardwareScalingLevel((engine.getHardwareScalingLevel() / this.resolutionScale) * factor);
    this.resolutionScale = factor;
  }
}

/** Thick enough to hide where the world ends. */
export function fogDensityFor(base: number, far: number, isMax: boolean): number {
  return isMax ? base : Math.max(base, 2.2 / far);
}
