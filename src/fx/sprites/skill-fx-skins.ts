/** Colours that players buy for the effects of their skills. */
import type { Rgb } from "#world/scene/rgb";

export interface SkillFxSkin {
  id: string;
  dark: Rgb;
  glow: Rgb;
  core: Rgb;
}

const VOID = { dark: [0.16, 0.03, 0.3], glow: [0.72, 0.25, 1], core: [1, 0.7, 0.95] } as const;

const SKINS: readonly SkillFxSkin[] = [
  { id: "w_alev", dark: [0.45, 0.05, 0], glow: [1, 0.38, 0.05], core: [1, 0.85, 0.45] },
  { id: "w_buz", dark: [0.05, 0.2, 0.5], glow: [0.3, 0.72, 1], core: [0.88, 0.98, 1] },
  { id: "w_hiclik", ...VOID },
  { id: "a_kan", dark: [0.3, 0, 0.02], glow: [0.95, 0.05, 0.08], core: [1, 0.5, 0.42] },
  { id: "a_zehir", dark: [0.03, 0.25, 0.02], glow: [0.3, 1, 0.15], core: [0.85, 1, 0.55] },
  { id: "a_ayaz", dark: [0.04, 0.18, 0.42], glow: [0.35, 0.8, 1], core: [0.92, 1, 1] },
  { id: "m_mavi", dark: [0.02, 0.1, 0.5], glow: [0.15, 0.5, 1], core: [0.7, 0.92, 1] },
  { id: "m_zumrut", dark: [0.02, 0.28, 0.08], glow: [0.15, 0.95, 0.35], core: [0.8, 1, 0.7] },
  { id: "m_hiclik", ...VOID },
];

export const SKILL_FX_SKINS: ReadonlyMap<string, SkillFxSkin> = new Map(SKINS.map((skin) => [skin.id, skin]));

/** Takes `skillFx` of `parseLook`. */
export function skillFxSkin(id: string): SkillFxSkin | null {
  return SKILL_FX_SKINS.get(id) ?? null;
}

/** White parts of an effect take the skin's core, strong colours its glow, dim ones its dark, whatever their own hue. */
export function tintBySkin({ dark, glow, core }: SkillFxSkin, [r, g, b]: Rgb): Rgb {
  const most = Math.max(r, g, b);
  if (most <= 0) return [0, 0, 0];
  const brightness = Math.min(1, most);
  const whiteness = ((1 - (most - Math.min(r, g, b)) / most) * brightness) ** 2;
  const channel = (k: 0 | 1 | 2) => {
    const colored = dark[k] + (glow[k] - dark[k]) * brightness;
    return (colored + (core[k] - colored) * whiteness) * Math.max(1, most);
  };
  return [channel(0), channel(1), channel(2)];
}
