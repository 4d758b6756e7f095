/**
 * The sky: a photo around the camera, repainted once so that it belongs to the land. Its sun stands where the light
 * comes from, haze rises from the horizon, and below it is nothing but fog. Each land keeps its hour: no night falls.
 */
import type { Camera } from "@babylonjs/core/Cameras/camera";
import { BackgroundMaterial } from "@babylonjs/core/Materials/Background/backgroundMaterial";
import { DynamicTexture } from "@babylonjs/core/Materials/Textures/dynamicTexture";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { CreateSphere } from "@babylonjs/core/Meshes/Builders/sphereBuilder";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import { assetUrl } from "#platform/asset-manifest";
import { fileTask } from "#platform/files/file-thread";
import type { MapTheme } from "#shared/protocol/catalogue/map-info";
import { desaturate, parseHexColor, type Rgb } from "./rgb";

/** The photographic sky of a land. */
export interface RealSky {
  url: string;
  tint: number;
  fog: Rgb;
  /** Radians. */
  turn: number;
  /** Degrees above the horizon. */
  haze?: number;
}

export interface SkyDome {
  readonly dome: { readonly mesh: AbstractMesh };
  dispose(): void;
}

/** How an image is repainted. Heights are shares of the image, from its top. */
interface SkyPaint {
  url: string;
  fog: Rgb;
  sky: Rgb;
  tint: number;
  hazeStart: number;
  /** Radians; null leaves the image as it is. */
  turn: number | null;
}

const SKY_FOLDER = "/assets/ambientcg-sky/";
const SKY_IMAGES: Readonly<Record<NonNullable<MapTheme["skyImage"]>, string>> = {
  gunduz: "DaySkyHDRI072B.jpg",
  bulutlu: "DaySkyHDRI069A.jpg",
  gunbatimi: "EveningSkyHDRI049B.jpg",
  gece: "NightEnvironmentHDRI011.jpg",
};
const SKY_TINT = 0.25;
const SKY_HAZE_START = 0.455;
const SKY_HORIZON = 0.5;
const DEFAULT_HAZE = 4.7;
/** Squeezes the clouds towards the horizon. */
const SKY_SQUEEZE = 2.3;
/** Metres across. */
const DOME_SIZE = 800;

/** `camera`: null to follow the active one. Returns null when the land has no image. */
export function buildSkyDome(
  scene: Scene,
  camera: Camera | null,
  theme: MapTheme,
  mute: number,
  real: RealSky | null,
): SkyDome | null {
  const paint = real ? realPaint(real) : plainPaint(theme, mute);
  if (!paint) return null;

  const node = new TransformNode("sky", scene);
  const mesh = CreateSphere("sky_mesh", { segments: 24, diameter: DOME_SIZE, sideOrientation: Mesh.BACKSIDE }, scene);
  mesh.parent = node;
  mesh.applyFog = false;
  mesh.isPickable = false;
  mesh.setEnabled(false);
  const material = new BackgroundMaterial("sky_material", scene);
  material.useEquirectangularFOV = true;
  material.opacityFresnel = false;
  mesh.material = material;

  fileTask("picture", assetUrl(paint.url), { largest: Number.POSITIVE_INFINITY })
    .then((image) => {
      // The dome may be gone, maybe with all of its land.
      if (!mesh.isDisposed()) {
        material.diffuseTexture = paintSky(scene, image, paint);
        mesh.setEnabled(true);
      }
      image.close();
    })
    .catch((error: unknown) => warnSkyOnce(paint.url, error));

  const follow = scene.onBeforeRenderObservable.add(() => {
    const eye = camera ?? scene.activeCamera;
    if (eye) node.position.copyFrom(eye.globalPosition);
  });
  return {
    dome: { mesh },
    dispose: () => {
      scene.onBeforeRenderObservable.remove(follow);
      node.dispose(false, true);
    },
  };
}

function realPaint({ url, tint, fog, turn, haze = DEFAULT_HAZE }: RealSky): SkyPaint {
  return { url, tint, fog, sky: fog, hazeStart: SKY_HORIZON - haze / 180, turn };
}

function plainPaint({ skyImage, sky, fog }: MapTheme, mute: number): SkyPaint | null {
  if (!skyImage) return null;
  if (!Object.hasOwn(SKY_IMAGES, skyImage)) {
    warnSkyOnce(skyImage, "");
    return null;
  }
  return {
    url: SKY_FOLDER + SKY_IMAGES[skyImage],
    tint: SKY_TINT,
    fog: desaturate(parseHexColor(fog), mute),
    sky: desaturate(parseHexColor(sky), mute),
    hazeStart: SKY_HAZE_START,
    turn: null,
  };
}

function paintSky(scene: Scene, image: ImageBitmap, paint: SkyPaint): Texture {
  const { width, height } = image;
  const shown = Math.ceil(SKY_HORIZON * height) + 1; // the last row is repeated below the horizon
  const texture = new DynamicTexture("skyTex", { width, height: shown }, scene, false); // needs no mipmaps
  texture.vScale = height / shown;
  texture.wrapU = texture.wrapV = Texture.CLAMP_ADDRESSMODE;
  const context = texture.getContext() as CanvasRenderingContext2D;
  if (paint.turn === null) context.drawImage(image, 0, 0);
  else drawTurnedSky(context, image, paint.turn);

  context.fillStyle = canvasColor(paint.sky, paint.tint);
  context.fillRect(0, 0, width, shown);
  const [top, horizon] = [paint.hazeStart * height, SKY_HORIZON * height];
  const haze = context.createLinearGradient(0, top, 0, horizon);
  haze.addColorStop(0, canvasColor(paint.fog, 0));
  haze.addColorStop(0.6, canvasColor(paint.fog, 0.55));
  haze.addColorStop(1, canvasColor(paint.fog, 1));
  context.fillStyle = haze;
  context.fillRect(0, top, width, horizon - top);
  context.fillStyle = canvasColor(paint.fog, 1);
  context.fillRect(0, horizon, width, shown - horizon);
  texture.update(false);
  context.canvas.width = 0; // frees it, as the GPU has its own copy
  return texture;
}

/** The upper half, row by row; what lies near the horizon is squeezed towards it. */
function drawTurnedSky(context: CanvasRenderingContext2D, image: ImageBitmap, turn: number): void {
  const { width, height } = image;
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  const turned = canvas.getContext("2d") as CanvasRenderingContext2D;
  // the sphere shows the image's left edge opposite to where the light file has it: half a turn more
  const share = turn / (Math.PI * 2) + 0.5;
  const shift = Math.round((share - Math.floor(share)) * width);
  turned.drawImage(image, -shift, 0);
  turned.drawImage(image, width - shift, 0);

  const half = height / 2;
  for (let row = 0; row < half; row++) {
    const from = (row / half) ** SKY_SQUEEZE * half;
    const to = ((row + 1) / half) ** SKY_SQUEEZE * half;
    context.drawImage(canvas, 0, from, width, Math.max(0.75, to - from), 0, row, width, 1);
  }
}

function canvasColor(color: Rgb, opacity: number): string {
  return `rgb(${color.map((part) => Math.round(part * 255)).join(" ")} / ${opacity})`;
}

let warned = false;

function warnSkyOnce(url: string, error: unknown): void {
  if (!warned) console.warn("Gökyüzü resmi yüklenemedi, düz gökyüzü rengi kullanılıyor:", url, error);
  warned = true;
}
