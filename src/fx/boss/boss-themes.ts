import { ownEntry } from "#shared/own-entry";
import type { BossTheme } from "#shared/protocol/combat-messages";
import type { Rgb } from "#world/scene/rgb";

interface ThemeColors {
  /** Colour that the ground flashes in where the attack lands. */
  flash: Rgb;
  glow: Rgb;
  dust: Rgb;
}

const BOSS_THEME_COLORS: Readonly<Record<BossTheme, ThemeColors>> = {
  nature: { flash: [0.56, 0.62, 0.36], glow: [0.62, 0.74, 0.36], dust: [0.36, 0.3, 0.18] },
  bone: { flash: [0.84, 0.8, 0.7], glow: [0.86, 0.84, 0.72], dust: [0.6, 0.58, 0.5] },
  sand: { flash: [0.86, 0.7, 0.46], glow: [0.95, 0.76, 0.42], dust: [0.78, 0.64, 0.4] },
  ice: { flash: [0.66, 0.78, 0.86], glow: [0.62, 0.82, 0.95], dust: [0.82, 0.9, 0.96] },
  fire: { flash: [0.92, 0.48, 0.18], glow: [1, 0.5, 0.12], dust: [0.2, 0.16, 0.14] },
  shadow: { flash: [0.5, 0.36, 0.7], glow: [0.62, 0.4, 0.9], dust: [0.2, 0.14, 0.28] },
};

export const HEAL_SHIELD_COLOR: Rgb = [0.35, 1, 0.45];

/** A theme that this client does not know yet gets the colours of `nature`. */
export function themeColors(theme: string): ThemeColors {
  return ownEntry(BOSS_THEME_COLORS, theme) ?? BOSS_THEME_COLORS.nature;
}
