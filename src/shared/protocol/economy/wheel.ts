import type { ClassId } from "#shared/protocol/words";

export type WheelTier = "siradan" | "nadir" | "destansi" | "buyuk";

export interface WheelDef {
  /** In the order of the disc. */
  prizes: WheelPrize[];
  /** Ejder Parası. */
  cost: number;
  x10Cost: number;
  freePerDay: number;
  /** A prize of the top tier comes at this spin at the latest; 0 without a guarantee. */
  pitySpins: number;
  freeCountsPity: boolean;
  /** Paid back for a look that the account has, per cent of the shop price. */
  duplicatePercent: number;
}

export interface WheelPrize {
  id: string;
  name: string;
  tier: WheelTier;
  kind: "item" | "class_item" | "ep" | "gold" | "vip";
  /** With `item`. */
  itemId?: string;
  /** With `class_item`. */
  classItems?: Partial<Record<ClassId, string>>;
  /** Pieces, Ejder Parası, gold or days. */
  qty: number;
  weight: number;
  /** Worth in Ejder Parası; ranks the prizes of a tier. */
  epValue: number;
}

export interface WheelView {
  freeLeft: number;
  /** Until the free spins return. */
  resetInMs: number;
  /** Spins until the guaranteed prize. */
  pityLeft: number;
}

export type WheelSpin = { count: 1; pay: "free" | "ep" | "ticket" } | { count: 10; pay: "ep" };

export interface WheelSpinResult {
  prizeId: string;
  /** Ejder Parası in place of a look that the account has; else 0. */
  refund: number;
  /** The bag was full. */
  mailed: boolean;
  /** The guaranteed spin. */
  pity: boolean;
}

export interface WheelResultMessage {
  ok: boolean;
  message: string;
  results?: WheelSpinResult[];
  view: WheelView;
}
