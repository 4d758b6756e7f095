/**
 * How each type of request is handled until its answer arrives. Types without a row may be sent at any time and aren't
 * remembered, because nothing waits for their answer.
 */
import type { ClientMessages } from "#shared/protocol/messages";
import type { FamilyActions } from "#shared/protocol/results";

export interface RequestRule {
  /**
   * Which requests may be sent before the answer arrives. `same`: all except an identical one, which would be an
   * accidental second click. `one`: none with the same action, because the next one may cost more, or the player may no
   * longer want it after the first result. `any`: all. `now`: all, but the request itself is refused on a broken line,
   * because it would make no sense later.
   */
  next: "one" | "same" | "any" | "now";
  /** Shown if the answer is lost: where the player can check the result. Null if the result is visible anyway. */
  check: string | null;
  /** The request may move items that it doesn't name, or raise the price of the next one. */
  moves?: true;
  /**
   * How the server answers, if not by a `result`. `view`: by a view of what has changed; a `result` only means a
   * refusal. `either`: by a `result` or a view, whichever arrives first.
   */
  answer?: "view" | "either";
  /** The `self` view doesn't show what the request changes. */
  apart?: true;
  /** The server answers when the work is done, even if the line was broken since. */
  late?: true;
}

const BAG = "çantana bak";
const GEAR = "çantana ve kuşandıklarına bak";
const GOLD = "yeniden denemeden önce altınına ve çantana bak";
const MONEY = "yeniden denemeden önce Ejder Parana ve çantana bak";
const SMITH = "yeniden denemeden önce eşyana ve malzemelerine bak";
const POINTS = "nitelik ve beceri puanlarına bak";
const PETS = "petlerine bak";
const QUESTS = "Görevler penceresine bak";
const MARKET = "yeniden denemeden önce altınına ve pazardaki ilanlarına bak";
const DEPOT = "depona ve çantana bak";
const REWARDS = "ödül gelmiş olabilir, çantana bak";
const RESEARCH = "yeniden denemeden önce araştırmana ve malzemelerine bak";
const FRIENDS = "arkadaş listene bak";
const PARTY = "grubuna bak";
const GUILD = "loncana bak";
const VAULT = "yeniden denemeden önce lonca kasasına ve altınına bak";
const WAR = "yeniden denemeden önce lonca savaşlarına bak";
const POST = "gelen kutuna ve çantana bak";

/** Requests of these families cost something or move items, so each needs a row: a missing one doesn't compile. */
type Costly = "research" | "quest" | "pet" | "market";
type CostlyRules = {
  readonly [T in keyof FamilyActions as FamilyActions[T] extends Costly ? T : never]: RequestRule;
};

