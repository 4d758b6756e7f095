/**
 * The camera that follows the own character: the right mouse button turns it, the wheel zooms. It keeps a larger
 * distance from a rider, and rises by itself where a hill would hide the character.
 */
import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import type { ArcRotateCameraPointersInput } from "@babylonjs/core/Cameras/Inputs/arcRotateCameraPointersInput";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { Scene } from "@babylonjs/core/scene";
import { CameraShake } from "./camera-shake";

export interface FollowCamera {
  readonly camera: ArcRotateCamera;
  readonly shake: CameraShake;
  setMounted(on: boolean): void;
  setFeel(feel: CameraFeel): void;
  /** `dt`: seconds. `snap`: jumps to the character instead of gliding. */
  follow(x: number, z: number, dt: number, snap?: boolean): void;
}

export interface CameraFeel {
  sens: number;
  invertY: boolean;
  maxZoom: number;
}

export interface CameraGround {
  height(x: number, z: number): number;
  /** If false, the ground is flat, and the camera needn't look for hills. */
  hasTerrain(): boolean;
}

const START = { alpha: -Math.PI / 2, beta: 1.05, radius: 10 };
/** Default for the farthest zoom, metres. The player's setting can change it to 10 to 30. */
const CAMERA_MAX_RADIUS = 15;
const ZOOM = { min: 4, max: CAMERA_MAX_RADIUS };
const TILT = { min: 0.3, max: 1.42 };
const EYE_HEIGHT = 1.2;
/** While riding, the camera's target is this much higher, and both zoom limits are this much larger, metres. */
const MOUNTED_CAMERA = { lift: 0.75, back: 2.2 };
const DRAG_PIXELS = 500;
/** Speed at which the camera sinks again behind a hill, radians per second. */
const RELAX_SPEED = 0.6;

export function createFollowCamera(scene: Scene, canvas: HTMLCanvasElement, ground: CameraGround): FollowCamera {
  const camera = new ArcRotateCamera(
    "follow",
    START.alpha,
    START.beta,
    START.radius,
    new Vector3(0, EYE_HEIGHT, 0),
    scene,
  );
  camera.lowerRadiusLimit = ZOOM.min;
  camera.upperRadiusLimit = ZOOM.max;
  camera.lowerBetaLimit = TILT.min;
  camera.upperBetaLimit = TILT.max;
  camera.wheelDeltaPercentage = 0.01;
  camera.panningSensibility = 0;
  camera.angularSensibilityX = camera.angularSensibilityY = DRAG_PIXELS;
  camera.inertia = 0.6;
  camera.minZ = 0.2;
  camera.maxZ = 600;
  camera.inputs.removeByType("ArcRotateCameraKeyboardMoveInput");
  const pointers = camera.inputs.attached.pointers as ArcRotateCameraPointersInput;
  pointers.buttons = [2];
  camera.attachControl();
  pointers.detachControl();
  pointers.attachControl(true); // else the engine gives the keys to the canvas while the player is typing
  // By default, the engine pans with the right button.
  camera.movement.input.inputMap = [
    { source: "pointer", button: 2, interaction: "rotate" },
    { source: "wheel", interaction: "zoom" },
  ];
  canvas.addEventListener("contextmenu", (event) => event.preventDefault());

  const shake = new CameraShake();
  const smoothed = camera.target.clone();
  let maxZoom = ZOOM.max;
  let mounted = false;
  /** Blends between the two camera distances: 0 on foot, 1 while riding. */
  let ride = 0;
  /** How far hills raise the camera above the tilt that the player chose, radians. */
  let lift = 0;

  const limitZoom = () => {
    camera.lowerRadiusLimit = ZOOM.min + ride * MOUNTED_CAMERA.back;
    camera.upperRadiusLimit = maxZoom + ride * MOUNTED_CAMERA.back;
  };

  const blendRide = (dt: number) => {
    const goal = mounted ? 1 : 0;
    if (ride === goal) return;
    const blended = ride + (goal - ride) * Math.min(1, 4 * dt);
    const next = Math.abs(goal - blended) < 0.002 ? goal : blended;
    const step = (next - ride) * MOUNTED_CAMERA.back;
    ride = next;
    limitZoom();
    camera.radius += step;
  };

  const clearHills = (dt: number) => {
    const chosen = Math.min(TILT.max, camera.beta + lift); // limited, else dragging against a hill would add up
    const lowest = camera.lowerBetaLimit ?? 0.1;
    const need = chosen - terrainSafeBeta(camera.target, camera.alpha, chosen, camera.radius, ground.height, lowest);
    lift = need >= lift ? need : Math.max(need, lift - RELAX_SPEED * dt);
    camera.beta = chosen - lift;
  };

  return {
    camera,
    shake,
    setMounted(on) {
      mounted = on;
    },
    setFeel({ sens, invertY, maxZoom: farthest }) {
      const speed = cameraDragSpeed(sens, invertY);
      camera.angularSensibilityX = speed.x;
      camera.angularSensibilityY = speed.y;
      maxZoom = Math.max(ZOOM.min + 1, farthest);
      limitZoom();
      camera.radius = Math.min(camera.radius, maxZoom + ride * MOUNTED_CAMERA.back);
    },
    follow(x, z, dt, snap = false) {
      const k = snap ? 1 : Math.min(1, 12 * dt);
      blendRide(dt);
      smoothed.x += (x - smoothed.x) * k;
      smoothed.z += (z - smoothed.z) * k;
      smoothed.y += (EYE_HEIGHT + ride * MOUNTED_CAMERA.lift + ground.height(x, z) - smoothed.y) * k;
      const offset = shake.update(performance.now());
      camera.target.set(smoothed.x + offset.x, smoothed.y + offset.y, smoothed.z + offset.z);
      if (ground.hasTerrain()) clearHills(dt);
    },
  };
}

/** Converts the player's setting to pixels per radian. The engine divides by this value, so a smaller one is faster. */
export function cameraDragSpeed(sens: number, invertY: boolean): { x: number; y: number } {
  const x = DRAG_PIXELS / Math.min(4, Math.max(0.1, sens || 1));
  return { x, y: invertY ? -x : x };
}

const SIGHT_POINTS = 8;
const CLEARANCE = 0.6;

/** Raises the camera, by lowering its `beta`, until no hill stands between it and the character. */
export function terrainSafeBeta(
  target: Readonly<{ x: number; y: number; z: number }>,
  alpha: number,
  beta: number,
  radius: number,
  height: (x: number, z: number) => number,
  lowest: number,
): number {
  let safe = beta;
  for (let tries = 0; tries < 40 && safe > lowest; tries++) {
    if (isSightClear(target, alpha, safe, radius, height)) break;
    safe = Math.max(lowest, safe - 0.03);
  }
  return safe;
}

function isSightClear(
  target: Readonly<{ x: number; y: number; z: number }>,
  alpha: number,
  beta: number,
  radius: number,
  height: (x: number, z: number) => number,
): boolean {
  const dx = Math.cos(alpha) * Math.sin(beta);
  const dy = Math.cos(beta);
  const dz = Math.sin(alpha) * Math.sin(beta);
  for (let i = 1; i <= SIGHT_POINTS; i++) {
    const d = radius * (0.3 + (0.7 * i) / SIGHT_POINTS);
    if (target.y + dy * d < height(target.x + dx * d, target.z + dz * d) + CLEARANCE) return false;
  }
  return true;
}
