/** Which figure is written to which file, by the client's model keys. */

import type { Figure } from "../kit/file/figure";
import { nightGuest, owl, roofRunner } from "./assassin";
import { cobra, dustWalker, ropeDancer } from "./assassin-steps";
import { heavenKeeper, starReader, taleTeller } from "./mage";
import { domeBuilder, flameReader, patchedWanderer, simurghsOwn } from "./mage-steps";
import { frontierRider, oldBey, shepherd } from "./warrior";
import { fortCaptain, highlander, madcap } from "./warrior-steps";

export interface Body {
  /** The module that sculpts it. */
  source: string;
  path: string;
  make: () => Figure;
  /** Its glowing paints stay dark until precious gear adds its light. */
  unlit?: true;
}

export const BODIES: Readonly<Record<string, Body>> = {
  mwLvl1: { source: "bodies/warrior.ts", path: "meshy-warrior/warrior_lvl1.glb", make: shepherd },
  mwLvl10: { source: "bodies/warrior-steps.ts", path: "meshy-warrior/warrior_lvl10a.glb", make: highlander },
  mwLvl20: { source: "bodies/warrior-steps.ts", path: "meshy-warrior/warrior_lvl20.glb", make: madcap },
  mwLvl30: { source: "bodies/warrior.ts", path: "meshy-warrior/warrior_lvl30.glb", make: frontierRider },
  mwLvl50: { source: "bodies/warrior-steps.ts", path: "meshy-warrior/warrior_lvl50.glb", make: fortCaptain },
  mwLvl80: { source: "bodies/warrior.ts", path: "meshy-warrior/warrior_lvl80.glb", make: oldBey, unlit: true },
  maLvl1: { source: "bodies/assassin.ts", path: "meshy-assassin/assassin_lvl1.glb", make: roofRunner },
  maLvl10: { source: "bodies/assassin-steps.ts", path: "meshy-assassin/assassin_lvl10.glb", make: dustWalker },
  maLvl20: { source: "bodies/assassin-steps.ts", path: "meshy-assassin/assassin_lvl20.glb", make: ropeDancer },
  maLvl30: { source: "bodies/assassin.ts", path: "meshy-assassin/assassin_lvl30.glb", make: nightGuest },
  maLvl50: { source: "bodies/assassin-steps.ts", path: "meshy-assassin/assassin_lvl50.glb", make: cobra },
  maLvl80: { source: "bodies/assassin.ts", path: "meshy-assassin/assassin_lvl80.glb", make: owl, unlit: true },
  mgLvl1: { source: "bodies/mage.ts", path: "meshy-mage/mage_lvl1.glb", make: taleTeller },
  mgLvl23: { source: "bodies/mage-steps.ts", path: "meshy-mage/mage_lvl23.glb", make: patchedWanderer },
  mgLvl34: { source: "bodies/mage.ts", path: "meshy-mage/mage_lvl34.glb", make: starReader },
  mgLvl47: { source: "bodies/mage-steps.ts", path: "meshy-mage/mage_lvl47.glb", make: flameReader },
  mgLvl61: { source: "bodies/mage-steps.ts", path: "meshy-mage/mage_lvl61.glb", make: domeBuilder },
  mgLvl75: { source: "bodies/mage.ts", path: "meshy-mage/mage_lvl75.glb", make: heavenKeeper },
  mgLvl90: { source: "bodies/mage-steps.ts", path: "meshy-mage/mage_lvl90.glb", make: simurghsOwn },
};
