import type { SeasonTrack } from "#shared/protocol/progress/season";

/** The shop's product that opens the premium track. */
export const PREMIUM_PASS_ID = "premium_pass";

/** How the season view lists a reward that was taken. */
export function passClaimKey(level: number, track: SeasonTrack): string {
  return `${level}:${track}`;
}
