/** All props, by the module that builds them. */

import { FINDS } from "./held/finds";
import { SHIELDS } from "./held/shields";
import { STAFFS } from "./held/staffs";
import { DAGGERS, SWORDS } from "./held/swords";
import { CAMP } from "./made/camp";
import { CANDLES } from "./made/candles";
import { DUNGEON } from "./made/dungeon";
import { FIRST_TOWNS } from "./made/first-towns";
import { HOUSEHOLD } from "./made/household";
import { PORTAL } from "./made/portal";
import { RUNE_STONES } from "./made/rune-stones";
import { STATUES } from "./made/statues";
import { VILLAGE_MODELS } from "./made/village";
import type { Model } from "./model";
import { BARE_TREES } from "./nature/bare-trees";
import { CLIFF_MODELS } from "./nature/cliffs";
import { DEAD_WOOD } from "./nature/dead-wood";
import { DESERT_PLANTS } from "./nature/desert-plants";
import { FIR_MODELS } from "./nature/firs";
import { LANDMARK_MODELS } from "./nature/landmarks";
import { BUSHES, LEAF_TREES } from "./nature/leaf-trees";
import { LOW_PLANTS } from "./nature/low-plants";
import { MOUNTAIN_MODELS } from "./nature/mountains";
import { OLD_TREES } from "./nature/old-trees";
import { OLDER_SETS } from "./nature/older-sets";
import { ROCK_MODELS } from "./nature/rocks";
import { RUINS } from "./nature/ruins";

/** Things that stand on the ground, at their own middle. */
export const STANDING: Readonly<Record<string, readonly Model[]>> = {
  "nature/leaf-trees": [...LEAF_TREES, ...BUSHES],
  "nature/firs": FIR_MODELS,
  "nature/bare-trees": BARE_TREES,
  "nature/low-plants": LOW_PLANTS,
  "nature/desert-plants": DESERT_PLANTS,
  "nature/dead-wood": DEAD_WOOD,
  "nature/older-sets": OLDER_SETS,
  "nature/rocks": ROCK_MODELS,
  "nature/cliffs": CLIFF_MODELS,
  "nature/mountains": MOUNTAIN_MODELS,
  "nature/landmarks": LANDMARK_MODELS,
  "nature/old-trees": OLD_TREES,
  "nature/ruins": RUINS,
  "made/village": VILLAGE_MODELS,
  "made/household": HOUSEHOLD,
  "made/camp": CAMP,
  "made/candles": CANDLES,
  "made/dungeon": DUNGEON,
  "made/statues": STATUES,
  "made/first-towns": FIRST_TOWNS,
  "made/portal": [PORTAL],
  "made/rune-stones": RUNE_STONES,
};

/** Held things and finds have their origin in the fist or in their middle. */
export const HELD: Readonly<Record<string, readonly Model[]>> = {
  "held/swords": [...SWORDS, ...DAGGERS],
  "held/staffs": STAFFS,
  "held/shields": SHIELDS,
  "held/finds": FINDS,
};
