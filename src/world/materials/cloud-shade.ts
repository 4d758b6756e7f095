/** The tiling texture of clouds whose shadows wander over the land. */
import { RawTexture } from "@babylonjs/core/Materials/Textures/rawTexture";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import type { Scene } from "@babylonjs/core/scene";
import { smoothstep } from "#shared/random/noise";
import { noiseField } from "#world/ground/value-noise";

const SIZE = 256;
/** The share of the land that lies under clouds. */
const COVERAGE = 0.45;
const textures = new WeakMap<Scene, Texture>();

/** One for each scene. */
export function cloudShadeTexture(scene: Scene): Texture {
  let texture = textures.get(scene);
  if (!texture) {
    const bytes = new Uint8Array(SIZE * SIZE * 4);
    cloudField().forEach((value, i) => {
      bytes.fill(Math.round(value * 255), i * 4, i * 4 + 3);
      bytes[i * 4 + 3] = 255;
    });
    texture = RawTexture.CreateRGBATexture(bytes, SIZE, SIZE, scene, true, false, Texture.TRILINEAR_SAMPLINGMODE);
    texture.name = "cloudShade";
    texture.wrapU = texture.wrapV = Texture.WRAP_ADDRESSMODE;
    texture.gammaSpace = false;
    textures.set(scene, texture);
  }
  return texture;
}

/** 0 is open sky, 1 the middle of a cloud. */
function cloudField(): Float32Array {
  const field = noiseField(SIZE, 41, [4, 8, 16, 32]);
  const edge = Float32Array.from(field).sort()[Math.floor((1 - COVERAGE) * field.length)]!;
  return field.map((value) => smoothstep(edge - 0.11, edge + 0.11, value));
}
