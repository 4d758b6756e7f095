/** What the smith can do for an item, before anybody pays for it. */
import { countItem } from "#shared/items/bag";
import { rareTierOf } from "#shared/items/item-colors";
import { scaledUpgradeGold } from "#shared/items/smith-scaling";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { BagSlot, ItemInstance, MaterialKind } from "#shared/protocol/items";
import type { AnsweredAction } from "#shared/protocol/results";
import type { SelfView } from "#shared/protocol/self-view";
import { materialItemId } from "#ui/items/item-lookup";
import { mitikLifeCount } from "#ui/items/item-texts";

export interface SmithState {
  view: SelfView;
  item: BagSlot;
  isPending(key: AnsweredAction): boolean;
  /** A result is being revealed. */
  busy: boolean;
}

export interface SmithMaterial {
  /** "" when the catalogue has none of the kind. */
  itemId: string;
  name: string;
}

export function smithMaterial(map: MapInfo, kind: MaterialKind): SmithMaterial {
  const itemId = materialItemId(map, kind) ?? "";
  return { itemId, name: ownEntry(map.items, itemId)?.name ?? (itemId || kind) };
}

export interface UpgradeInfo {
  current: number;
  next: number;
  /** Per cent. */
  chance: number;
  chanceWithBlessing: number;
  materialName: string;
  materialQty: number;
  materialHave: number;
  gold: number;
  goldHave: number;
  itemLevel: number;
  blessingOwned: number;
  protectionOwned: number;
  protectionAllowed: boolean;
  downgradeOnFail: boolean;
  /** Only for items of that tier. */
  mitik: { lives: number; left: number; last: boolean } | null;
  maxed: boolean;
  blocker: string | null;
}

export function upgradeInfo(item: ItemInstance, map: MapInfo, bag: readonly BagSlot[], gold: number): UpgradeInfo {
  const { rules, upgrade } = map;
  const def = ownEntry(map.items, item.itemId);
  const isEquipment = def !== undefined && def.slot !== "material";
  const step = isEquipment ? upgrade[item.plus] : undefined;
  const owned = (kind: "blessing" | "protection") => countItem(bag, materialItemId(map, kind) ?? "");
  const isMitik = rareTierOf(def) === "mitik";
  const chance = (isMitik ? step?.mitikChance : undefined) ?? step?.chance ?? 0;
  const itemLevel = def?.levelReq ?? 0;
  const price = step ? scaledUpgradeGold(step.gold, itemLevel, rules.upgradeGold) : 0;
  const materialHave = step ? countItem(bag, step.materialItem) : 0;
  const isRisky = item.plus >= rules.downgradeFrom;
  return {
    current: item.plus,
    next: step?.targetLevel ?? item.plus,
    chance,
    chanceWithBlessing: step && !isMitik ? Math.min(100, chance + rules.blessingBonusPercent) : chance,
    materialName: step ? (ownEntry(map.items, step.materialItem)?.name ?? step.materialItem) : "",
    materialQty: step?.materialQty ?? 0,
    materialHave,
    gold: price,
    goldHave: gold,
    itemLevel,
    blessingOwned: owned("blessing"),
    protectionOwned: owned("protection"),
    protectionAllowed: isRisky,
    downgradeOnFail: step !== undefined && isRisky,
    mitik: isMitik ? mitikLives(map, item) : null,
    maxed: isEquipment && !step,
    blocker: blocker(),
  };

  function blocker(): string | null {
    if (!step) return isEquipment ? "Eşya zaten en yüksek seviyede" : "Bu eşya geliştirilemez";
    if (materialHave < step.materialQty) return "Yeterli malzemen yok";
    return gold < price ? "Yeterli altının yok" : null;
  }
}

function mitikLives(map: MapInfo, { fails = 0 }: ItemInstance): { lives: number; left: number; last: boolean } {
  const lives = mitikLifeCount(map);
  const left = Math.max(0, lives - fails);
  return { lives, left, last: left <= 1 };
}
