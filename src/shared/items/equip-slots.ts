export const EQUIP_SLOTS = [
  "weapon",
  "armor",
  "necklace",
  "helmet",
  "shield",
  "shoes",
  "earring",
  "bracelet",
  "ring",
] as const;