export const REQUEST_RULES: CostlyRules & { readonly [T in keyof ClientMessages]?: RequestRule } = {
  chat: { next: "now", check: "son yazdığın gitmemiş olabilir" },
  skill: { next: "now", check: null },
  pickup: { next: "now", check: BAG },
  usePotion: { next: "now", check: "iksirlerinin sayısına bak" },
  autoPotion: { next: "any", check: null, answer: "view" },
  tradeConfirm: { next: "now", check: null }, // sent later, it would complete a trade that the player cancels next

  equip: { next: "same", check: GEAR, moves: true },
  unequip: { next: "same", check: GEAR },
  costumeEquip: { next: "same", check: GEAR, moves: true },
  costumeUnequip: { next: "same", check: GEAR },
  useItem: { next: "same", check: BAG, moves: true },
  moveItem: { next: "same", check: BAG, moves: true },
  splitStack: { next: "one", check: BAG, moves: true },
  lockItem: { next: "same", check: BAG },
  bagSort: { next: "one", check: BAG, moves: true },
  invRowBuy: { next: "same", check: GOLD, moves: true },
  openChest: { next: "same", check: BAG, moves: true },
  announceScroll: { next: "same", check: "duyurun çıkmış olabilir, çantana bak" },
  destroyItem: { next: "same", check: BAG, moves: true },
  bulkSell: { next: "one", check: GOLD, moves: true },
  bulkDestroy: { next: "one", check: BAG, moves: true },

  upgrade: { next: "one", check: SMITH, moves: true },
  enchantAdd: { next: "one", check: SMITH, moves: true },
  enchantChange: { next: "one", check: SMITH, moves: true },
  transfer: { next: "one", check: SMITH, moves: true },
  transferUndo: { next: "one", check: SMITH },
  socketAdd: { next: "one", check: SMITH, moves: true },
  socketOpen: { next: "one", check: SMITH, moves: true },
  socketRemove: { next: "one", check: SMITH, moves: true },
  stoneCombine: { next: "one", check: SMITH, moves: true },

  shopBuy: { next: "same", check: GOLD, moves: true },
  shopSell: { next: "same", check: GOLD },
  sellJunk: { next: "one", check: GOLD, moves: true },
  craft: { next: "same", check: "yeniden denemeden önce malzemelerine bak", moves: true },
  fieldCraft: { next: "one", check: "üretim sürmüyorsa malzemelerine bak", late: true },
  researchStart: { next: "one", check: RESEARCH },
  researchHandIn: { next: "one", check: RESEARCH, moves: true },
  researchSkip: { next: "one", check: RESEARCH },
  mount: { next: "same", check: null, answer: "view" },
  mountCoat: { next: "one", check: "yeniden denemeden önce altınına ve atının rengine bak" },
  questAccept: { next: "same", check: QUESTS },
  questTurnIn: { next: "same", check: QUESTS, moves: true },
  questAbandon: { next: "same", check: QUESTS },

  allocStat: { next: "same", check: POINTS },
  statReset: { next: "one", check: POINTS },
  allocSkill: { next: "same", check: POINTS },
  skillReset: { next: "one", check: POINTS },
  skillTrain: { next: "one", check: "yeniden denemeden önce becerine ve malzemelerine bak", moves: true },
  petSummon: { next: "same", check: PETS },
  petDismiss: { next: "same", check: PETS },
  petRename: { next: "same", check: PETS },
  petRelease: { next: "same", check: PETS },
  petEquip: { next: "same", check: PETS, moves: true },
  petUnequip: { next: "same", check: PETS },

  marketBuy: { next: "same", check: MARKET },
  marketList: { next: "same", check: MARKET, moves: true },
  marketCancel: { next: "same", check: MARKET },
  marketCollect: { next: "same", check: "Pazar Kutuna ve çantana bak" },
  storageOpen: { next: "any", check: null, answer: "view" },
  storagePut: { next: "same", check: DEPOT, answer: "view" },
  storageTake: { next: "same", check: DEPOT, answer: "view" },
  storageMove: { next: "same", check: DEPOT, answer: "view", moves: true, apart: true },
  storageSort: { next: "same", check: null, answer: "view", moves: true, apart: true },
  storageGold: { next: "same", check: "yeniden denemeden önce depodaki altına bak", answer: "view" },
  storageBuyPage: {
    next: "one",
    check: "yeniden denemeden önce altınına ve deponun sayfalarına bak",
    answer: "either",
  },

  premiumBuy: { next: "same", check: MONEY },
  wheelSpin: {
    next: "one",
    check: "çark dönmüş olabilir, yeniden denemeden önce Ejder Parana, biletlerine ve çantana bak",
  },
  calendarClaim: { next: "one", check: REWARDS },
  restCollect: { next: "one", check: REWARDS },
  seasonClaim: { next: "same", check: REWARDS },
  seasonClaimAll: { next: "same", check: REWARDS },
  achievementClaim: { next: "same", check: REWARDS },
  achievementTitle: { next: "same", check: "unvanına bak" },
  dailyClaim: { next: "same", check: REWARDS },

  friendRequest: { next: "any", check: FRIENDS },
  friendRespond: { next: "same", check: FRIENDS, apart: true },
  friendRemove: { next: "any", check: FRIENDS },
  block: { next: "any", check: FRIENDS },
  unblock: { next: "any", check: FRIENDS },
  inspect: { next: "any", check: null, answer: "view" },
  rankingInspect: { next: "any", check: null, answer: "view" },
  vipGift: { next: "one", check: "VIP hediyen gitmiş olabilir, yeniden denemeden önce Ejder Parana bak" },
  partyInvite: { next: "any", check: PARTY },
  partyRespond: { next: "any", check: PARTY },
  partyKick: { next: "any", check: PARTY },
  partyLead: { next: "any", check: PARTY },
  partyLeave: { next: "any", check: PARTY },

  guildCreate: { next: "one", check: "yeniden denemeden önce altınına ve loncana bak" },
  guildApply: { next: "any", check: GUILD },
  guildRespond: { next: "same", check: GUILD, apart: true },
  guildInvite: { next: "any", check: GUILD },
  guildDecide: { next: "same", check: GUILD, apart: true },
  guildSetRank: { next: "any", check: GUILD },
  guildLead: { next: "any", check: GUILD },
  guildKick: { next: "any", check: GUILD },
  guildLeave: { next: "any", check: GUILD },
  guildDeposit: { next: "same", check: VAULT, moves: true, answer: "either" },
  guildWithdraw: { next: "same", check: VAULT },
  guildWarDeclare: { next: "one", check: WAR },
  guildWarRespond: { next: "same", check: WAR, apart: true },
  guildWarCancel: { next: "any", check: WAR },

  mailOpen: { next: "any", check: null },
  mailRead: { next: "any", check: null },
  mailTake: { next: "same", check: POST, moves: true },
  mailDelete: { next: "same", check: POST },
  mailReturn: { next: "same", check: POST },
  mailSend: {
    next: "one",
    check: "postan gitmiş olabilir, yeniden göndermeden önce altınına bak",
    moves: true,
  },

  teleport: { next: "one", check: null },
  dungeonEnter: { next: "one", check: null, late: true },
};
