/** The look of each land: ground, light, air, grade and sky. The server names the land, this table says the rest. */
import { ownEntry } from "#shared/own-entry";
import type { BiomeId } from "#shared/protocol/words";
import {
  ambientLayer,
  ENVPACK_GROUNDS,
  envpackLayer,
  type GroundLayer,
  havenLayer,
} from "#world/materials/texture-sets";
import type { AmbientKey } from "#world/particles/ambient-particles";
import type { Rgb } from "./rgb";

/** Colours of the sky by height, for the light that comes from everywhere. */
export interface SkyGradient {
  zenith: Rgb;
  horizon: Rgb;
  ground: Rgb;
  intensity: number;
}

export interface ThemeLook {
  ambient: AmbientKey;
  /** Light on the edges of characters. */
  rim: { color: Rgb; strength: number };
  ground: GroundLayer;
  field: GroundLayer;
  road: GroundLayer;
  town: GroundLayer;
  /** Roughness of the ground, and of roads and the plaza. */
  surface: { roughness: number; paved: number };
  /** `dir`: the way the light travels. */
  sun: { color: Rgb; intensity: number; dir: Rgb };
  hemi: { intensity: number; ground: Rgb };
  env: SkyGradient;
  /** `mute`: how grey the server's sky and fog colours become; `density`: factor on its fog. */
  fog: { mute: number; density: number };
  /** Strength of the cloud shadows. */
  clouds: number;
  /** `saturation` in whole per cent, 0 for unchanged. */
  grade: { exposure: number; contrast: number; saturation: number; vignette: number };
  /** Hues in degrees, densities 0 to 100. */
  split: { shadowsHue: number; shadowsDensity: number; highlightsHue: number; highlightsDensity: number };
  bloom: { weight: number; threshold: number };
  /** Treatment of props without a texture. */
  props: { saturation: number; value: number; fill: number };
  real: RealLook;
}

/** The photographic set; every theme has one. */
export interface RealLook {
  hdr: string;
  dome: string;
  domeLow: string;
  /** Place of the sun in the image, 0 to 1 of its width. */
  sunU: number;
  /** Opacity of the fog colour over the whole sky. */
  tint: number;
  /** Degrees above the horizon; 4.7 when absent. */
  skyHaze?: number;
  envIntensity: number;
  fog: Rgb;
  fogDensity: number;
  /** `count` on a map of 200 m. */
  patches: readonly { layer: GroundLayer; count: number; radius: readonly [min: number, max: number] }[];
  boss: GroundLayer;
  /** The usual grass when absent; null for none. */
  grass?: { tint?: Rgb; density?: number } | null;
  /** Values that `themeVariant` uses instead on low quality. */
  low?: Partial<Omit<ThemeLook, "real" | "fog">> & { fog?: Rgb };
}

/** Factors on light and colour with physically based materials; with standard ones all are 1. */
export const PBR_MULTIPLIERS = {
  sun: 1.7,
  hemi: 0.3,
  env: 0.75,
  albedo: 1.25,
  fog: 0.7,
  exposure: 0.85,
  bloomThreshold: 1.15,
  fire: 8,
  bossLight: 30,
} as const;

const OVA: ThemeLook = {
  ambient: "pollen",
  rim: { color: [0.75, 0.85, 1], strength: 0.12 },
  ground: havenLayer("leafy_grass", 3.2, [0.72, 0.9, 0.52]),
  field: havenLayer("leafy_grass", 4.3, [0.68, 0.87, 0.48]),
  road: havenLayer("rocky_trail_02", 4, [0.84, 0.84, 0.86]),
  town: havenLayer("cobblestone_floor_05", 3.2),
  surface: { roughness: 1, paved: 0.85 },
  sun: { color: [1, 0.94, 0.84], intensity: 1.75, dir: [-0.505, -0.743, -0.439] },
  hemi: { intensity: 0.6, ground: [0.32, 0.3, 0.25] },
  env: { zenith: [0.4, 0.56, 0.86], horizon: [0.84, 0.88, 0.92], ground: [0.3, 0.3, 0.2], intensity: 1 },
  fog: { mute: 0.4, density: 1 },
  clouds: 0.5,
  grade: { exposure: 1.22, contrast: 1.1, saturation: 2, vignette: 0.24 },
  split: { shadowsHue: 215, shadowsDensity: 8, highlightsHue: 42, highlightsDensity: 6 },
  bloom: { weight: 0.1, threshold: 0.98 },
  props: { saturation: 0.78, value: 0.92, fill: 1 },
  real: {
    ...skySet("kloofendal_48d_partly_cloudy_puresky"),
    sunU: 0.5947,
    tint: 0.06,
    envIntensity: 1.15,
    fog: [0.73, 0.79, 0.86],
    fogDensity: 0.6,
    patches: [
      { layer: havenLayer("forrest_ground_01", 4), count: 26, radius: [4, 9] },
      { layer: havenLayer("aerial_rocks_02", 5, [0.95, 0.95, 0.92]), count: 9, radius: [3, 6] },
    ],
    boss: havenLayer("forrest_ground_01", 3.4, [0.62, 0.56, 0.52]),
  },
};

