/** All tiling surfaces, by the module that paints them. */

import { AUTUMN_SURFACES } from "./autumn";
import { DESERT_SURFACES } from "./desert";
import { DUNGEON_SURFACES } from "./dungeon";
import { FIRE_SURFACES } from "./fire";
import { GROUND_SURFACES } from "./ground";
import { LOOT_SURFACES } from "./loot";
import { SNOW_SURFACES } from "./snow";
import type { Surface } from "./surface";
import { TEMPLE_SURFACES } from "./temple";
import { TOWN_SURFACES } from "./town";
import { VALLEY_SURFACES } from "./valley";

export const SURFACES: Readonly<Record<string, readonly Surface[]>> = {
  autumn: AUTUMN_SURFACES,
  desert: DESERT_SURFACES,
  dungeon: DUNGEON_SURFACES,
  fire: FIRE_SURFACES,
  ground: GROUND_SURFACES,
  loot: LOOT_SURFACES,
  snow: SNOW_SURFACES,
  temple: TEMPLE_SURFACES,
  town: TOWN_SURFACES,
  valley: VALLEY_SURFACES,
};
