/** How the contents of a chest are revealed: the best item decides colour, size and text. */
import { formatCount, goldAmountText } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { ItemDef } from "#shared/protocol/items";
import type { ActionResult, ChestItem } from "#shared/protocol/results";
import type { RareTier } from "#shared/protocol/words";
import type { MomentColor } from "./moment-overlay";

/** From the least to the most valuable contents. */
const CHEST_REVEAL_STYLES = {
  material: { color: "gold", scale: 0.8 },
  rare: { color: "rare", scale: 0.9 },
  epic: { color: "epic", scale: 1 },
  legendary: { color: "legendary", scale: 1.25 },
  nadir: { color: "nadir", scale: 1.35 },
  special: { color: "special", scale: 1.6 },
  cok_nadir: { color: "cok_nadir", scale: 1.6 },
  mitik: { color: "mitik", scale: 1.9 },
} satisfies Record<string, { color: MomentColor; scale: number }>;

type Kind = keyof typeof CHEST_REVEAL_STYLES;
const CHEST_RARITY_RANK = Object.keys(CHEST_REVEAL_STYLES) as Kind[];

const TIER_LABELS: Record<RareTier, string> = {
  mitik: "MİSTİK eşya",
  cok_nadir: "Çok nadir eşya",
  nadir: "Nadir eşya",
};

type Items = Readonly<Record<string, ItemDef>>;

export interface ChestRevealInfo {
  color: MomentColor;
  scale: number;
  /** Names the special finds; "" if there are none. */
  specialText: string;
}

export function chestReveal({ items = [] }: Pick<ActionResult, "items">, catalogue: Items): ChestRevealInfo {
  const kinds = items.map((item) => CHEST_RARITY_RANK.indexOf(kindOf(item)));
  const { color, scale } = CHEST_REVEAL_STYLES[CHEST_RARITY_RANK[Math.max(0, ...kinds)]!];
  return { color, scale, specialText: revealText(items, catalogue) };
}

function kindOf({ rareTier, rarity, special }: ChestItem): Kind {
  if (rareTier) return rareTier;
  if (special) return "special";
  return rarity && rarity !== "common" ? rarity : "material";
}

function revealText(items: readonly ChestItem[], catalogue: Items): string {
  const ofTier = (tier: RareTier) => items.find(({ rareTier }) => rareTier === tier);
  const special = items.find((item) => item.special);
  const rare = ofTier("mitik") ?? ofTier("cok_nadir") ?? (special ? undefined : ofTier("nadir"));
  if (rare?.rareTier) return `${TIER_LABELS[rare.rareTier]}: ${nameOf(rare, catalogue)}!`;
  return special ? `Özel silah: ${nameOf(special, catalogue)}!` : "";
}

/** Texts for the notice and for the chat; "" if the chest was empty. */
export function chestTexts(result: ActionResult, catalogue: Items): { notice: string; chat: string } {
  const { items = [], gold = 0, message } = result;
  const finds = items.map((item) => nameOf(item, catalogue));
  if (gold > 0) finds.push(goldAmountText(gold));
  return {
    notice: gold > 0 ? `Sandık açıldı: +${formatCount(gold)} altın` : message || "Sandık açıldı",
    chat: finds.length > 0 ? `Sandıktan çıktı: ${finds.join(", ")}` : "",
  };
}

function nameOf({ itemId }: ChestItem, catalogue: Items): string {
  return ownEntry(catalogue, itemId)?.name ?? itemId;
}
