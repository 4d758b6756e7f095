/** The coats (colours) that a horse can have. Their ids come from the server and from item looks. */

export interface CoatLook {
  /** Model key. */
  model: string;
  tex: string;
  /** Colour of the coat's button in the mount panel. */
  swatch: string;
  /** The horse glows. */
  ember: boolean;
}

const BROWN: CoatLook = { model: "horse", tex: "horse1_c1", swatch: "#6a4229", ember: false };

const COAT_LOOKS: ReadonlyMap<string, CoatLook> = new Map<string, CoatLook>([
  ["brown", BROWN],
  ["black", { model: "horse", tex: "horse1_c2", swatch: "#3b3734", ember: false }],
  ["red", { model: "horse", tex: "horse1_c3", swatch: "#7b3322", ember: false }],
  ["white", { model: "horse", tex: "horse1_c4", swatch: "#d9d3c6", ember: false }],
  ["altin", { model: "horse2", tex: "horse2_c1", swatch: "#d8c39a", ember: false }],
  ["altin_yagiz", { model: "horse2", tex: "horse2_c2", swatch: "#4a4038", ember: false }],
  ["gumus", { model: "horse2", tex: "horse2_c3", swatch: "#b9bcc0", ember: false }],
  ["kizil_kara", { model: "horse3", tex: "horse3_c1", swatch: "#5a5250", ember: false }],
  ["kizil_ak", { model: "horse3", tex: "horse3_c2", swatch: "#d4b98a", ember: false }],
  ["kor", { model: "horse3", tex: "horse3_kor", swatch: "#8a3212", ember: true }],
]);

/** Returns the brown coat for an unknown id. */
export function coatLook(coat: string): CoatLook {
  return COAT_LOOKS.get(coat) ?? BROWN;
}

/** The coat's colour for the interface, as "#rrggbb". */
export function coatSwatch(coat: string): string {
  return coatLook(coat).swatch;
}

/** Only for coats that aren't already contained in the horse's model file. */
export function coatTexturePath(look: CoatLook, low: boolean): string {
  return `/assets/vip-horses/${look.tex}${low ? "_low" : ""}.jpg`;
}
