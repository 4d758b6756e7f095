/** Hands each `result` of the server to the part of the game that sent the request. */

import type { GameEvents } from "#control/game-events";
import { gameEvents } from "#control/game-events";
import type { SentRequest } from "#platform/server/pending-requests";
import type { RunningSession, WorldSession } from "#session/session-state";
import { ownEntry } from "#shared/own-entry";
import type { ActionName, ActionResult } from "#shared/protocol/results";

/** `request`: the request that the result answers; null if it had already been given up. */
type Owner = (session: RunningSession, result: ActionResult, request: SentRequest | null, now: number) => void;

const bag: Owner = ({ parts }, result, request, now) => parts.ui.results.onItem(result, request, now);
const fight: Owner = ({ parts }, result, request, now) => parts.combat.onResult(result, request, now);
const social: Owner = ({ parts }, result) => parts.social.onResult(result);
const guild: Owner = ({ parts }, result) => parts.guild.onResult(result);
const calendar: Owner = ({ parts }, result) => parts.calendar.onResult(result);
const season: Owner = ({ parts }, result) => parts.season.onResult(result);
const dungeon: Owner = ({ parts }, result) => parts.dungeon.onResult(result);
/** Shows only the server's message. */
const told =
  (kind: "ok" | "info"): Owner =>
  ({ parts }, { ok, message }) => {
    if (message) parts.hud.notice(message, ok ? kind : "error");
  };
/** Shows a message only if the server refused: the player sees a success anyway. */
const refusal: Owner = ({ parts }, { ok, message }) => {
  if (!ok && message) parts.hud.notice(message, "error");
};
/** Also emits the game event that plays a sound. */
const item =
  (action: GameEvents["item"]["action"]): Owner =>
  (session, result, request, now) => {
    const { payloads } = session;
    payloads.item.action = action;
    if (result.ok) gameEvents.emit("item", payloads.item);
    bag(session, result, request, now);
  };

const OWNERS: Readonly<Record<ActionName, Owner>> = {
  skill: fight,
  pickup(session, result, request, now) {
    if (result.ok) gameEvents.emit("pickup", { gold: (result.gold ?? 0) > 0 });
    fight(session, result, request, now);
  },
  partyGold: fight,
  autoHunt: ({ parts }, result) => parts.autoHunt.onResult(result),

  equip: item("equip"),
  unequip: item("unequip"),
  moveItem: item("move"),
  shopBuy: item("trade"),
  shopSell: item("trade"),
  costumeEquip: bag,
  costumeUnequip: bag,
  useItem: bag,
  usePotion: ({ parts }, result, request, now) => parts.ui.quickRequests.onPotion(result, request, now),
  splitStack: bag,
  lockItem: bag,
  bagSort: bag,
  invRowBuy: told("ok"),
  announceScroll: bag,
  openChest: ({ parts }, result, request, now) => parts.ui.results.onChest(result, request, now),
  destroyItem: bag,
  bulkSell: bag,
  bulkDestroy: bag,
  sellJunk: bag,

  craft: bag,
  fieldCraft: bag,
  upgrade: bag,
  enchantAdd: bag,
  enchantChange: bag,
  transfer: bag,
  transferUndo: bag,
  socketAdd: bag,
  socketOpen: bag,
  socketRemove: bag,
  stoneCombine: bag,
  premiumBuy: bag,
  market(session, result, request, now) {
    told("ok")(session, result, request, now);
    const { ui } = session.parts;
    if (request) ui.searchMarketAgain();
    else ui.windows.market.onRefusal(); // of a search, which would be refused again and again
  },
  storage: told("ok"),
  research: ({ parts }, { ok, success, message }) => {
    if (message) parts.hud.notice(message, ok && success === false ? "info" : ok ? "ok" : "error");
  },
  quest: ({ parts }, result, request) => parts.ui.quests.onResult(result, request),
  teleport: refusal,

  allocStat: told("info"),
  statReset: told("info"),
  allocSkill: told("info"),
  skillReset: told("info"),
  skillTrain: bag,
  pet: told("ok"),
  mount: told("ok"),

  mine: told("ok"),
  search: told("ok"),
  channel: told("ok"),
  mapGate: told("info"),
  dungeon,
  dungeonReward: dungeon,

  chat({ parts }, { ok, message = "" }, request) {
    parts.ui.chat.addSystem(message, ok ? "system" : "error");
    if (!ok && request?.type === "chat") parts.ui.chat.takeBack(request.payload.text);
  },
  inspect(session, result, request, now) {
    refusal(session, result, request, now);
    if (request?.type === "inspect") session.parts.ui.inspect.refuse(request.payload.playerId);
    if (request?.type === "rankingInspect") session.parts.ui.inspect.refuse(`rank:${request.payload.charId}`);
  },
  social,
  party: social,
  vipGift: social,
  arenaEnter: social,
  trade: ({ parts }, result) => parts.trade.onResult(result),
  duel: ({ parts }, result) => parts.duel.onResult(result),
  mail: ({ parts }, result, request) => parts.mail.onResult(result, request),

  calendarClaim: calendar,
  restCollect: calendar,
  seasonClaim: season,
  seasonClaimAll: season,

  guildCreate: guild,
  guildApply: guild,
  guildRespond: guild,
  guildInvite: guild,
  guildDecide: guild,
  guildSetRank: guild,
  guildLead: guild,
  guildKick: guild,
  guildLeave: guild,
  guildDeposit: guild,
  guildWithdraw: guild,
  guildWarDeclare: guild,
  guildWarRespond: guild,
  guildWarCancel: guild,
  guildWarJoin: guild,
};

export function onResult(session: WorldSession, result: ActionResult): void {
  const owner = ownEntry(OWNERS, result.action) ?? told("info");
  const request = session.pending.resolve(result.action, result.ok);
  if (session.parts) owner(session as RunningSession, result, request, performance.now());
  else if (owner === social) session.messages.receive("socialResult", result);
}
