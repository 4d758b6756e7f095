import { ramp } from "../kit/paint/palette";
import type { SkyLook } from "./panorama";

const MEADOW_SKY: SkyLook = {
  air: ramp("f8e6c4 dfe4d6 a6d0da 66aed2 3b83bd 2b62a2 244d88"),
  cloud: ramp("8795bd aab4cf d3d3da f3e6d2 fff8ea"),
  sun: { u: 0.5947, height: 48, glow: [1, 0.97, 0.86] },
  clouds: 15,
  seed: 4,
  light: { above: [0.24, 0.36, 0.6], horizon: [0.56, 0.56, 0.56], ground: [0.24, 0.2, 0.1], sun: [10, 7.6, 4.6] },
};

/** The snow land shows the meadow's sky, but takes its light from its own. */
const SNOW_LIGHT: SkyLook = {
  ...MEADOW_SKY,
  sun: { u: 0.607, height: 38, glow: [1, 1, 1] },
  light: { above: [0.26, 0.38, 0.66], horizon: [0.54, 0.6, 0.72], ground: [0.36, 0.42, 0.56], sun: [10, 7.4, 4.4] },
};

const AUTUMN_SKY: SkyLook = {
  air: ramp("ffdca4 f8c696 dfab9c ac98ac 7d82ac 59669a 414f80"),
  cloud: ramp("7d6484 aa858c dcaa90 f8d2a6 fff2d2"),
  sun: { u: 0.609, height: 33, glow: [1, 0.93, 0.74] },
  clouds: 13,
  seed: 21,
  light: { above: [0.3, 0.3, 0.46], horizon: [0.6, 0.5, 0.42], ground: [0.26, 0.17, 0.09], sun: [10, 6.8, 3.6] },
};

/** Dusk under a lid of cloud; only the rims still know where the sun went down. */
const VALLEY_SKY: SkyLook = {
  air: ramp("b89c98 9a8c9c 757698 545c86 3b456e 2a3256 1d2342"),
  cloud: ramp("343658 4b4c72 6e6b8c a4949e dcbea8"),
  sun: { u: 0.615, height: 30, glow: [0.92, 0.86, 0.84] },
  clouds: 24,
  seed: 31,
  light: { above: [0.22, 0.25, 0.46], horizon: [0.44, 0.43, 0.54], ground: [0.14, 0.13, 0.18], sun: [5, 4.6, 5] },
};

const DESERT_SKY: SkyLook = {
  air: ramp("fff0cc f6e0b0 cfdabc 8cc4c8 4aa0c6 2b7db2 1d5e96"),
  cloud: ramp("c0a49c dcc2ac f2dcbc fdf0d6 fffaec"),
  sun: { u: 0.6, height: 52, glow: [1, 0.97, 0.84] },
  clouds: 4,
  seed: 43,
  light: { above: [0.26, 0.38, 0.58], horizon: [0.62, 0.56, 0.46], ground: [0.4, 0.29, 0.17], sun: [11, 8.2, 4.8] },
};

const FIRE_SKY: SkyLook = {
  air: ramp("ffb45e f28040 c65034 8c3338 5c253a 3c1c36 26142c"),
  cloud: ramp("2c1728 50242f 8a383a d6673c ffba6a"),
  sun: { u: 0.639, height: 29, glow: [1, 0.8, 0.46] },
  clouds: 17,
  seed: 52,
  light: { above: [0.3, 0.17, 0.22], horizon: [0.54, 0.29, 0.19], ground: [0.34, 0.13, 0.05], sun: [4, 2, 0.9] },
};

/** What stands for the sun is a moon. */
const TEMPLE_SKY: SkyLook = {
  air: ramp("8a78b4 6a5fa6 4d468e 373274 27265e 1b1b4a 11123a"),
  cloud: ramp("2b2858 3f3a74 5c5698 9086c0 d0ccec"),
  sun: { u: 0.6, height: 42, glow: [0.88, 0.98, 1] },
  clouds: 8,
  stars: 420,
  seed: 64,
  light: { above: [0.2, 0.2, 0.44], horizon: [0.33, 0.3, 0.52], ground: [0.14, 0.12, 0.2], sun: [1.8, 2.2, 3] },
};

/** `picture`: painted sky in two sizes; `light`: the Radiance file. */
export interface Sky {
  name: string;
  look: SkyLook;
  picture: boolean;
  /** A small picture for lands that have no light of their own. */
  plain?: string;
}

export const SKIES: readonly Sky[] = [
  { name: "kloofendal_48d_partly_cloudy_puresky", look: MEADOW_SKY, picture: true, plain: "DaySkyHDRI072B" },
  { name: "snow_field_puresky", look: SNOW_LIGHT, picture: false },
  { name: "drackenstein_quarry_puresky", look: AUTUMN_SKY, picture: true },
  { name: "kloppenheim_01_puresky", look: VALLEY_SKY, picture: true, plain: "DaySkyHDRI069A" },
  { name: "kloofendal_43d_clear_puresky", look: DESERT_SKY, picture: true },
  { name: "belfast_sunset_puresky", look: FIRE_SKY, picture: true, plain: "EveningSkyHDRI049B" },
  { name: "kloppenheim_02_puresky", look: TEMPLE_SKY, picture: true, plain: "NightEnvironmentHDRI011" },
];
