/** Builds trading between players, and the shop's wheel of fortune. */

import { gameEvents } from "#control/game-events";
import { gameCanvas } from "#platform/page/page";
import type { LoadedWorld } from "#session/load-map";
import type { WorldSession } from "#session/session-state";
import { buildRequestStack } from "#windows/social/request-cards";
import { TradeController } from "#windows/trade/trade-controller";
import { installTradeDrop } from "#windows/trade/trade-drop";
import { WheelController } from "#windows/wheel/wheel-controller";
import type { InterfaceParts } from "./build-interface";
import type { ViewParts } from "./build-views";

export interface TradeParts {
  /** Holds the cards with other players' requests. */
  requestStack: HTMLElement;
  trade: TradeController;
  wheel: WheelController;
}

export function buildTrade(
  session: WorldSession,
  { map, sound }: LoadedWorld,
  { hud, entities, ui }: ViewParts & InterfaceParts,
): TradeParts {
  const { send, pending, payloads, selfId } = session;
  const requestStack = buildRequestStack(hud.root);
  const trade = new TradeController({
    host: hud.root,
    promptsHost: requestStack,
    map,
    tooltip: ui.tooltip,
    hud,
    chat: ui.chat,
    send,
    self: () => session.self,
    onOpen: () => ui.beginTrade(),
    onClose: () => ui.endTrade(),
    onOffer: (uids) => ui.inventory.setLocked(uids),
    onDone() {
      payloads.item.action = "trade";
      gameEvents.emit("item", payloads.item);
    },
  });
  ui.trade = trade;
  installTradeDrop({
    canvas: gameCanvas,
    players: entities.players,
    selfId,
    playerByName: (x, y) => entities.playerByName(x, y),
    playerAtScreen: (x, y) => entities.playerAtScreen(x, y),
    drop(_, name, ref, distance) {
      const { self } = session;
      const item = "slot" in ref ? self?.equipped[ref.slot] : self?.inventory[ref.invIndex];
      trade.dropOnPlayer(name, item ?? null, "slot" in ref, distance);
    },
  });
  const wheel = new WheelController({
    map,
    shop: ui.shop,
    send,
    pending,
    notice: (text, kind) => hud.notice(text, kind),
    system: (text) => ui.chat.addSystem(text),
    play: (key, gain) => sound.play(key, gain),
  });
  session.messages.route({
    trade: (message) => trade.onView(message),
    tradeEvent: (event) => trade.onEvent(event),
    wheel: (view) => wheel.onWheel(view),
    wheelResult: (message) => wheel.onWheelResult(message),
  });
  return { requestStack, trade, wheel };
}
