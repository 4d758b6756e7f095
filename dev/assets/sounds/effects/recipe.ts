import type { Take } from "../dsp/take";

export interface Recipe {
  seconds: number;
  make(take: Take): void;
  /** Relative to the others; 1 when absent. Sounds that come several times a second must not tire. */
  loudness?: number;
  /** Takes of a melody keep its pitch. */
  inTune?: boolean;
}

/** By file name, without the number of the take. */
export type Recipes = Readonly<Record<string, Recipe>>;