const SONBAHAR: ThemeLook = {
  ambient: "leaves",
  rim: { color: [1, 0.78, 0.56], strength: 0.14 },
  ground: havenLayer("forest_floor", 3.4, [0.86, 0.78, 0.7]),
  field: havenLayer("leaves_forest_ground", 3.6, [0.82, 0.72, 0.64]),
  road: havenLayer("rocky_trail_02", 4, [0.86, 0.8, 0.74]),
  town: havenLayer("forest_ground_04", 3.2, [0.95, 0.9, 0.84]),
  surface: { roughness: 1, paved: 0.9 },
  sun: { color: [1, 0.85, 0.66], intensity: 1.65, dir: sunDirection(33) },
  hemi: { intensity: 0.6, ground: [0.38, 0.29, 0.22] },
  env: { zenith: [0.46, 0.44, 0.62], horizon: [1, 0.7, 0.48], ground: [0.36, 0.22, 0.14], intensity: 0.9 },
  fog: { mute: 0.35, density: 1.1 },
  clouds: 0.42,
  grade: { exposure: 1.18, contrast: 1.12, saturation: -2, vignette: 0.28 },
  split: { shadowsHue: 230, shadowsDensity: 10, highlightsHue: 32, highlightsDensity: 12 },
  bloom: { weight: 0.12, threshold: 0.95 },
  props: { saturation: 0.8, value: 0.92, fill: 1 },
  real: {
    ...skySet("drackenstein_quarry_puresky"),
    sunU: 0.609,
    tint: 0.04,
    envIntensity: 1.1,
    fog: [0.74, 0.68, 0.6],
    fogDensity: 0.45,
    grass: { tint: [1.32, 0.66, 0.28], density: 0.5 },
    patches: [
      { layer: havenLayer("dry_decay_leaves", 3.2, [0.95, 0.85, 0.78]), count: 26, radius: [4, 9] },
      { layer: havenLayer("forest_ground_04", 3.4), count: 10, radius: [3, 6] },
      { layer: havenLayer("rocky_trail_02", 4, [0.9, 0.86, 0.8]), count: 6, radius: [3, 5] },
    ],
    boss: havenLayer("dry_decay_leaves", 3, [0.62, 0.5, 0.46]),
  },
};

const VADI: ThemeLook = {
  ambient: "ash",
  rim: { color: [0.62, 0.7, 1], strength: 0.26 },
  ground: havenLayer("forest_ground_04", 3.4, [0.78, 0.76, 0.8]),
  field: havenLayer("rock_ground", 4, [0.8, 0.78, 0.84]),
  road: havenLayer("grey_stone_path", 3.5, [0.82, 0.8, 0.84]),
  town: havenLayer("forest_ground_04", 3.2, [0.86, 0.84, 0.86]),
  surface: { roughness: 1, paved: 0.9 },
  sun: { color: [0.78, 0.8, 0.95], intensity: 1.15, dir: sunDirection(30) },
  hemi: { intensity: 0.55, ground: [0.24, 0.23, 0.28] },
  env: { zenith: [0.2, 0.24, 0.42], horizon: [0.42, 0.42, 0.56], ground: [0.16, 0.15, 0.2], intensity: 0.85 },
  fog: { mute: 0.3, density: 1 },
  clouds: 0.3,
  grade: { exposure: 1.2, contrast: 1.1, saturation: -20, vignette: 0.4 },
  split: { shadowsHue: 235, shadowsDensity: 14, highlightsHue: 200, highlightsDensity: 5 },
  bloom: { weight: 0.14, threshold: 0.92 },
  props: { saturation: 0.7, value: 0.9, fill: 0.6 },
  real: {
    ...skySet("kloppenheim_01_puresky"),
    sunU: 0.615,
    tint: 0.12,
    skyHaze: 13,
    envIntensity: 0.95,
    fog: [0.5, 0.5, 0.56],
    fogDensity: 0.62,
    grass: { tint: [0.9, 0.55, 0.38], density: 0.3 },
    patches: [
      { layer: havenLayer("gray_rocks", 3, [0.82, 0.8, 0.84]), count: 14, radius: [3, 7] },
      { layer: havenLayer("forest_ground_04", 3.4, [0.62, 0.6, 0.64]), count: 14, radius: [4, 8] },
      { layer: havenLayer("rock_ground", 3.2, [0.62, 0.6, 0.66]), count: 10, radius: [3, 6] },
      { layer: envpackLayer(ENVPACK_GROUNDS.groundA, 3.6, [0.58, 0.57, 0.6]), count: 8, radius: [4, 8] },
    ],
    boss: havenLayer("gray_rocks", 3, [0.5, 0.48, 0.55]),
  },
};

