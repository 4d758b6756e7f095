import type { ItemDef } from "#shared/protocol/items";
import { CHESTS } from "./chests";
import { COSMETICS } from "./cosmetics";
import { EQUIPMENT } from "./equipment";
import { MATERIALS } from "./materials";
import { PET_ITEMS } from "./pet-items";
import { POTIONS } from "./potions";
import { SOUL_STONE_ITEMS } from "./soul-stones";

export const ITEMS: Record<string, ItemDef> = {
  ...EQUIPMENT,
  ...POTIONS,
  ...MATERIALS,
  ...SOUL_STONE_ITEMS,
  ...CHESTS,
  ...PET_ITEMS,
  ...COSMETICS,
};
