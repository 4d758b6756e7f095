import type { EQUIP_SLOTS } from "#shared/items/equip-slots";

export type ClassId = "warrior" | "assassin" | "mage";

export type BiomeId = "ova" | "sonbahar" | "vadi" | "col" | "buz" | "ates" | "tapinak";

export type EquipSlot = (typeof EQUIP_SLOTS)[number];

export type CosmeticSlot =
  "costume" | "weaponLook" | "mountLook" | "nameFrame" | "footRing" | "weaponGlow" | "armorGlow" | "skillFx" | "title";

export type PetGearSlot = "weapon" | "armor" | "helmet";

export type Rarity = "common" | "rare" | "epic" | "legendary";

/** Tiers above the rarities, set by the catalogue. */
export type RareTier = "nadir" | "cok_nadir" | "mitik";

export type AttributeId = "str" | "dex" | "vit" | "int";

export type PotionKind = "hp" | "mp";

export type HorseCoat = "brown" | "black" | "white" | "red";

/** Statuses that monsters lay on players. */
export type StatusKind = "poison" | "burn" | "bleed" | "slow" | "silence";

export type EmoteId =
  "selam" | "dans" | "otur" | "alkis" | "guler" | "aglar" | "evet" | "hayir" | "konus" | "bekle" | "zafer";

/** Graphics quality of the client. */
export type Quality = "low" | "high" | "ultra";

/** Session id of a player's connection, or id of a monster. */
export type EntityId = string;

/** Characters are known by this number beyond their connection. */
export type CharId = number;

/** A question from one player to another: friendship, party, trade, duel. */
export type RequestId = number;

export type GuildId = number;

/** Milliseconds since 1970 by the server's clock. */
export type ServerTime = number;

/** A place on the ground, in metres. */
export interface Point {
  x: number;
  z: number;
}

/** Two opposite corners, in any order. */
export interface Rect {
  x1: number;
  z1: number;
  x2: number;
  z2: number;
}

export interface Bonus {
  id: string;
  value: number;
  /** Name to show; the map's name of the bonus when absent. */
  name?: string;
}

/** Payload of messages that carry nothing. */
export type EmptyPayload = Record<string, never>;