const COL: ThemeLook = {
  ambient: "sand",
  rim: { color: [1, 0.92, 0.75], strength: 0.12 },
  ground: havenLayer("gravelly_sand", 4, [1, 0.94, 0.86]),
  field: havenLayer("gravelly_sand", 5, [1.1, 1.02, 0.9]),
  road: havenLayer("dry_ground_rocks", 4, [0.95, 0.9, 0.84]),
  town: havenLayer("dry_ground_01", 3.2, [1, 0.88, 0.74]),
  surface: { roughness: 1, paved: 0.9 },
  sun: { color: [1, 0.93, 0.82], intensity: 1.95, dir: sunDirection(52) },
  hemi: { intensity: 0.65, ground: [0.48, 0.4, 0.3] },
  env: { zenith: [0.46, 0.6, 0.86], horizon: [1, 0.92, 0.74], ground: [0.6, 0.48, 0.3], intensity: 1.05 },
  fog: { mute: 0.3, density: 1.1 },
  clouds: 0.3,
  grade: { exposure: 1.16, contrast: 1.1, saturation: 0, vignette: 0.22 },
  split: { shadowsHue: 225, shadowsDensity: 12, highlightsHue: 45, highlightsDensity: 12 },
  bloom: { weight: 0.1, threshold: 0.97 },
  props: { saturation: 0.8, value: 0.95, fill: 1.5 },
  real: {
    ...skySet("kloofendal_43d_clear_puresky"),
    sunU: 0.6,
    tint: 0.05,
    envIntensity: 1.1,
    fog: [0.86, 0.8, 0.7],
    fogDensity: 0.5,
    grass: { tint: [1.15, 0.74, 0.4], density: 0.12 },
    patches: [
      { layer: havenLayer("mud_cracked_dry_03", 3.5, [0.95, 0.88, 0.78]), count: 18, radius: [4, 9] },
      { layer: havenLayer("dry_ground_rocks", 4, [0.95, 0.9, 0.84]), count: 12, radius: [3, 7] },
      { layer: envpackLayer(ENVPACK_GROUNDS.sand, 5, [0.9, 0.84, 0.78]), count: 8, radius: [8, 14] },
    ],
    boss: havenLayer("dry_ground_rocks", 3.5, [0.62, 0.55, 0.48]),
  },
};

