/**
 * The one way to the server for all that the player asks. What costs or moves something passes the guard of the waiting
 * requests, whichever window sends it.
 */
import { actionOf } from "#shared/protocol/action-of";
import type { ClientMessages } from "#shared/protocol/messages";
import type { PendingRequests } from "./pending-requests";
import type { Request, Send } from "./room-link";

/**
 * `one`: only one at a time under the word of its answer. `same`: others may follow, the same one not; whoever empties
 * a depot is quicker than the line.
 */
const GUARDS: { readonly [T in keyof ClientMessages]?: "one" | "same" } = {
  equip: "one",
  unequip: "one",
  costumeEquip: "one",
  costumeUnequip: "one",
  useItem: "one",
  usePotion: "same",
  moveItem: "same",
  splitStack: "one",
  lockItem: "one",
  bagSort: "one",
  invRowBuy: "one",
  openChest: "one",
  announceScroll: "one",
  destroyItem: "one",
  bulkSell: "one",
  bulkDestroy: "one",

  upgrade: "one",
  enchantAdd: "one",
  enchantChange: "one",
  transfer: "one",
  transferUndo: "one",
  socketAdd: "one",
  socketOpen: "one",
  socketRemove: "one",
  stoneCombine: "one",

  shopBuy: "one",
  shopSell: "one",
  sellJunk: "one",
  craft: "one",
  fieldCraft: "one",
  researchStart: "one",
  researchHandIn: "one",
  researchSkip: "one",
  mountCoat: "one",
  questAccept: "one",
  questTurnIn: "one",
  questAbandon: "one",

  allocStat: "one",
  statReset: "one",
  allocSkill: "one",
  skillReset: "one",
  skillTrain: "one",
  petSummon: "one",
  petDismiss: "one",
  petRename: "one",
  petRelease: "one",
  petEquip: "one",
  petUnequip: "one",

  marketBuy: "one",
  marketList: "one",
  marketCancel: "one",
  marketCollect: "one",
  storagePut: "same",
  storageTake: "same",
  storageMove: "same",
  storageGold: "same",
  storageBuyPage: "one",

  premiumBuy: "one",
  wheelSpin: "one",
  calendarClaim: "one",
  restCollect: "one",
  seasonClaim: "one",
  seasonClaimAll: "one",
  achievementClaim: "one",
  achievementTitle: "one",
  dailyClaim: "one",

  vipGift: "one",
  guildCreate: "one",
  guildDeposit: "same",
  guildWithdraw: "same",
  guildWarDeclare: "one",
  // All mail is answered alike: only one at a time tells which of them was refused.
  mailOpen: "one",
  mailRead: "one",
  mailTake: "one",
  mailDelete: "one",
  mailReturn: "one",
  mailSend: "one",

  teleport: "one",
  dungeonEnter: "one",
};

export function guardedSend(pending: PendingRequests, send: Send): Request {
  return (type, payload) => {
    const guard = GUARDS[type];
    const about = guard === "same" ? JSON.stringify(payload) : "";
    if (guard && !pending.begin(actionOf(type) + about, performance.now())) return false;
    send(type, payload);
    return true;
  };
}
