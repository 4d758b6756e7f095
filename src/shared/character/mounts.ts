import type { MountFight } from "#shared/protocol/catalogue/map-rules";
import type { HorseCoat } from "#shared/protocol/words";

export const HORSE_COATS: readonly HorseCoat[] = ["brown", "black", "white", "red"];

export const HORSE_COAT_LABELS: Record<HorseCoat, string> = {
  brown: "Doru",
  black: "Siyah",
  white: "Beyaz",
  red: "Kızıl",
};

export const HORSE_LOCKED_TEXT = "Süvari Yolu görevini tamamla";
export const NO_SKILL_MOUNTED_TEXT = "Atın üstünde beceri kullanılamaz";

/** Why the server ended a ride or the call for the horse. */
export const DISMOUNT_REASON_TEXTS: ReadonlyMap<string, string> = new Map([
  ["hit", "Canavar seni attan düşürdü!"],
  ["player_hit", "Darbe aldın, attan indin"],
  ["arena", "Arenada ata binilmez"],
  ["duel", "Düello başladı, attan indin"],
  ["trade", "Ticaret için attan indin"],
  ["move", "Hareket ettin, binme iptal oldu"],
  ["damage", "Hasar aldın, binme iptal oldu"],
]);

/** They throw from horseback; warriors lean down with their blade. */
const RANGED_MOUNT_CLASSES: readonly string[] = ["assassin", "mage"];

/** Metres that the basic attack reaches. */
export function mountedAttackRange(fight: MountFight, cls: string, range: number, mounted: boolean): number {
  if (!mounted) return range;
  if (RANGED_MOUNT_CLASSES.includes(cls)) return Math.max(range, fight.mount_throw_range);
  return range + fight.mount_melee_reach_bonus;
}