const BUZ: ThemeLook = {
  ambient: "snow",
  rim: { color: [0.8, 0.9, 1], strength: 0.16 },
  ground: havenLayer("snow_02", 4, [0.98, 1, 1.04]),
  field: havenLayer("snow_02", 5.5, [0.92, 0.95, 1.02]),
  road: havenLayer("snow_03", 3.5, [0.9, 0.92, 0.97]),
  town: havenLayer("snow_02", 2.6, [0.84, 0.87, 0.93]),
  surface: { roughness: 0.55, paved: 0.45 },
  sun: { color: [0.94, 0.96, 1], intensity: 1.55, dir: sunDirection(38) },
  hemi: { intensity: 0.65, ground: [0.5, 0.53, 0.58] },
  env: { zenith: [0.52, 0.66, 0.9], horizon: [0.9, 0.94, 1], ground: [0.56, 0.63, 0.72], intensity: 1 },
  fog: { mute: 0.35, density: 1.1 },
  clouds: 0.4,
  grade: { exposure: 1.2, contrast: 1.08, saturation: -8, vignette: 0.24 },
  split: { shadowsHue: 212, shadowsDensity: 18, highlightsHue: 50, highlightsDensity: 6 },
  bloom: { weight: 0.1, threshold: 0.97 },
  props: { saturation: 0.78, value: 0.95, fill: 1.2 },
  real: {
    ...skySet("kloofendal_48d_partly_cloudy_puresky"),
    hdr: skySet("snow_field_puresky").hdr,
    sunU: 0.607,
    tint: 0.14,
    skyHaze: 7,
    envIntensity: 1,
    fog: [0.8, 0.84, 0.9],
    fogDensity: 0.6,
    grass: null,
    patches: [
      { layer: havenLayer("snow_03", 3.5, [0.95, 0.97, 1]), count: 22, radius: [4, 9] },
      { layer: havenLayer("rock_ground", 4, [0.78, 0.8, 0.86]), count: 8, radius: [3, 6] },
    ],
    boss: havenLayer("snow_03", 3, [0.7, 0.74, 0.82]),
  },
};

const ATES: ThemeLook = {
  ambient: "ashEmbers",
  rim: { color: [1, 0.5, 0.25], strength: 0.3 },
  ground: ambientLayer("Lava004", 8, [1, 1, 1], { normal: true, emission: true }),
  field: havenLayer("burned_ground_01", 4, [0.72, 0.62, 0.58]),
  road: havenLayer("dark_rock", 3.5, [0.9, 0.8, 0.74]),
  town: havenLayer("volcanic_rock_tiles", 2.8, [0.95, 0.86, 0.8]),
  surface: { roughness: 0.55, paved: 0.7 },
  sun: { color: [1, 0.6, 0.38], intensity: 1.45, dir: sunDirection(29) },
  hemi: { intensity: 0.5, ground: [0.4, 0.18, 0.1] },
  env: { zenith: [0.3, 0.14, 0.12], horizon: [0.9, 0.4, 0.2], ground: [0.5, 0.18, 0.08], intensity: 0.85 },
  fog: { mute: 0.2, density: 1 },
  clouds: 0.35,
  grade: { exposure: 1.18, contrast: 1.1, saturation: -5, vignette: 0.38 },
  split: { shadowsHue: 275, shadowsDensity: 12, highlightsHue: 22, highlightsDensity: 18 },
  bloom: { weight: 0.35, threshold: 0.8 },
  props: { saturation: 0.8, value: 0.9, fill: 0.6 },
  real: {
    ...skySet("belfast_sunset_puresky"),
    sunU: 0.639,
    tint: 0.4,
    envIntensity: 0.9,
    fog: [0.46, 0.27, 0.2],
    fogDensity: 0.75,
    grass: null,
    patches: [
      { layer: havenLayer("dark_rock", 3.5, [0.85, 0.75, 0.7]), count: 18, radius: [4, 9] },
      { layer: havenLayer("burned_ground_01", 4, [0.55, 0.48, 0.45]), count: 10, radius: [3, 6] },
      { layer: envpackLayer(ENVPACK_GROUNDS.rockGround, 4, [0.5, 0.42, 0.4]), count: 10, radius: [4, 8] },
    ],
    boss: havenLayer("dark_rock", 3, [0.5, 0.42, 0.4]),
    // standard materials have no sky light: the dark land needs brighter lamps
    low: {
      sun: { color: [1, 0.8, 0.64], intensity: 1.3, dir: sunDirection(29) },
      hemi: { intensity: 0.8, ground: [0.42, 0.36, 0.33] },
      grade: { exposure: 1.3, contrast: 1.06, saturation: -5, vignette: 0.3 },
      split: { shadowsHue: 275, shadowsDensity: 6, highlightsHue: 30, highlightsDensity: 6 },
      field: havenLayer("burned_ground_01", 4, [1, 0.92, 0.88]),
      road: havenLayer("dark_rock", 3.5, [1.1, 1.02, 0.98]),
      town: havenLayer("volcanic_rock_tiles", 2.8, [1.1, 1.04, 1]),
      fog: [0.42, 0.32, 0.27],
    },
  },
};

