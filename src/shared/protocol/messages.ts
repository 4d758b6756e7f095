import type {
  BossCastEndMessage,
  BossCastMessage,
  BossShieldMessage,
  BuffMessage,
  CastMessage,
  DamageMessage,
  MountMessage,
  SpellMessage,
  StatusMessage,
} from "./combat-messages";
import type { MarketEvent, MarketMine, MarketPage, MarketQuery } from "./economy/market";
import type { StorageView } from "./economy/storage";
import type { TradeEvent, TradeView } from "./economy/trade";
import type { WheelResultMessage, WheelSpin, WheelView } from "./economy/wheel";
import type { GiftConsent, ItemRef } from "./items";
import type { AchievementsView, AchievementUnlocked, ProgressResult } from "./progress/achievements";
import type { CalendarView } from "./progress/calendar";
import type { DailyView } from "./progress/daily-tasks";
import type { LeaderboardsMessage } from "./progress/leaderboards";
import type { RestView } from "./progress/rest";
import type { SeasonTrack, SeasonView } from "./progress/season";
import type { ActionName, ActionResult, FamilyActions } from "./results";
import type { SelfView } from "./self-view";
import type { AnnounceMessage, PlayerAnnounceMessage } from "./social/announcements";
import type { ChatMessage, WhisperMessage } from "./social/chat";
import type { DuelEvent, DuelView } from "./social/duel";
import type { SocialEvent, SocialView } from "./social/friends";
import type { GuildEvent, GuildState } from "./social/guild";
import type { GuildWarEvent, GuildWarInfo, GuildWarLive } from "./social/guild-war";
import type { InspectView } from "./social/inspect";
import type { MailDraft, MailView } from "./social/mail";
import type { PartyEvent, PartyView, PartyVitals } from "./social/party";
import type { ProfileView } from "./social/profile";
import type { RankingsView } from "./social/rankings";
import type {
  AttributeId,
  CharId,
  CosmeticSlot,
  EmoteId,
  EmptyPayload,
  EntityId,
  EquipSlot,
  GuildId,
  HorseCoat,
  PetGearSlot,
  RequestId,
  ServerTime,
} from "./words";
import type { ArenaEvent, ArenaView } from "./world/arena";
import type { AutoHuntSettings, AutoHuntView } from "./world/auto-hunt";
import type { AutoPotionSettings, AutoPotionView } from "./world/auto-potion";
import type { ChannelCastMessage, ChannelsMessage } from "./world/channels";
import type { DungeonPrompt, DungeonRun } from "./world/dungeon";
import type { ScheduledEvent } from "./world/events";
import type { TravelCastMessage } from "./world/travel-cast";
import type { FarPlayer, WorldBossRow } from "./world/world-map";
import type { HiddenSpotMessage, VeinsMessage } from "./world/world-objects";

/** What the client sends: message type and payload. */
export interface ClientMessages {
  // Movement and combat
  /** Direction of length 1, or 0 to stand; the facing in radians from +x towards +z. */
  move: { dx: number; dz: number; facing: number };
  /** The attack is held down. */
  attack: { held: boolean };
  skill: { skillId: string; targetId?: EntityId };
  pickup: { dropId: string };
  /** On the horse or down. */
  mount: EmptyPayload;
  usePotion: { itemId: string };
  autoPotion: { settings: AutoPotionSettings };
  autoHuntStart: { settings: AutoHuntSettings };
  autoHuntStop: EmptyPayload;
  autoHuntSettings: { settings: AutoHuntSettings };

  // The world
  mineStart: { veinId: string };
  searchStart: { spotId: string };
  channelList: EmptyPayload;
  channelSwitch: { channel: number };
  mapGate: { gateId: string };
  teleport: { mapId: string };
  arenaEnter: { kind: string };
  dungeonEnter: { dungeonId: string };
  dungeonAnswer: { accept: boolean };
  /** Out of a dungeon, an arena or a guild war. */
  dungeonLeave: EmptyPayload;

  // The bag
  equip: { invIndex: number };
  unequip: { slot: EquipSlot };
  costumeEquip: { invIndex: number };
  costumeUnequip: { slot: CosmeticSlot };
  /** Names the pet to feed, or what a memory scroll shall do. */
  useItem: { uid: string; petUid?: string; mode?: "go" | "save" };
  moveItem: { from: ItemRef; to: ItemRef; qty?: number };
  splitStack: { invIndex: number; qty: number };
  lockItem: { uid: string; locked: boolean };
  bagSort: EmptyPayload;
  /** The next row. */
  invRowBuy: EmptyPayload;
  openChest: { uid: string };
  announceScroll: { uid: string; text: string };
  /** Valuable items go only when confirmed. */
  destroyItem: { uid: string; confirm?: true };
  bulkSell: { uids: string[] };
  bulkDestroy: { uids: string[]; confirm?: true };

