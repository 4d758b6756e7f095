import type { InputParts } from "#session/input/input-wiring";
import type { AutoHuntParts } from "./build-auto-hunt";
import type { CharacterParts } from "./build-character";
import type { ControlParts } from "./build-controls";
import type { DungeonParts } from "./build-dungeon";
import type { EffectParts } from "./build-effects";
import type { InterfaceParts } from "./build-interface";
import type { MailParts } from "./build-mail";
import type { MapParts } from "./build-maps";
import type { ObjectParts } from "./build-objects";
import type { OverlayParts } from "./build-overlays";
import type { RewardParts } from "./build-rewards";
import type { SocialParts } from "./build-social";
import type { TradeParts } from "./build-trade";
import type { ViewParts } from "./build-views";
import type { QuestParts } from "./follow-quests";

/** All parts that run while the player is in the world, in the order in which they are built. */
export interface WorldParts
  extends ViewParts,
    ObjectParts,
    OverlayParts,
    MapParts,
    EffectParts,
    CharacterParts,
    ControlParts,
    InterfaceParts,
    AutoHuntParts,
    TradeParts,
    MailParts,
    QuestParts,
    DungeonParts,
    InputParts,
    SocialParts,
    RewardParts {}