const TAPINAK: ThemeLook = {
  ambient: "motes",
  rim: { color: [0.7, 0.6, 1], strength: 0.5 },
  ground: havenLayer("monastery_stone_floor", 4, [0.66, 0.64, 0.74]),
  field: havenLayer("rock_ground", 4, [0.62, 0.6, 0.7]),
  road: havenLayer("grey_stone_path", 3.5, [0.7, 0.68, 0.78]),
  town: havenLayer("monastery_stone_floor", 3, [0.74, 0.72, 0.8]),
  surface: { roughness: 0.6, paved: 0.5 },
  sun: { color: [0.72, 0.72, 1], intensity: 0.98, dir: sunDirection(42) },
  hemi: { intensity: 0.85, ground: [0.32, 0.29, 0.42] },
  env: { zenith: [0.13, 0.11, 0.26], horizon: [0.32, 0.26, 0.52], ground: [0.12, 0.1, 0.18], intensity: 0.9 },
  fog: { mute: 0.2, density: 1 },
  clouds: 0,
  grade: { exposure: 1.42, contrast: 1.06, saturation: -20, vignette: 0.42 },
  split: { shadowsHue: 265, shadowsDensity: 18, highlightsHue: 210, highlightsDensity: 8 },
  bloom: { weight: 0.28, threshold: 0.8 },
  props: { saturation: 0.75, value: 0.9, fill: 0.5 },
  real: {
    ...skySet("kloppenheim_02_puresky"),
    sunU: 0.6,
    tint: 0.44,
    skyHaze: 40,
    envIntensity: 1.25,
    fog: [0.25, 0.225, 0.36],
    fogDensity: 0.55,
    grass: null,
    patches: [
      { layer: havenLayer("gray_rocks", 3, [0.62, 0.6, 0.7]), count: 16, radius: [3, 7] },
      { layer: havenLayer("rock_ground", 3.5, [0.5, 0.48, 0.56]), count: 10, radius: [4, 8] },
    ],
    boss: havenLayer("monastery_stone_floor", 3, [0.5, 0.46, 0.58]),
  },
};

const MAP_THEMES: Readonly<Record<BiomeId, ThemeLook>> = {
  ova: OVA,
  sonbahar: SONBAHAR,
  vadi: VADI,
  col: COL,
  buz: BUZ,
  ates: ATES,
  tapinak: TAPINAK,
};

/** The green land for an unknown biome. */
export function themeOf(biome: string): ThemeLook {
  return ownEntry(MAP_THEMES, biome) ?? OVA;
}

/** `low`: with standard materials. */
export function themeVariant(biome: string, low: boolean): ThemeLook {
  const look = themeOf(biome);
  if (!low || !look.real.low) return look;
  const { fog, ...changes } = look.real.low;
  return { ...look, ...changes, real: { ...look.real, fog: fog ?? look.real.fog } };
}

/** Direction of the sunlight at these angles in degrees, rounded like the other numbers of the table. */
export function sunDirection(elevation: number, azimuth = 41): Rgb {
  const [up, around] = [(elevation * Math.PI) / 180, (azimuth * Math.PI) / 180];
  const round = (value: number): number => Math.round(value * 1000) / 1000;
  return [round(-Math.cos(up) * Math.cos(around)), round(-Math.sin(up)), round(-Math.cos(up) * Math.sin(around))];
}

/** Brightens the town's wall models, whose textures are far too dark, some even darker than the others. */
const TOWN_KIT_ALBEDO = {
  legacy: [2.2, 2.2, 2.2] as Rgb,
  pbr: [2.6, 2.6, 2.6] as Rgb,
  byMaterial: new Map<string, Rgb>([
    ["hl_WallMid", [6.6, 6.3, 5.8]],
    ["hl_Tower", [5.4, 5.4, 5.4]],
  ]),
};

export function townKitAlbedo(material: string, pbr: boolean): Rgb {
  const { legacy, pbr: plain, byMaterial } = TOWN_KIT_ALBEDO;
  return pbr ? (byMaterial.get(material) ?? plain) : legacy;
}

function skySet(name: string): Pick<RealLook, "dome" | "domeLow" | "hdr"> {
  const file = `/assets/polyhaven-sky/${name}`;
  return { dome: `${file}_2k.jpg`, domeLow: `${file}_1k.jpg`, hdr: `${file}.hdr` };
}
