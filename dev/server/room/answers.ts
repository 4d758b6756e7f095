import type { ActionOf, ClientMessages } from "#shared/protocol/messages";
import type { ActionName, ActionResult, FamilyActions } from "#shared/protocol/results";

/** What a request comes to; the room adds the word that the client waits for. */
export type Answer = Omit<ActionResult, "action">;

export function refused(message: string): Answer {
  return { ok: false, message };
}

export function done(extra: Omit<Answer, "ok"> = {}): Answer {
  return { ok: true, ...extra };
}

const FAMILIES: FamilyActions = {
  researchStart: "research",
  researchHandIn: "research",
  researchSkip: "research",
  mountCoat: "mount",
  questAccept: "quest",
  questTurnIn: "quest",
  questAbandon: "quest",
  petSummon: "pet",
  petDismiss: "pet",
  petRename: "pet",
  petRelease: "pet",
  petEquip: "pet",
  petUnequip: "pet",
  marketBuy: "market",
  marketList: "market",
  marketCancel: "market",
  marketCollect: "market",
  storageOpen: "storage",
  storagePut: "storage",
  storageTake: "storage",
  storageMove: "storage",
  storageSort: "storage",
  storageGold: "storage",
  storageBuyPage: "storage",
  tradeRequest: "trade",
  tradeRespond: "trade",
  tradeAdd: "trade",
  tradeRemove: "trade",
  tradeGold: "trade",
  tradeConfirm: "trade",
  tradeCancel: "trade",
  duelRequest: "duel",
  duelRespond: "duel",
  friendRequest: "social",
  friendRespond: "social",
  friendRemove: "social",
  block: "social",
  unblock: "social",
  partyInvite: "party",
  partyRespond: "party",
  partyKick: "party",
  partyLead: "party",
  partyLeave: "party",
  mailOpen: "mail",
  mailRead: "mail",
  mailTake: "mail",
  mailDelete: "mail",
  mailReturn: "mail",
  mailSend: "mail",
  autoHuntStart: "autoHunt",
  autoHuntStop: "autoHunt",
  autoHuntSettings: "autoHunt",
  rankingInspect: "inspect",
  dungeonEnter: "dungeon",
  channelSwitch: "channel",
  mineStart: "mine",
  searchStart: "search",
};

/** The word under which the client waits for the answer to a message. */
export function actionOf(type: string): ActionName {
  return Object.hasOwn(FAMILIES, type) ? FAMILIES[type as keyof FamilyActions] : (type as ActionName);
}

/** Only messages that have such a word can be answered. */
export type AnswerTo<T extends keyof ClientMessages> = [ActionOf<T>] extends [never] ? undefined : Answer | undefined;
