/** The stones of the seven lands, and what lies on them. A rock that stands in two lands takes the calmer of both. */

import type { CrustLook } from "../../kit/joinery/crust";
import { ramp } from "../../kit/paint/palette";

export const OCHRE = ramp("4a2826 8a4f34 c08a50 e2b878 f6dfb0");
export const MADDER = ramp("451b22 7c3029 ae5238 d5895c efbd8e");
export const CREAM = ramp("6b4434 ad7c52 d9ae77 f0d3a0 fdeec8");
export const WEATHERED = ramp("3a2f38 675753 978371 c2ab8b e6d6b6");
export const FIELDSTONE = ramp("3a333c 665c58 968877 c2b190 e6d6b2");
export const GRAVE = ramp("2c2b38 4c4b55 757269 a5a08a d3ccaa");
export const BASALT = ramp("17121c 29222d 443a45 695b62 9e8984");
export const FROST = ramp("35364f 5c6384 8b98b0 c2ccd2 f3f1e6");
export const MARBLE = ramp("3c3148 6c5a6c 9f8c8c cdbba6 efe2c6");

export const SNOW = ramp("8fa3c8 bccbe2 e2eaf2 fbfaf4");
export const SAND = ramp("8a5a3a c08a55 e3b97e f7dfae");
/** Of the dead valley; on snow it passes for old ice. */
export const DUST = ramp("4a4548 6e6866 938b83 b4ab9e");
export const ASH = ramp("2d2a30 4b464d 736c71 9c9497");
export const FOLIAGE = ramp("5a231c 96401f cb762c eab04c");
export const LICHEN = ramp("3d4036 6b6f52 a09f6c d8cd94");
export const VERDIGRIS = ramp("1d3a3c 38706a 6fa892 b5d3b0");
export const COPPER = ramp("3f1c18 7c3a24 b96b38 e2a862 fbe0a6");

/** Beds for the great rocks of the desert: mostly ochre, a band of madder, a thread of cream. */
export const desertBeds = (grain: number): CrustLook => ({
  beds: [OCHRE, MADDER, OCHRE, CREAM, OCHRE],
  grain,
  broken: 0.9,
  cover: { colours: SAND, amount: 0.05 },
});
export const snowy = (grain: number): CrustLook => ({
  beds: [FROST],
  grain,
  broken: 0.8,
  cover: { colours: SNOW, amount: 0.3 },
});
export const charred = (grain: number): CrustLook => ({ beds: [BASALT], grain, broken: 1, fire: 0.4 });
