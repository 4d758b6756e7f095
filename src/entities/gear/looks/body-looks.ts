/** The models of player bodies. Armour isn't a separate mesh: each armour, robe or costume is a complete body. */
import type { ClassId } from "#shared/protocol/words";
import type { Rgb } from "#world/scene/rgb";
import { RARITY_SUFFIXES } from "./gear-styles";

export interface BodyLook {
  /** Model key. The portraits' file names contain it, too. */
  body: string;
  tint: Rgb | null;
  glow?: Rgb;
  aura?: readonly [Rgb, Rgb];
}

/** Makes a tint lighter: bodies keep more of their own colours than weapons do. */
export function softenTint([r, g, b]: Rgb, share = 0.55): Rgb {
  return [1 + (r - 1) * share, 1 + (g - 1) * share, 1 + (b - 1) * share];
}

/** `level`: part of the model key of warriors and assassins, who share these steps. */
const BODY_STEPS: readonly { step: number; level: number; tint: Rgb | null }[] = [
  { step: 1, level: 1, tint: null },
  { step: 10, level: 10, tint: null },
  { step: 20, level: 20, tint: null },
  { step: 30, level: 30, tint: null },
  { step: 40, level: 30, tint: softenTint([1.15, 0.95, 0.62], 0.8) },
  { step: 50, level: 50, tint: null },
  { step: 60, level: 50, tint: softenTint([1.3, 0.72, 0.42], 0.75) },
  { step: 70, level: 80, tint: null },
  { step: 80, level: 80, tint: softenTint([0.68, 0.66, 0.95], 0.75) },
  { step: 90, level: 80, tint: softenTint([0.45, 0.3, 0.8], 0.8) },
  { step: 99, level: 80, tint: softenTint([0.42, 0.95, 1.1], 0.8) },
];

const ROBE_STEPS: readonly ({ step: number } & BodyLook)[] = [
  { step: 1, body: "mgLvl1", tint: null },
  { step: 10, body: "mgLvl1", tint: null },
  { step: 20, body: "mgLvl23", tint: null },
  { step: 30, body: "mgLvl34", tint: null },
  { step: 40, body: "mgLvl34", tint: softenTint([1.2, 0.95, 0.62], 0.7) },
  { step: 50, body: "mgLvl47", tint: null },
  { step: 60, body: "mgLvl61", tint: null },
  { step: 70, body: "mgLvl75", tint: null },
  { step: 80, body: "mgLvl75", tint: softenTint([0.7, 0.62, 1], 0.7) },
  { step: 90, body: "mgLvl90", tint: null },
  { step: 99, body: "mgLvl90", tint: softenTint([0.55, 0.95, 1.1], 0.8) },
];

const RARE_BODY_GLOWS = { nadir: [0, 0.035, 0.03], cok_nadir: [0.06, 0.005, 0.05] } as const;

const MYTHIC_BODY_SETS: Readonly<Record<"armor" | "cloak" | "robe", BodyLook>> = {
  armor: {
    body: "mwLvl80",
    tint: softenTint([1.45, 1.05, 0.42], 0.85),
    glow: [0.12, 0.06, 0],
    aura: [
      [1, 0.85, 0.35],
      [1, 0.35, 0.1],
    ],
  },
  cloak: {
    body: "maLvl80",
    tint: softenTint([0.22, 0.1, 0.14], 0.95),
    glow: [0.09, 0, 0.02],
    aura: [
      [1, 0.15, 0.3],
      [0.6, 0.1, 1],
    ],
  },
  robe: {
    body: "mgLvl75",
    tint: softenTint([1.3, 1.1, 0.6], 0.8),
    glow: [0.05, 0.015, 0.08],
    aura: [
      [1, 0.9, 0.45],
      [0.6, 0.3, 1],
    ],
  },
};

