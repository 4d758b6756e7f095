/** By stage, from the first; the last one stays until the dungeon ends. */
export const DUNGEON_STAGE_NAMES: readonly string[] = ["Dalga Salonu", "Metin Taşı", "Ara Boss", "Son Boss"];
export const DUNGEON_STAGE_COUNT = DUNGEON_STAGE_NAMES.length;

export const DUNGEON_OVERLEVEL_TEXT = "Seviyen bu zindan için çok yüksek: sandık ve tecrübe alamazsın";
export const DEATH_LIMIT_TEXT = "Ölüm hakkın bitti, zindan senin için sona erdi";

const returnText = (seconds: number): string => `${Math.max(0, Math.ceil(seconds))} sn sonra kasabaya ışınlanacaksın`;

export function dungeonCompleteText(seconds: number): string {
  return `Zindan tamamlandı — ${returnText(seconds)}`;
}

export function deathCountdownText(seconds: number): string {
  return `Ölüm hakkın bitti — ${returnText(seconds)}`;
}
