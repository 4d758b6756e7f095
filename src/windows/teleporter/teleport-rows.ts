import type { TeleportTarget } from "#shared/protocol/catalogue/map-info";

export interface TeleportRow {
  id: string;
  name: string;
  levels: string;
  cost: string;
  /** Why the player can't go there; null if nothing speaks against it. */
  disabled: string | null;
}

/** The maps that the teleporter reaches, the easiest first. */
export function teleportRows(
  targets: readonly TeleportTarget[],
  mapId: string,
  level: number,
  gold: number,
): TeleportRow[] {
  const refusal = ({ id, minLevel, cost }: TeleportTarget): string | null => {
    if (id === mapId) return "Buradasın";
    if (level < minLevel) return `Sv. ${minLevel} gerekli`;
    return gold < cost ? "Altın yetersiz" : null;
  };
  return targets
    .toSorted((a, b) => a.minLevel - b.minLevel)
    .map((target) => ({
      id: target.id,
      name: target.name,
      levels: `Sv. ${target.minLevel}–${target.maxLevel}`,
      cost: target.cost === 0 ? "Ücretsiz" : `${target.cost} altın`,
      disabled: refusal(target),
    }));
}
