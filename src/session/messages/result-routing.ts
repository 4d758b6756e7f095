/** The server's answer to what the player did goes to the one who asked. */

import type { GameEvents } from "#control/game-events";
import { gameEvents } from "#control/game-events";
import type { RunningSession, WorldSession } from "#session/session-state";
import { ownEntry } from "#shared/own-entry";
import type { ActionName, ActionResult } from "#shared/protocol/results";

type Owner = (session: RunningSession, result: ActionResult, now: number) => void;

const ui: Owner = ({ parts }, result, now) => parts.ui.onResult(result, now);
const fight: Owner = ({ parts }, result, now) => parts.combat.onResult(result, now);
const social: Owner = ({ parts }, result) => parts.social.onResult(result);
const guild: Owner = ({ parts }, result) => parts.guild.onResult(result);
const calendar: Owner = ({ parts }, result) => parts.calendar.onResult(result);
const season: Owner = ({ parts }, result) => parts.season.onResult(result);
const dungeon: Owner = ({ parts }, result) => parts.dungeon.onResult(result);
/** Nothing but its words shows. */
const told =
  (kind: "ok" | "info"): Owner =>
  ({ parts }, { ok, message }) => {
    if (message) parts.hud.notice(message, ok ? kind : "error");
  };
/** Can be heard as well. */
const item =
  (action: GameEvents["item"]["action"]): Owner =>
  (session, result, now) => {
    const { payloads } = session;
    payloads.item.action = action;
    if (result.ok) gameEvents.emit("item", payloads.item);
    ui(session, result, now);
  };

const OWNERS: Readonly<Record<ActionName, Owner>> = {
  skill: fight,
  pickup(session, result, now) {
    if (result.ok) gameEvents.emit("pickup", { gold: (result.gold ?? 0) > 0 });
    fight(session, result, now);
  },
  partyGold: fight,
  autoHunt: ({ parts }, result) => parts.autoHunt.onResult(result),

  equip: item("equip"),
  unequip: item("unequip"),
  moveItem: item("move"),
  shopBuy: item("trade"),
  shopSell: item("trade"),
  costumeEquip: ui,
  costumeUnequip: ui,
  useItem: ui,
  usePotion: ui,
  splitStack: ui,
  lockItem: ui,
  bagSort: ui,
  invRowBuy: told("ok"),
  announceScroll: ui,
  openChest: ui,
  destroyItem: ui,
  bulkSell: ui,
  bulkDestroy: ui,
  sellJunk: ui,

  craft: ui,
  fieldCraft: ui,
  upgrade: ui,
  enchantAdd: ui,
  enchantChange: ui,
  transfer: ui,
  transferUndo: ui,
  socketAdd: ui,
  socketOpen: ui,
  socketRemove: ui,
  stoneCombine: ui,
  premiumBuy: ui,
  market: ui,
  storage: ui,
  research: ui,
  quest: ui,
  teleport: ui,

  allocStat: told("info"),
  statReset: told("info"),
  allocSkill: told("info"),
  skillReset: told("info"),
  skillTrain: ui,
  pet: told("ok"),
  mount: told("ok"),

  mine: told("ok"),
  search: told("ok"),
  channel: told("ok"),
  mapGate: told("info"),
  dungeon,
  dungeonReward: dungeon,

  chat: ui,
  inspect: ui,
  social,
  party: social,
  vipGift: social,
  arenaEnter: social,
  trade: ({ parts }, result) => parts.trade.onResult(result),
  duel: ({ parts }, result) => parts.duel.onResult(result),
  mail: ({ parts }, result) => parts.mail.onResult(result),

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
  if (session.parts) owner(session as RunningSession, result, performance.now());
  else if (owner === social) session.messages.receive("socialResult", result);
}
