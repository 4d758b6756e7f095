import type { ItemInstance } from "#shared/protocol/items";
import type { CharId, ClassId, GuildId, ServerTime } from "#shared/protocol/words";

export type GuildRole = "leader" | "officer" | "member";

export interface GuildState {
  /** Null outside a guild. */
  view: GuildView | null;
  invites: { guildId: GuildId; guildName: string; from: string }[];
  now: ServerTime;
  /** Whoever left a guild must wait until then. */
  cooldownUntil: ServerTime;
  /** What founding a guild takes. */
  createLevel: number;
  createGold: number;
}

export interface GuildView {
  name: string;
  /** 1 to 3 for the guilds at the top. */
  badge?: number;
  /** Place among the guilds. */
  ranking?: number;
  level: number;
  /** Experience in all; levelXp and nextXp are the totals at which the level starts and ends. */
  xp: number;
  levelXp: number;
  /** Null at the top level. */
  nextXp: number | null;
  /** More experience for the members. */
  xpBonusPercent: number;
  members: GuildMember[];
  memberCap: number;
  myRank: GuildRole;
  applications: { id: CharId; name: string; cls: ClassId; level: number }[];
  bankGold: number;
  bank: { id: number; item: ItemInstance }[];
  bankSlots: number;
  /** What the player may still take out today; null for any amount. */
  dailyLeft: { gold: number; items: number } | null;
  quests: GuildQuest[];
  log: GuildLogEntry[];
}

export interface GuildMember {
  id: CharId;
  name: string;
  cls: ClassId;
  level: number;
  /** Country code; "" for none. */
  flag: string;
  rank: GuildRole;
  contribution: number;
  online: boolean;
  mapName: string;
}

export interface GuildQuest {
  name: string;
  period: "daily" | "weekly";
  progress: number;
  target: number;
  done: boolean;
  rewardXp: number;
  rewardGold: number;
}

export type GuildLogAction =
  | "create"
  | "join"
  | "leave"
  | "kick"
  | "lead"
  | "deposit"
  | "withdraw"
  | "quest"
  | "war_wager"
  | "war_win"
  | "war_refund"
  | "war_lose"
  | "war_draw";

export interface GuildLogEntry {
  at: ServerTime;
  action: GuildLogAction;
  /** Of the player, the quest or the enemy. */
  name: string;
  gold: number;
  /** Text of the item; "" for none. */
  item: string;
}

export type GuildEvent =
  { kind: "invite"; guildId: GuildId; guildName: string; from: string; ms: number } | { kind: "notice"; text: string };
