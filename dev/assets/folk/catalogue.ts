/** Townsfolk and monsters by the client's model keys: their files, and the clips that they bring along. */

import { giantSteps, SERVANT_CLIPS } from "../clips/monsters";
import { type OwnClips, recorded } from "../clips/recorded";
import { waiting } from "../clips/townsfolk";
import type { Figure } from "../kit/file/figure";
import { mountainMaw } from "./giants/mountain-maw";
import { oneEye } from "./giants/one-eye";
import { stoneMan } from "./giants/stone-man";
import { winterOgre } from "./giants/winter-ogre";
import { ironRider } from "./outlaws/iron-rider";
import { shadowGuard } from "./outlaws/shadow-guard";
import { steppeBandit } from "./outlaws/steppe-bandit";
import { hearthImp } from "./spirits/hearth-imp";
import { hornedDiv } from "./spirits/horned-div";
import { smokeDjinn } from "./spirits/smoke-djinn";
import { veiledBride } from "./spirits/veiled-bride";
import { gateGuard } from "./town/gate-guard";
import { marketWoman } from "./town/market-woman";
import { merchant } from "./town/merchant";
import { pathDrummer } from "./town/path-drummer";
import { smith } from "./town/smith";
import { boneServant } from "./undead/bone-servant";
import { boneSoldier } from "./undead/bone-soldier";
import { buriedKhan } from "./undead/buried-khan";
import { shroudedGhoul } from "./undead/shrouded-ghoul";

export interface Inhabitant {
  /** The module that sculpts it. */
  source: string;
  path: string;
  make: () => Figure;
  /** Size of the hands as a multiple of a person's, so that what they hold lies in the palm. */
  hand: number;
  clips?: OwnClips;
  /** Clips of its own beside those that it shares with others. */
  steps?: OwnClips;
  /** The client never asks for a second, lighter file. */
  single?: boolean;
}

const monster = (module: string, name: string, make: () => Figure, hand: number): Inhabitant => ({
  source: `folk/${module}.ts`,
  path: `mixamo-monsters/${name}.glb`,
  make,
  hand,
});
const giant = (manner: "sword" | "brute", ...rest: Parameters<typeof monster>): Inhabitant => ({
  ...monster(...rest),
  steps: recorded(giantSteps(manner)),
});

export const POPULATION: Readonly<Record<string, Inhabitant>> = {
  npcSmith: {
    source: "folk/town/smith.ts",
    path: "meshy-npc/npc_smith.glb",
    make: smith,
    hand: 1.26,
    clips: recorded({ Idle: waiting("smith") }),
  },
  npcMerchant: {
    source: "folk/town/merchant.ts",
    path: "meshy-npc/npc_merchant.glb",
    make: merchant,
    hand: 1.1,
    clips: recorded({ Idle: waiting("merchant") }),
  },
  npcVendor: {
    source: "folk/town/market-woman.ts",
    path: "meshy-npc/npc_vendor.glb",
    make: marketWoman,
    hand: 0.98,
    clips: recorded({ Idle: waiting("marketWoman") }),
  },
  npcGuard: {
    source: "folk/town/gate-guard.ts",
    path: "meshy-npc/npc_guard.glb",
    make: gateGuard,
    hand: 1.12,
    clips: recorded({ Idle: waiting("gateGuard") }),
  },
  npcTeleporter: {
    source: "folk/town/path-drummer.ts",
    path: "meshy-npc/npc_teleporter.glb",
    make: pathDrummer,
    hand: 1,
    clips: recorded({ Idle: waiting("pathDrummer") }),
  },

  mxCh05: monster("undead/shrouded-ghoul", "ch05", shroudedGhoul, 1.18),
  mxCh30: monster("spirits/hearth-imp", "ch30", hearthImp, 1.35),
  mxCh40: monster("outlaws/shadow-guard", "ch40", shadowGuard, 1.08),
  mxCh50: monster("spirits/smoke-djinn", "ch50", smokeDjinn, 1.2),
  mxDemon: monster("spirits/horned-div", "demon", hornedDiv, 1.22),
  mxGoblin: monster("outlaws/steppe-bandit", "goblin", steppeBandit, 1.14),
  mxHeraklios: monster("outlaws/iron-rider", "heraklios", ironRider, 1.24),
  mxMaw: giant("brute", "giants/mountain-maw", "maw", mountainMaw, 1.75),
  mxMutant: monster("giants/winter-ogre", "mutant", winterOgre, 1.5),
  mxNightshade: monster("spirits/veiled-bride", "nightshade", veiledBride, 1.02),
  mxPumpkinhulk: monster("giants/stone-man", "pumpkinhulk", stoneMan, 1.62),
  mxSkeletonzombie: monster("undead/bone-soldier", "skeletonzombie", boneSoldier, 1.02),
  mxVampire: giant("sword", "undead/buried-khan", "vampire", buriedKhan, 1.12),
  mxWarrok: giant("sword", "giants/one-eye", "warrok", oneEye, 1.66),

  minion: {
    source: "folk/undead/bone-servant.ts",
    path: "torvex-skeletons/Skeleton_Minion.glb",
    make: boneServant,
    hand: 1.02,
    clips: recorded(SERVANT_CLIPS),
    single: true,
  },
};
