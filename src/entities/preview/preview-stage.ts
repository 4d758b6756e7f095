/**
 * A small separate scene for one character. Opening it doesn't change the engine's global defaults, which stay the
 * world's engine and scene.
 * @engine Whatever is created without naming a scene ends up in this one, not in the world, when this no longer fits.
 */
import "#world/scene/engine-features";
import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { Engine } from "@babylonjs/core/Engines/engine";
import { EngineStore } from "@babylonjs/core/Engines/engineStore";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { HemisphericLight } from "@babylonjs/core/Lights/hemisphericLight";
import { Color3, Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Scene } from "@babylonjs/core/scene";
import { decodeTexturesAsync } from "#world/scene/texture-decoding";

const MAX_PIXEL_RATIO = 1.5;

export interface PreviewStage {
  engine: Engine;
  scene: Scene;
  camera: ArcRotateCamera;
}

export function openPreviewStage(canvas: HTMLCanvasElement, radius: number, targetY: number): PreviewStage {
  const worldScene = EngineStore.LastCreatedScene;
  const engine = openEngine(canvas);
  decodeTexturesAsync(engine);
  engine.setHardwareScalingLevel(1 / Math.min(MAX_PIXEL_RATIO, Math.max(1, devicePixelRatio || 1)));
  const scene = new Scene(engine);
  scene.detachControl(); // else a click on the character would take the keyboard focus
  EngineStore.Instances.sort((a, b) => Number(b === engine) - Number(a === engine));
  EngineStore._LastCreatedScene = worldScene;

  scene.clearColor = new Color4(0, 0, 0, 0);
  const camera = new ArcRotateCamera("rank-cam", Math.PI / 2, 1.38, radius, new Vector3(0, targetY, 0), scene);
  camera.minZ = 0.05;
  camera.fov = 0.6;
  const ambient = new HemisphericLight("rank-amb", new Vector3(0, 1, 0.2), scene);
  ambient.intensity = 0.85;
  ambient.groundColor = new Color3(0.28, 0.24, 0.2);
  const key = new DirectionalLight("rank-key", new Vector3(-0.4, -0.7, -0.6), scene);
  key.intensity = 1.6;
  key.diffuse = new Color3(1, 0.93, 0.82);
  const rim = new DirectionalLight("rank-rim", new Vector3(0.6, -0.2, 0.8), scene);
  rim.intensity = 0.9;
  rim.diffuse = new Color3(0.75, 0.85, 1);
  return { engine, scene, camera };
}

function openEngine(canvas: HTMLCanvasElement): Engine {
  const { Instances } = EngineStore;
  const known = Instances.length;
  try {
    return new Engine(canvas, true, { alpha: true, stencil: false, preserveDrawingBuffer: false }, false);
  } catch (refusal) {
    Instances.length = known; // the failed engine has already added itself to the list
    throw refusal;
  }
}
