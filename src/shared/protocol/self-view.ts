import type { OwnPets } from "./catalogue/pets";
import type { QuestProgress } from "./catalogue/quests";
import type { ResearchState } from "./catalogue/research";
import type { BagSlot } from "./items";
import type { AttributeId, Bonus, ClassId, CosmeticSlot, EquipSlot, HorseCoat, ServerTime } from "./words";

/** The own character, sent whole after every change. */
export interface SelfView {
  name: string;
  cls: ClassId;
  level: number;
  xp: number;
  /** 0 at the highest level. */
  xpToNext: number;
  gold: number;
  /** Ejder Parası of the account. */
  premium?: number;
  vip?: VipStatus;

  attrs: Record<AttributeId, number>;
  statPoints: number;
  skillPoints: number;
  stats: DerivedStats;
  /** Battle power. */
  power?: number;
  /** What the summoned pet adds to it. */
  petPower?: PetPower | null;
  /** Bonuses won for good. */
  permanent?: Bonus[];
  /** Learnt level by skill id. */
  skills: Record<string, number>;
  duel?: { wins: number; losses: number };

  /** As long as the bag. */
  inventory: BagSlot[];
  /** Every slot is open when absent. */
  bag?: BagView;
  equipped: Partial<Record<EquipSlot, BagSlot>>;
  costumes: Partial<Record<CosmeticSlot, BagSlot>>;
  pets?: OwnPets;
  mount?: MountView;

  /** By quest id. */
  quests: Record<string, QuestProgress>;
  research?: ResearchState;
  sys?: SelfSystems;
}

export interface VipStatus {
  /** 0 without VIP. */
  level: number;
  active: boolean;
  until: ServerTime;
  points: number;
  /** Null at the top level. */
  nextPoints: number | null;
  xpPercent: number;
  goldPercent: number;
  dropPercent: number;
}

export interface DerivedStats {
  maxHp: number;
  maxMp: number;
  attack: number;
  defense: number;
  /** Per cent. */
  critChance: number;
  /** Per cent. */
  pierceChance: number;
  /** Per cent. */
  attackSpeedPct: number;
  /** Metres a second. */
  moveSpeed: number;
  damageReductionPct?: number;
  critDamagePct?: number;
  manaShieldPct?: number;
  /** Sums of all other bonuses by id. */
  bonus: Record<string, number>;
}

export interface PetPower {
  attack: number;
  maxHp: number;
  critChance: number;
}

/** The third page opens row by row, eight slots each. */
export interface BagView {
  /** Slots from the first on that take items. */
  placeable: number;
  /** Rows bought with gold. */
  goldRows: number;
  /** Gold for each of the five rows. */
  prices: number[];
  /** VIP opens the whole page. */
  vip: boolean;
}

export interface MountView {
  owned: boolean;
  coat: HorseCoat;
}

export interface SelfSystems {
  now?: ServerTime;
  /** Rank by skill id. */
  ranks?: Record<string, number>;
  /** When a skill can be trained again, by its id. */
  readAt?: Record<string, ServerTime>;
  /** Ids of the learnt recipes. */
  recipes?: string[];
  miningXp?: number;
  /** Where the memory scroll leads. */
  memory?: { mapId: string };
  /** When the scroll can be used again. */
  memoryAt?: ServerTime;
}
