/** When a dead monster dissolves, and in which colours. */

import type { DeathPlan } from "#entities/avatar/death-pose";
import { DEATH_FX_STYLES, type DeathStyle } from "#world/particles/death-styles";
import type { Rgb } from "#world/scene/rgb";

/** Ms. */
const DEATH_TIMING = { fall: 900, longestClip: 2600, hold: 250, dissolve: 1150 };
const BOSS_TIME = 1.6;

/** `clipMs`: length of the death clip; 0 without one. */
export function deathPlan(clipMs: number, boss: boolean): DeathPlan {
  const time = boss ? BOSS_TIME : 1;
  const fall = clipMs > 0 ? Math.min(clipMs, DEATH_TIMING.longestClip) : DEATH_TIMING.fall;
  const dissolveAt = fall + DEATH_TIMING.hold * time;
  return { dissolveAt, goneAt: dissolveAt + DEATH_TIMING.dissolve * time };
}

/** Styles by the name of the monster's model. The first match counts. */
const STYLE_PATTERNS: readonly (readonly [RegExp, DeathStyle])[] = [
  [/fire|lava|magma|ember|ash|whelp|dragon|demon|imp/, "kor"],
  [/ice|frost|snow|yeti|frozen|buz/, "buz"],
  [/void|shadow|shade|dark|ghost_priest|golge/, "golge"],
  [/zombie|skel|bone|ghost|crypt|dead|wraith|lich|vampire/, "ruh"],
  [/sand|desert|crab|scorp|spider|snake|lizard|col/, "kum"],
];

/** `own`: the style from the catalogue, which has precedence. */
export function deathFxStyle(own: string | undefined, model: string): DeathStyle {
  const named = own?.trim().toLowerCase() ?? "";
  if (Object.hasOwn(DEATH_FX_STYLES, named)) return named as DeathStyle;
  const key = model.toLowerCase();
  return STYLE_PATTERNS.find(([pattern]) => pattern.test(key))?.[1] ?? "toz";
}

/** Colour of a stone's mist: `mistColor` of its catalogue entry or, if that isn't valid, the colour of its look. */
export function stoneMistColor(mistColor: string | undefined, lookColor: Rgb): Rgb {
  const hex = /^\s*#?([0-9a-f]{2})([0-9a-f]{2})([0-9a-f]{2})\s*$/i.exec(mistColor ?? "");
  const channel = (text: string | undefined): number => Number.parseInt(text ?? "0", 16) / 255;
  if (hex) return [channel(hex[1]), channel(hex[2]), channel(hex[3])];
  const bright = 0.9 / Math.max(...lookColor, 0.05);
  const mist = (value: number): number => Math.min(1, value * bright * 0.85 + 0.15);
  return [mist(lookColor[0]), mist(lookColor[1]), mist(lookColor[2])];
}
