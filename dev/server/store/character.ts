import type { Buffs } from "#shared/character/derived-stats";
import type { OwnPets } from "#shared/protocol/catalogue/pets";
import type { QuestProgress } from "#shared/protocol/catalogue/quests";
import type { ResearchState } from "#shared/protocol/catalogue/research";
import type { BagSlot } from "#shared/protocol/items";
import type { MountView } from "#shared/protocol/self-view";
import type {
  AttributeId,
  Bonus,
  CharId,
  ClassId,
  CosmeticSlot,
  EquipSlot,
  Point,
  ServerTime,
} from "#shared/protocol/words";
import type { Account } from "./accounts";

export interface Place extends Point {
  mapId: string;
  /** 0 on a map without channels. */
  channel: number;
}

/** What stays of a character when nobody plays it. */
export interface Character {
  id: CharId;
  account: Account;
  name: string;
  cls: ClassId;
  /** Country code; "" for none. */
  flag: string;
  flagChangeAt: ServerTime;
  /** Others see neither power nor equipment. */
  isHidden: boolean;

  level: number;
  xp: number;
  gold: number;
  attrs: Record<AttributeId, number>;
  statPoints: number;
  skillPoints: number;
  /** Learnt level by skill id. */
  skills: Record<string, number>;
  /** Mastery rank by skill id. */
  ranks: Record<string, number>;
  /** When a skill can be trained again. */
  readAt: Record<string, ServerTime>;
  /** Ids of the learnt recipes. */
  recipes: string[];
  miningXp: number;
  /** Bonuses won for good. */
  permanent: Bonus[];
  hp: number;
  mp: number;

  /** All three pages. */
  bag: BagSlot[];
  /** Rows of the third page that were bought. */
  goldRows: number;
  equipped: Partial<Record<EquipSlot, BagSlot>>;
  costumes: Partial<Record<CosmeticSlot, BagSlot>>;
  pets: OwnPets;
  mount: MountView;

  /** By skill id, "item:" with an item id, or "xp_scroll". */
  buffs: Map<string, { until: ServerTime; stats: Buffs }>;
  quests: Record<string, QuestProgress>;
  research: ResearchState;
  duel: { wins: number; losses: number };

  place: Place;
  /** Where the character goes back to from an arena or a battlefield. */
  returnTo: Place | null;
  /** The dungeon room that the character is in; `place` is where it returns to. */
  dungeon: { roomId: string; mapId: string } | null;
  /** Where the memory scroll leads. */
  memory: Place | null;
  memoryAt: ServerTime;
}