  // The smith
  upgrade: ItemRef & GiftConsent & { blessing: boolean; protection: boolean; mitikConfirm?: true };
  enchantAdd: GiftConsent & { target: ItemRef };
  enchantChange: GiftConsent & { target: ItemRef };
  transfer: GiftConsent & { source: ItemRef; target: ItemRef };
  transferUndo: EmptyPayload;
  socketAdd: GiftConsent & { target: ItemRef; stoneUid: string };
  socketOpen: GiftConsent & { target: ItemRef };
  socketRemove: GiftConsent & { target: ItemRef; index: number };
  stoneCombine: { itemId: string };

  // Merchant, crafter, scholar, stable
  shopBuy: { itemId: string; qty: number };
  /** Without a quantity, sells the whole stack. */
  shopSell: { invIndex: number; qty?: number };
  sellJunk: EmptyPayload;
  craft: GiftConsent & { recipeId: string };
  fieldCraft: GiftConsent & { recipeId: string; count: number };
  researchStart: EmptyPayload;
  researchHandIn: EmptyPayload;
  researchSkip: EmptyPayload;
  mountCoat: { coat: HorseCoat };

  // Quests
  questAccept: { chain: string };
  questTurnIn: { chain: string };
  questAbandon: { chain: string };

  // The character
  allocStat: { attr: AttributeId };
  statReset: EmptyPayload;
  allocSkill: { skillId: string };
  skillReset: EmptyPayload;
  skillTrain: { skillId: string; boost?: true };

  // Pets
  petSummon: { uid: string };
  petDismiss: EmptyPayload;
  petRename: { uid: string; name: string };
  petRelease: { uid: string };
  petEquip: { uid: string; invIndex: number };
  petUnequip: { uid: string; slot: PetGearSlot };

  // Market and storage
  marketSearch: MarketQuery;
  marketMine: EmptyPayload;
  marketBuy: { id: number };
  marketList: { uid: string; price: number };
  marketCancel: { id: number };
  /** Without an id, collects everything in the box. */
  marketCollect: { id?: number };
  storageOpen: EmptyPayload;
  storagePut: { invIndex: number; slot?: number; qty?: number };
  storageTake: { slot: number; invIndex?: number; qty?: number };
  storageMove: { from: number; to: number };
  storageSort: EmptyPayload;
  storageGold: { deposit: number } | { withdraw: number };
  /** The next page. */
  storageBuyPage: EmptyPayload;

  // Trade and duel
  tradeRequest: { name: string };
  tradeRespond: { id: RequestId; accept: boolean };
  tradeAdd: { uid: string };
  tradeRemove: { uid: string };
  tradeGold: { gold: number };
  tradeConfirm: { rev: number };
  tradeCancel: EmptyPayload;
  duelRequest: { name: string };
  duelRespond: { id: RequestId; accept: boolean };

  // Shop, wheel, calendar, season
  premiumBuy: { productId: string };
  wheelView: EmptyPayload;
  wheelSpin: WheelSpin;
  calendarView: EmptyPayload;
  calendarClaim: EmptyPayload;
  restCollect: { double: boolean };
  seasonView: EmptyPayload;
  seasonClaim: { level: number; track: SeasonTrack };
  seasonClaimAll: EmptyPayload;

  // Achievements and daily tasks
  achievementsView: EmptyPayload;
  achievementClaim: { id: string };
  /** "" takes the title off. */
  achievementTitle: { id: string };
  dailyView: EmptyPayload;
  dailyClaim: { index: number };
  leaderboards: EmptyPayload;

  // Other players
  /** The links are uids of own items, in the order of the text. */
  chat: { text: string; links?: string[] };
  emote: { id: EmoteId };
  inspect: { playerId: EntityId };
  social: EmptyPayload;
  friendRequest: { name: string };
  friendRespond: { id: RequestId; accept: boolean };
  friendRemove: { id: CharId };
  block: { name: string };
  unblock: { id: CharId };
  vipGift: { charId: CharId };
  partyInvite: { name: string };
  partyRespond: { id: RequestId; accept: boolean };
  partyKick: { id: CharId };
  partyLead: { id: CharId };
  partyLeave: EmptyPayload;

