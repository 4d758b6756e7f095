/** What concerns the session itself: its end, the own character, the party's size. */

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

/** On a good line the server has had the time to answer what was asked earlier, if it had anything to say. */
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
  // Requests that are answered by something else.
  inbox.onMessage("progressResult", ({ action, ok }) => void pending.resolve(action, ok));
  inbox.onMessage("wheelResult", ({ ok }) => void pending.resolve("wheelSpin", ok));
  inbox.onMessage("storage", () => void pending.resolveShown("storage"));
  inbox.onMessage("inspect", () => void pending.resolveShown("inspect"));
  inbox.onMessage("autoPotion", ({ drank }) => {
    if (!drank) pending.resolveShown("autoPotion");
  });
  // The own words come back from the server.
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
  addEventListener("pagehide", keepUnanswered); // whoever sees nothing happen loads the page anew
  const missedMessages = new MissedMessages(inbox, session.connection, () => {
    if (session.ended) return;
    keepUnanswered();
    reloadPage();
  });

  room.onReconnect(() => {
    if (session.ended) {
      room.leave(true).catch(() => {}); // the player went while the line was down, and must not be left standing there
      return;
    }
    const now = performance.now();
    const { parts } = session;
    const trade = parts?.trade.isOpen === true;
    missedMessages.expect({ self: pending.resume(now) || trade, trade });
    parts?.trade.resume();
    parts?.autoHunt.ask();
    session.world?.moves.reset(); // of what was said meanwhile only the newest has arrived
    parts?.combat.syncAttack(now, true);
    askForOpenWindows();
    // What others did meanwhile was told to the old line, and the server cannot know that nobody has heard it.
    session.send("social", EMPTY_PAYLOAD);
    session.send("guild", EMPTY_PAYLOAD);
    session.send("mailOpen", EMPTY_PAYLOAD);
    parts?.ui.chat.addSystem(MISSED_WORDS_TEXT);
  });
}
