/** What concerns the session itself: its end, the own character, the party's size. */
import { unansweredStore } from "#platform/server/session-stores";
import { changeMap, showDisconnect } from "#session/connection/leave-world";
import { onRoomClosed } from "#session/connection/room-closed";
import type { WorldSession } from "#session/session-state";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import { askForOpenWindows } from "#ui/frame/game-window";
import { TRADE_ENDED_AWAY_TEXT } from "#windows/trade/trade-controller";
import { onResult } from "./result-routing";
import { onSelf } from "./self-routing";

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
  });
  inbox.onMessage("farPlayers", ({ p }) => {
    session.farPlayers = Array.isArray(p) ? p : [];
  });
  inbox.onMessage("kicked", ({ reason }) => showDisconnect(session, "Bağlantı kesildi", reason));
  inbox.onMessage("teleport", ({ name }) => {
    session.teleportTarget = name;
    changeMap(session);
  });
  room.onLeave((code) => {
    const untold = session.parts?.trade.isOpen ? [TRADE_ENDED_AWAY_TEXT] : [];
    unansweredStore.set([...unansweredStore.take(), ...pending.unanswered(), ...untold]);
    void onRoomClosed(session, code);
  });

  room.onReconnect(() => {
    const now = performance.now();
    pending.resume(now);
    session.world?.moves.reset(); // of what was said meanwhile only the newest has arrived
    session.parts?.combat.syncAttack(now, true);
    askForOpenWindows();
    // What others did meanwhile was told to the old line, and the server cannot know that nobody has heard it.
    session.send("social", EMPTY_PAYLOAD);
    session.send("mailOpen", EMPTY_PAYLOAD);
    session.parts?.ui.chat.addSystem(MISSED_WORDS_TEXT);
  });
}
