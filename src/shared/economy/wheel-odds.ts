/** The fortune wheel shows its true odds. */

import type { WheelPrize, WheelTier } from "#shared/protocol/economy/wheel";
import type { ClassId, Rarity } from "#shared/protocol/words";

export const WHEEL_TIER_LABELS: Record<WheelTier, string> = {
  siradan: "Sıradan",
  nadir: "Nadir",
  destansi: "Destansı",
  buyuk: "Büyük Ödül",
};

/** Gives the tier its colour. */
export const WHEEL_TIER_RARITY: Record<WheelTier, Rarity> = {
  siradan: "common",
  nadir: "rare",
  destansi: "epic",
  buyuk: "legendary",
};

export const BIG_PRIZE_TIER: WheelTier = "buyuk";

type Weighted = Pick<WheelPrize, "id" | "weight" | "tier">;

/** Per cent of all weights. */
function percentOfAll(prizes: readonly Weighted[], weight: number): number {
  const total = prizes.reduce((sum, prize) => sum + prize.weight, 0);
  return total === 0 ? 0 : (weight / total) * 100;
}

export function wheelOdds(prizes: readonly Weighted[]): { id: string; percent: number }[] {
  return prizes.map(({ id, weight }) => ({ id, percent: percentOfAll(prizes, weight) }));
}

export function bigPrizeChance(prizes: readonly Weighted[]): number {
  const big = prizes.filter((prize) => prize.tier === BIG_PRIZE_TIER);
  return percentOfAll(
    prizes,
    big.reduce((sum, prize) => sum + prize.weight, 0),
  );
}

const chances = new Intl.NumberFormat("tr-TR", { maximumFractionDigits: 4 });

export function percentText(value: number): string {
  return `%${chances.format(value)}`;
}

/** "" for prizes that are no item, or none for this class. */
export function prizeItemId(prize: Pick<WheelPrize, "kind" | "itemId" | "classItems">, cls: ClassId): string {
  if (prize.kind === "item") return prize.itemId ?? "";
  return (prize.kind === "class_item" && prize.classItems?.[cls]) || "";
}

export function wheelPityText(settings: {
  wheel_pity_spins: number;
  wheel_free_counts_pity: boolean | number;
}): string {
  const { wheel_pity_spins: spins, wheel_free_counts_pity: freeCounts } = settings;
  if (spins <= 0) return "Büyük ödül için garanti sayacı yoktur.";
  const freeSpins = freeCounts
    ? "Ücretsiz çevirişler de sayılır."
    : "Günlük ücretsiz çeviriş sayaca dahil değildir (büyük ödül yine çıkabilir).";
  return (
    `Garanti: son büyük ödülden sonraki en geç ${spins}. çevirişte "${WHEEL_TIER_LABELS[BIG_PRIZE_TIER]}" ` +
    "kademesinden bir ödül kesin çıkar (hangisi olacağı o kademedeki ağırlıklara göre belirlenir). " +
    `Büyük ödül çıkınca sayaç sıfırlanır. ${freeSpins}`
  );
}
