export function duelRecordText(wins: number, losses: number): string {
  return `Düello: ${wins} G / ${losses} M`;
}

/** Counts down to the start of a fight. */
export function fightCountdownText(ms: number): string {
  return ms > 0 ? String(Math.ceil(ms / 1000)) : "Dövüş!";
}
