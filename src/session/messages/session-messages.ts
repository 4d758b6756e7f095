/** Messages about the session itself: its end, a lost line, the own character, the party's size. */

import { reloadPage } from "#platform/page/reload-page";
import { unansweredStore } from "#platform/server/session-stores";
import { changeMap, showReplaced } from "#session/connection/leave-world";
import { MissedMessages } from "#session/connection/missed-messages";
import { onRoomClosed } from "#session/connection/room-closed";
import type { WorldSession } from "#session/session-state";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import { askForOpenWindows } from "#ui/frame/game-window";
import { onResult } from "./result-routing";
import { onSelf } from "./self-routing";

/** When the session ends normally, requests older than this don't count as unanswered: some never get an answer. */
const ANSWERED_WITHIN_MS = 1000;
const MISSED_WORDS_TEXT = "Bağlantın kopmuştu: bu sırada sana yazılanlar eksik olabilir";

export function registerSessionMessages(session: WorldSession): void {
  const { room, inbox, pending } = session;
  inbox.onMessage("self", (view) => {
    session.otherTabs.announce(view.name);
    onSelf(session, view);
    pending.onView();
  });
  inbox.onMessage("result", (result) => onResult(session, result));
  // These requests are answered by a message other than `result`.
  inbox.onMessage("progressResult", ({ action, ok }) => void pending.resolve(action, ok));
  inbox.onMessage("wheelResult", ({ ok }) => void pending.resolve("wheelSpin", ok));
  inbox.onMessage("storage", () => void pending.resolveShown("storage"));
  inbox.onMessage("inspect", () => void pending.resolveShown("inspect"));
  inbox.onMessage("autoPotion", ({ drank }) => {
    if (!drank) pending.resolveShown("autoPotion");
  });
  inbox.onMessage("mount", ({ playerId }) => {
    if (playerId === room.sessionId) pending.resolveShown("mount");
  });
  // The server sends the player's own chat message back, which confirms it.
  for (const type of ["chat", "partyChat", "guildChat"] as const) {
    inbox.onMessage(type, ({ from }) => {
      if (from === session.self?.name) pending.resolve("chat");
    });
  }
  inbox.onMessage("whisper", ({ dir }) => {
    if (dir === "out") pending.resolve("chat");
  });
  inbox.onMessage("party", ({ members, leaderId }) => {
    session.partySize = members.length;
    session.partyLeader = members.find(({ id }) => id === leaderId)?.name ?? "";
    session.parts?.fitPartySize(session.partySize);
    session.parts?.dungeon.refresh();
  });
  inbox.onMessage("farPlayers", ({ p }) => {
    session.farPlayers = Array.isArray(p) ? p : [];
  });
  inbox.onMessage("kicked", ({ reason }) => showReplaced(session, reason));
  inbox.onMessage("teleport", ({ name }) => {
    session.teleportTarget = name;
    changeMap(session);
  });
  const keepUnanswered = () => {
    const isMeant = session.ended && !session.connection.isDown;
    const since = isMeant ? performance.now() - ANSWERED_WITHIN_MS : 0;
    unansweredStore.set([...new Set([...unansweredStore.take(), ...pending.unanswered(since)])]);
  };
  room.onLeave((code) => {
    keepUnanswered();
    void onRoomClosed(session, code);
  });
  addEventListener("pagehide", keepUnanswered); // players reload the page when nothing seems to happen
  const missedMessages = new MissedMessages(inbox, session.connection, () => {
    if (session.ended) return;
    keepUnanswered();
    reloadPage();
  });

  room.onReconnect(() => {
    if (session.ended) {
      // The player left while the line was down: the character must not stay in the world.
      room.leave(true).catch(() => {});
      return;
    }
    const now = performance.now();
    const { parts } = session;
    const trade = parts?.trade.isOpen === true;
    missedMessages.expect({ self: pending.resume(now) || trade, trade });
    parts?.trade.resume();
    parts?.autoHunt.ask();
    session.world?.moves.reset(); // the server may have missed the last `move`: send it again
    parts?.combat.syncAttack(now, true);
    askForOpenWindows();
    // Updates about other players were lost with the old line, and the server doesn't know, so ask for the current
    // state.
    session.send("social", EMPTY_PAYLOAD);
    session.send("guild", EMPTY_PAYLOAD);
    session.send("mailOpen", EMPTY_PAYLOAD);
    parts?.ui.chat.addSystem(MISSED_WORDS_TEXT);
  });
}
