/** Days begin at midnight in Turkey, whose clocks are three hours ahead all year; weeks begin on Monday. */

const DAY_MS = 86_400_000;
const TURKEY_MS = 3 * 3_600_000;
/** Number of the first Monday: day 0 was a Thursday. */
const FIRST_MONDAY = 4;

export const dayOf = (now: number): number => Math.floor((now + TURKEY_MS) / DAY_MS);

export const weekOf = (now: number): number => Math.floor((dayOf(now) - FIRST_MONDAY) / 7);

export const nextMidnight = (now: number): number => (dayOf(now) + 1) * DAY_MS - TURKEY_MS;

export const nextMonday = (now: number): number => ((weekOf(now) + 1) * 7 + FIRST_MONDAY) * DAY_MS - TURKEY_MS;
