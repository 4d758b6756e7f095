/** Builds the windows of items, chat and townsfolk, and routes their messages. */

import { gameEvents } from "#control/game-events";
import { dateAt } from "#platform/page/date-at";
import type { LoadedWorld } from "#session/load-map";
import type { WorldSession } from "#session/session-state";
import { UiController } from "#session/ui-controller/ui-controller";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { CharacterParts } from "./build-character";
import type { ControlParts } from "./build-controls";
import type { OverlayParts } from "./build-overlays";
import type { ViewParts } from "./build-views";

export interface InterfaceParts {
  ui: UiController;
}

export function buildInterface(
  session: WorldSession,
  { map }: LoadedWorld,
  { hud, entities, target, arena, combat, character, mount }: ViewParts & OverlayParts & CharacterParts & ControlParts,
): InterfaceParts {
  const { selfId, send, pending, pos, me, serverNow, vitals } = session;
  const ui = new UiController({
    mountUi: mount,
    map,
    host: hud.root,
    hud,
    entities,
    selfId,
    send,
    pending,
    skillBar: combat.skillBar,
    pos,
    me,
    serverNow,
    freezeSelf: () => vitals.freeze(ownMaximums(session)),
    releaseSelf() {
      const view = vitals.release();
      if (!view) return;
      hud.setSelf(view);
      character.setSelf(view);
    },
    warEnemy: () => session.parts?.guildWar.enemyGuild ?? null,
    duelOpponent: () => session.parts?.duel.opponentId ?? null,
    onPlayerClick(id) {
      target.select(null);
      session.parts?.social.selectPlayer(id);
    },
  });
  ui.inventory.attachCostumes({
    unequip: (slot) => ui.unequipCostume(slot),
    drop: (slot, ref) => ui.dropOnCostume(slot, ref),
  });
  ui.chat.onWhisperIn = () => gameEvents.emit("whisper", EMPTY_PAYLOAD);

  let clockOffset = 0;
  session.messages.route({
    announce: (message) => ui.onAnnounce(message),
    chat: (message) => ui.onChat(message),
    inspect: (view) => ui.onInspect(view),
    market: (page) => ui.onMarket(page),
    marketMine: (mine) => ui.onMarketMine(mine),
    marketEvent: (event) => ui.onMarketEvent(event),
    storage: (view) => ui.onStorage(view),
    autoPotion: (view) => ui.onAutoPotion(view),
  });
  // Routed before `arena`, which needs the server's clock from this message, whichever arrived first.
  session.messages.route({
    arenaEvents({ now, events }, arrivedAt) {
      clockOffset = now - dateAt(arrivedAt);
      ui.setArenaEvents(events, clockOffset);
    },
  });
  session.messages.route({ arena: (view) => arena.set(view, clockOffset) });
  return { ui };
}

function ownMaximums({ me }: WorldSession): { maxHp: number; maxMp: number } | null {
  const player = me();
  return player && { maxHp: player.maxHp, maxMp: player.maxMp };
}
