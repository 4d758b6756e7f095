/** The sign of each skill, on a ground in the colour of its power. */

import { type ItemPaint, PAINTS } from "./item-icon";

export interface SkillLook {
  glyph: string;
  paint: ItemPaint;
  ground: readonly [glow: string, dark: string];
  /** Pixels above the middle: a sign that touches the price below it reads as its minus. */
  raised?: number;
}

const MADDER = ["#a8442c", "#35100c"] as const;
const WALNUT = ["#96683c", "#2c1810"] as const;
const NIGHT = ["#5a4a8c", "#170f2c"] as const;
const MOSS = ["#5c7a3c", "#18240f"] as const;
const COBALT = ["#3a78b8", "#0e1c40"] as const;
const TURQUOISE = ["#2f8c88", "#0c2a30"] as const;
const BLOOD = ["#a0283a", "#2c0812"] as const;

const { steel, jewel, ember, paper, armour } = PAINTS;
const ICE: ItemPaint = { colours: ["#ffffff", "#b4e6fa", "#5c9cd0"], sweep: 70, inside: "#1c3c64" };
const BONE: ItemPaint = { colours: ["#fffaf0", "#ecd4a8", "#a87c50"], sweep: 70, inside: "#3a2418" };

export const SKILL_LOOKS: Readonly<Record<string, SkillLook>> = {
  warrior_cleave: { glyph: "spinning-sword", paint: steel, ground: MADDER },
  warrior_slam: { glyph: "hammer-drop", paint: armour, ground: WALNUT },
  warrior_warcry: { glyph: "shouting", paint: jewel, ground: MADDER },
  warrior_quake: { glyph: "quake-stomp", paint: BONE, ground: WALNUT, raised: 4 },
  warrior_ironskin: { glyph: "abdominal-armor", paint: steel, ground: TURQUOISE },
  warrior_oath: { glyph: "swords-power", paint: jewel, ground: MADDER },
  assassin_stab: { glyph: "backstab", paint: BONE, ground: BLOOD, raised: 4 },
  assassin_shadowstep: { glyph: "running-ninja", paint: ICE, ground: NIGHT },
  assassin_fan: { glyph: "thrown-daggers", paint: steel, ground: MOSS },
  assassin_finisher: { glyph: "death-zone", paint: BONE, ground: BLOOD },
  assassin_eye: { glyph: "eagle-head", paint: jewel, ground: WALNUT },
  assassin_wind: { glyph: "wingfoot", paint: paper, ground: TURQUOISE },
  mage_fire: { glyph: "burning-meteor", paint: ember, ground: MADDER },
  mage_ice: { glyph: "snowflake-1", paint: ICE, ground: COBALT },
  mage_lightning: { glyph: "chain-lightning", paint: jewel, ground: NIGHT },
  mage_blood: { glyph: "bleeding-heart", paint: PAINTS.life, ground: BLOOD },
  mage_wisdom: { glyph: "book-aura", paint: paper, ground: COBALT },
  mage_veil: { glyph: "magic-shield", paint: ICE, ground: NIGHT },
};

const OTHER: SkillLook = { glyph: "sparkles", paint: jewel, ground: TURQUOISE };
export const skillLook = (id: string): SkillLook => SKILL_LOOKS[id] ?? OTHER;
