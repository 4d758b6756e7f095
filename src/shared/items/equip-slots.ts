import type { EquipSlot } from "#shared/protocol/words";

export const EQUIP_SLOTS: readonly EquipSlot[] = [
  "weapon",
  "armor",
  "necklace",
  "helmet",
  "shield",
  "shoes",
  "earring",
  "bracelet",
  "ring",
];
