/** The server's answer to what the player did goes to the one who asked. */

import type { GameEvents } from "#control/game-events";
import { gameEvents } from "#control/game-events";
import type { WorldSession } from "#session/session-state";
import type { ActionResult } from "#shared/protocol/results";

const ITEM_EVENTS: ReadonlyMap<string, GameEvents["item"]["action"]> = new Map([
  ["equip", "equip"],
  ["unequip", "unequip"],
  ["moveItem", "move"],
  ["shopBuy", "trade"],
  ["shopSell", "trade"],
]);
const SOCIAL_ACTIONS: ReadonlySet<string> = new Set(["social", "party", "vipGift", "arenaEnter"]);
/** Nothing but the answer's words shows. */
const TOLD_ACTIONS: ReadonlySet<string> = new Set(["mount", "pet", "channel", "mine", "search"]);

export function onResult(session: WorldSession, result: ActionResult): void {
  const { action, ok, message } = result;
  const event = ok ? ITEM_EVENTS.get(action) : undefined;
  if (event) {
    session.payloads.item.action = event;
    gameEvents.emit("item", session.payloads.item);
  }
  if (SOCIAL_ACTIONS.has(action)) {
    session.messages.receive("socialResult", result);
    return;
  }
  const { parts } = session;
  if (!parts) return;
  const now = performance.now();
  if (action === "autoHunt") {
    parts.autoHunt.onResult(result);
    return;
  }
  if (action === "trade") {
    parts.trade.onResult(result);
    return;
  }
  if (action.startsWith("guild")) {
    parts.guild.onResult(result);
    return;
  }
  if (action === "duel") {
    parts.duel.onResult(result);
    return;
  }
  if (parts.calendar.onResult(result) || parts.season.onResult(result) || parts.dungeon.onResult(result)) return;
  if (TOLD_ACTIONS.has(action)) {
    if (message) parts.hud.notice(message, ok ? "ok" : "error");
    if (action === "mount") parts.ui.refreshCoats();
  } else if (!parts.ui.onResult(result, now)) parts.combat.onResult(result, now);
}