const COSTUMES: Readonly<Record<string, { tint: Rgb } & Record<ClassId, string>>> = {
  ejder: { tint: [1.35, 0.5, 0.28], warrior: "mwLvl80", assassin: "maLvl80", mage: "mgLvl75" },
  gece: { tint: [0.42, 0.36, 0.78], warrior: "mwLvl20", assassin: "maLvl20", mage: "mgLvl23" },
  mahzen: { tint: [0.62, 0.72, 0.58], warrior: "mwLvl30", assassin: "maLvl30", mage: "mgLvl34" },
  buzul: { tint: [0.9, 1.05, 1.35], warrior: "mwLvl50", assassin: "maLvl50", mage: "mgLvl90" },
  azdaha: { tint: [1.1, 0.32, 0.22], warrior: "mwLvl80", assassin: "maLvl80", mage: "mgLvl47" },
  yolcu: { tint: [0.78, 0.82, 0.55], warrior: "mwLvl10", assassin: "maLvl10", mage: "mgLvl1" },
  sampiyon: { tint: [1.55, 0.78, 0.32], warrior: "mwLvl50", assassin: "maLvl50", mage: "mgLvl61" },
  vip_altin: { tint: [1.4, 1.12, 0.55], warrior: "mwLvl80", assassin: "maLvl80", mage: "mgLvl75" },
};

const DEFAULT_BODIES: Readonly<Record<ClassId, BodyLook>> = {
  warrior: { body: "mwLvl1", tint: null },
  assassin: { body: "maLvl1", tint: null },
  mage: { body: "mgLvl1", tint: null },
};

export const ARMOR_LOOKS: ReadonlyMap<string, BodyLook> = buildArmorLooks();

export function defaultBody(cls: ClassId): string {
  return DEFAULT_BODIES[cls].body;
}

/** `model`: that of the armour or costume. If it is unknown, returns the first body of the class. */
export function armorLook(model: string, cls: ClassId): BodyLook {
  return ARMOR_LOOKS.get(`${model}_${cls}`) ?? ARMOR_LOOKS.get(model) ?? DEFAULT_BODIES[cls];
}

/** What is necessary to change from one look to the other. */
export function lookChange(from: BodyLook, to: BodyLook): "none" | "tint" | "swap" {
  if (from.body !== to.body) return "swap";
  return sameColor(from.tint, to.tint) && sameColor(from.glow, to.glow) ? "none" : "tint";
}

function buildArmorLooks(): Map<string, BodyLook> {
  const looks = new Map<string, BodyLook>();
  const addStep = (key: string, look: BodyLook): void => {
    const tint = look.tint ?? ([1, 1, 1] as const);
    looks.set(key, look);
    looks.set(key + RARITY_SUFFIXES.nadir, { ...look, tint, glow: RARE_BODY_GLOWS.nadir });
    looks.set(key + RARITY_SUFFIXES.cok_nadir, { ...look, tint, glow: RARE_BODY_GLOWS.cok_nadir });
  };
  for (const { step, level, tint } of BODY_STEPS) {
    addStep(`armor_l${step}`, { body: `mwLvl${level}`, tint });
    addStep(`cloak_l${step}`, { body: `maLvl${level}`, tint });
  }
  for (const { step, ...look } of ROBE_STEPS) addStep(`robe_l${step}`, look);
  for (const [family, look] of Object.entries(MYTHIC_BODY_SETS)) {
    looks.set(`${family}_l90${RARITY_SUFFIXES.mitik}`, look);
  }
  for (const [name, costume] of Object.entries(COSTUMES)) {
    for (const cls of Object.keys(DEFAULT_BODIES) as ClassId[]) {
      looks.set(`costume_${name}_${cls}`, { body: costume[cls], tint: softenTint(costume.tint) });
    }
  }
  return looks;
}

function sameColor(a: Rgb | null | undefined, b: Rgb | null | undefined): boolean {
  if (!a || !b) return !a === !b;
  return a[0] === b[0] && a[1] === b[1] && a[2] === b[2];
}
