/** Light that comes from the whole sky: a cube of three colours, until the sky's own light file has come. */
import { Constants } from "@babylonjs/core/Engines/constants";
import type { BaseTexture } from "@babylonjs/core/Materials/Textures/baseTexture";
import { RawCubeTexture } from "@babylonjs/core/Materials/Textures/rawCubeTexture";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { SphericalHarmonics, SphericalPolynomial } from "@babylonjs/core/Maths/sphericalPolynomial";
import type { Scene } from "@babylonjs/core/scene";
import { smoothstep } from "#shared/random/noise";
import type { SkyGradient, ThemeLook } from "./map-themes";
import { mapRgb, type Rgb } from "./rgb";

/** Pixels a side of each face. */
const ENV_CUBE_SIZE = 32;
const GEAR_ENV_SIZE = 16;
const GEAR_ENV_COLORS = {
  zenith: [0.5, 0.6, 0.78],
  horizon: [0.92, 0.9, 0.86],
  ground: [0.4, 0.36, 0.3],
} satisfies Omit<SkyGradient, "intensity">;
/** Share of the sun that the ground throws back. */
const SUN_BOUNCE = 0.2;

type ColorAt = (elevation: number) => Rgb;

/** `elevation`: sine of the height above the horizon, -1 to 1. */
function skyGradientColor(sky: Omit<SkyGradient, "intensity">, elevation: number): Rgb {
  return gradientColor(sky, elevation, 0.8, 0.25);
}

function gradientColor(
  { zenith, horizon, ground }: Omit<SkyGradient, "intensity">,
  elevation: number,
  full: number,
  fullBelow: number,
): Rgb {
  const end = elevation >= 0 ? zenith : ground;
  const t = smoothstep(0, 1, elevation >= 0 ? elevation / full : -elevation / fullBelow);
  return mapRgb(horizon, (part, i) => part + (end[i] - part) * t);
}

/** A high sun makes the ground shine, too; never darker than the land's own ground colour. */
export function environmentGroundColor(
  { ground }: SkyGradient,
  { color, intensity, dir }: ThemeLook["sun"],
  environmentIntensity: number,
): Rgb {
  const height = Math.max(0, -dir[1] / (Math.hypot(...dir) || 1));
  const bounce = environmentIntensity > 0 ? (SUN_BOUNCE * intensity * height) / environmentIntensity : 0;
  return mapRgb(ground, (part, i) => Math.min(1, Math.max(part, bounce * color[i])));
}

export function buildEnvironmentCube(scene: Scene, gradient: SkyGradient): BaseTexture {
  const color: ColorAt = (elevation) => skyGradientColor(gradient, elevation);
  const cube = gradientCube(scene, "mapEnv", ENV_CUBE_SIZE, color);
  cube.sphericalPolynomial = skyGradientHarmonics(color);
  return cube;
}

function gearEnvironmentColor(elevation: number): Rgb {
  return gradientColor(GEAR_ENV_COLORS, elevation, 0.9, 0.3);
}

/** Reflections for weapons and armour, the same in every land. They shed no light of their own. */
export function createGearEnvironment(scene: Scene): BaseTexture {
  const cube = gradientCube(scene, "gearEnv", GEAR_ENV_SIZE, gearEnvironmentColor);
  cube.sphericalPolynomial = new SphericalPolynomial();
  cube.clone = () => cube; // else each cloned material would clone it, and compute its light again
  return cube;
}

export function gearEnvironmentIntensity({ sun }: ThemeLook): number {
  return Math.min(2.2, Math.max(1.2, 0.6 + 0.9 * sun.intensity));
}

function gradientCube(scene: Scene, name: string, size: number, color: ColorAt): RawCubeTexture {
  const cube = new RawCubeTexture(
    scene,
    skyGradientFaces(size, color),
    size,
    Constants.TEXTUREFORMAT_RGBA,
    Constants.TEXTURETYPE_UNSIGNED_BYTE,
    true,
    false,
    Texture.TRILINEAR_SAMPLINGMODE,
  );
  cube.name = name;
  cube.gammaSpace = false;
  return cube;
}

/** In the engine's order: +x, -x, +y, -y, +z, -z. The four sides are the same. */
function skyGradientFaces(size: number, color: ColorAt): Uint8Array[] {
  const face = (height: (u: number, v: number) => number): Uint8Array => {
    const bytes = new Uint8Array(size * size * 4);
    for (let i = 0; i < size * size; i++) {
      const u = (((i % size) + 0.5) / size) * 2 - 1;
      const v = ((Math.floor(i / size) + 0.5) / size) * 2 - 1;
      const elevation = height(u, v) / Math.hypot(u, v, 1);
      bytes.set(
        color(elevation).map((part) => Math.round(Math.min(1, part) * 255)),
        i * 4,
      );
      bytes[i * 4 + 3] = 255;
    }
    return bytes;
  };
  const side = face((_, v) => -v);
  return [side, side, face(() => 1), face(() => -1), side, side];
}

function skyGradientHarmonics(color: ColorAt): SphericalPolynomial {
  const [bands, azimuths] = [48, 12];
  const harmonics = new SphericalHarmonics();
  for (let band = 0; band < bands; band++) {
    const y = -1 + (2 * (band + 0.5)) / bands;
    const ring = Math.sqrt(Math.max(0, 1 - y * y));
    const light = new Color3(...color(y));
    for (let i = 0; i < azimuths; i++) {
      const angle = ((i + 0.5) / azimuths) * Math.PI * 2;
      const direction = new Vector3(Math.cos(angle) * ring, y, Math.sin(angle) * ring);
      harmonics.addLight(direction, light, (4 * Math.PI) / (bands * azimuths));
    }
  }
  harmonics.convertIncidentRadianceToIrradiance();
  harmonics.convertIrradianceToLambertianRadiance();
  return SphericalPolynomial.FromHarmonics(harmonics);
}
