/** What concerns the session itself: its end, the own character, the party's size. */
import { unansweredStore } from "#platform/server/session-stores";
import { changeMap, showDisconnect } from "#session/connection/leave-world";
import { onRoomClosed } from "#session/connection/room-closed";
import type { WorldSession } from "#session/session-state";
import { askForOpenWindows } from "#ui/frame/game-window";
import { onResult } from "./result-routing";
import { onSelf } from "./self-routing";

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
    if (!session.ended) unansweredStore.set(pending.unanswered());
    void onRoomClosed(session, code);
  });

  room.onReconnect(() => {
    const now = performance.now();
    pending.resume(now);
    session.world?.moves.reset(); // of what was said meanwhile only the newest has arrived
    session.parts?.combat.syncAttack(now, true);
    askForOpenWindows();
  });
}
