import type { BagSlot, ItemDef } from "#shared/protocol/items";
import type { PotionKind } from "#shared/protocol/words";
import { countItem } from "./bag";

type PotionDef = Pick<ItemDef, "materialKind" | "healHp" | "healMp">;

export function potionKind(def: PotionDef | null | undefined): PotionKind | null {
  if (def?.materialKind !== "potion") return null;
  if ((def.healHp ?? 0) > 0) return "hp";
  return (def.healMp ?? 0) > 0 ? "mp" : null;
}

export function potionHeal(def: PotionDef | null | undefined): number {
  const kind = potionKind(def);
  return (kind === "hp" ? def?.healHp : kind === "mp" ? def?.healMp : 0) ?? 0;
}

/** The player's choice while it lasts, else the strongest one. */
export function pickPotion(
  bag: readonly BagSlot[],
  items: Readonly<Record<string, ItemDef>>,
  kind: PotionKind,
  level: number,
  preferred?: string | null,
): string | null {
  const isUsable = (itemId: string): boolean => {
    const def = items[itemId];
    return potionKind(def) === kind && (def?.levelReq ?? 0) <= level;
  };
  if (preferred && isUsable(preferred) && countItem(bag, preferred) > 0) return preferred;

  let best: string | null = null;
  let bestHeal = 0;
  for (const item of bag) {
    if (!item || item.qty <= 0 || !isUsable(item.itemId)) continue;
    const heal = potionHeal(items[item.itemId]);
    if (heal > bestHeal) {
      best = item.itemId;
      bestHeal = heal;
    }
  }
  return best;
}