  // Guild
  guild: EmptyPayload;
  guildCreate: { name: string };
  guildApply: { name: string };
  guildRespond: { guildId: GuildId; accept: boolean };
  guildInvite: { name: string };
  guildDecide: { id: CharId; accept: boolean };
  guildSetRank: { id: CharId; rank: "officer" | "member" };
  guildLead: { id: CharId };
  guildKick: { id: CharId };
  guildLeave: EmptyPayload;
  guildDeposit: { gold: number } | { uid: string };
  guildWithdraw: { gold: number } | { id: number };
  guildWarView: EmptyPayload;
  guildWarDeclare: { name: string; wager: number };
  guildWarRespond: { fromGuildId: GuildId; accept: boolean };
  guildWarCancel: EmptyPayload;
  guildWarJoin: EmptyPayload;

  // Rankings and profile
  rankings: EmptyPayload;
  rankingInspect: { charId: CharId };
  profileSet: { flag: string } | { sgHidden: boolean };

  // Mail
  mailOpen: EmptyPayload;
  mailRead: { id: number };
  /** Without an index, takes everything. */
  mailTake: { id: number; index?: number };
  mailDelete: { id: number };
  mailReturn: { id: number };
  mailSend: MailDraft;

  // Hints
  hintsView: EmptyPayload;
  hintSeen: { id: string };
  hintsReset: EmptyPayload;
}

/** What the server sends: message type and payload. */
export interface ServerMessages {
  self: SelfView;
  result: ActionResult;

  // Combat
  damage: DamageMessage;
  heal: { targetId: EntityId; amount: number };
  cast: CastMessage;
  spell: SpellMessage;
  status: StatusMessage;
  stun: { playerId: EntityId; ms: number };
  buff: BuffMessage;
  mount: MountMessage;
  bossCast: BossCastMessage;
  bossCastEnd: BossCastEndMessage;
  bossShield: BossShieldMessage;
  bossHeal: { bossId: EntityId; amount: number };
  /** The boss strikes a player again and again. */
  bossCombo: { playerId: EntityId };
  autoPotion: AutoPotionView;
  autoHunt: AutoHuntView;

  // The world
  /** A pet fetches the gold that lies there. */
  pet: { playerId: EntityId; x: number; z: number };
  veins: VeinsMessage;
  hiddenSpot: HiddenSpotMessage;
  travelCast: TravelCastMessage;
  channels: ChannelsMessage;
  channelCast: ChannelCastMessage;
  farPlayers: { p: FarPlayer[] };
  bosses: { now: ServerTime; list: WorldBossRow[] };
  events: { serverNow: ServerTime; active: ScheduledEvent[] };
  arenaEvents: { now: ServerTime; events: ArenaEvent[] };
  arena: ArenaView;
  dungeonPrompt: DungeonPrompt;
  dungeonPromptEnd: EmptyPayload;
  dungeon: DungeonRun;
  /** Name of the map that the character goes to; the room closes next. */
  teleport: { name: string };
  kicked: { reason: string };

  // Market, storage, trade, duel
  market: MarketPage;
  marketMine: MarketMine;
  marketEvent: MarketEvent;
  storage: StorageView;
  /** Null when the trade is over. */
  trade: { view: TradeView | null };
  tradeEvent: TradeEvent;
  /** Null when the duel is over. */
  duel: { view: DuelView | null };
  duelEvent: DuelEvent;

  // Wheel, calendar, season, achievements
  wheel: WheelView;
  wheelResult: WheelResultMessage;
  calendar: CalendarView;
  /** Null when nothing is left to collect. */
  rest: { view: RestView | null };
  season: SeasonView;
  achievements: AchievementsView;
  achievementUnlocked: AchievementUnlocked;
  daily: DailyView;
  leaderboards: LeaderboardsMessage;
  progressNotice: { text: string };
  progressResult: ProgressResult;

  // Other players
  chat: ChatMessage;
  whisper: WhisperMessage;
  announce: AnnounceMessage;
  playerAnnounce: PlayerAnnounceMessage;
  emote: { id: EmoteId; playerId: EntityId; name: string };
  inspect: InspectView;
  social: SocialView;
  socialEvent: SocialEvent;
  party: PartyView;
  partyEvent: PartyEvent;
  partyChat: { from: string; text: string };
  partyVitals: PartyVitals[];

  // Guild
  guild: GuildState;
  guildEvent: GuildEvent;
  guildChat: { from: string; text: string; flag: string };
  guildWar: GuildWarInfo;
  guildWarEvent: GuildWarEvent;
  guildWarLive: GuildWarLive;
  rankings: RankingsView;
  profile: ProfileView;

  // Mail and hints
  mail: MailView;
  mailNotice: { unread: number; text?: string };
  /** Ids of the hints that the player has closed. */
  hints: { seen: string[] };
}

/** The `action` that the answer to such a request bears. */
export type ActionOf<T extends keyof ClientMessages> = T extends keyof FamilyActions
  ? FamilyActions[T]
  : Extract<T, ActionName>;
