/** Seeded numbers: every run of the generators must give the same bytes, or each build changes every file. */
import type { Rng } from "#shared/random/rng";

export const between = (random: Rng, low: number, high: number): number => low + (high - low) * random();

export const pick = <T>(random: Rng, list: readonly T[]): T => list[Math.floor(random() * list.length)] as T;
