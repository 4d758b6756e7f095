/** What each graphics quality switches on. */
import type { Quality } from "#shared/protocol/words";

export type MaterialSet = "legacy" | "pbr";

/** Fixed when the world is built: a change needs a reload, except for the ground's normals and anisotropy. */
export interface WorldPreset {
  materials: MaterialSet;
  environment: boolean;
  shadows: {
    kind: "single" | "cascaded";
    mapSize: number;
    cascades: number;
    filter: "low" | "medium" | "high";
    /** Characters receive shadows. */
    onCharacters: boolean;
    /** World meshes cast shadows, not only the parts of placed models. */
    world: boolean;
    /** Metres. */
    range: number;
  };
  rim: boolean;
  groundNormals: boolean;
  anisotropy: number;
  wind: boolean;
}

/** Follows every change of the quality at once. */
export interface PostPreset {
  pipeline: boolean;
  fxaa: boolean;
  msaa: number;
  bloom: boolean;
  vignette: boolean;
  sharpen: number;
  ssao: { ratio: number; blurRatio: number; samples: number; strength: number; radius: number } | null;
}

export interface GraphicsPreset {
  world: WorldPreset;
  post: PostPreset;
}

const GRAPHICS_PRESETS: Readonly<Record<Quality, GraphicsPreset>> = {
  low: {
    world: {
      materials: "legacy",
      environment: false,
      shadows: {
        kind: "single",
        mapSize: 1024,
        cascades: 1,
        filter: "low",
        onCharacters: false,
        world: false,
        range: 70,
      },
      rim: false,
      groundNormals: false,
      anisotropy: 1,
      wind: false,
    },
    post: { pipeline: false, fxaa: false, msaa: 1, bloom: false, vignette: false, sharpen: 0, ssao: null },
  },
  high: {
    world: {
      materials: "pbr",
      environment: true,
      shadows: {
        kind: "single",
        mapSize: 2048,
        cascades: 1,
        filter: "medium",
        onCharacters: true,
        world: true,
        range: 70,
      },
      rim: true,
      groundNormals: true,
      anisotropy: 4,
      wind: true,
    },
    post: { pipeline: true, fxaa: true, msaa: 1, bloom: true, vignette: true, sharpen: 0, ssao: null },
  },
  ultra: {
    world: {
      materials: "pbr",
      environment: true,
      shadows: {
        kind: "cascaded",
        mapSize: 2048,
        cascades: 3,
        filter: "high",
        onCharacters: true,
        world: true,
        range: 110,
      },
      rim: true,
      groundNormals: true,
      anisotropy: 8,
      wind: true,
    },
    post: {
      pipeline: true,
      fxaa: true,
      msaa: 4,
      bloom: true,
      vignette: true,
      sharpen: 0.18,
      ssao: { ratio: 0.5, blurRatio: 0.5, samples: 12, strength: 0.9, radius: 1.4 },
    },
  },
};

export function graphicsPreset(quality: Quality): GraphicsPreset {
  return GRAPHICS_PRESETS[quality];
}
