/** Hands the own character's view to all who show it, and tells what has changed for the better. */
import type { SelfView } from "../../../shared/protocol/self-view";
import { gameEvents } from "../../game-events";
import type { WorldSession } from "../session-state";

export function onSelf(session: WorldSession, view: SelfView): void {
  const before = session.self;
  session.self = view;
  const shown = session.vitals.receive(view);
  const { parts } = session;
  if (!parts) return;
  if (shown) parts.hud.setSelf(shown);
  if (before) tellProgress(session, parts, before, view);
}

function tellProgress(
  session: WorldSession,
  { hud }: NonNullable<WorldSession["parts"]>,
  before: SelfView,
  view: SelfView,
): void {
  if (view.level === before.level && view.xp < before.xp) hud.noteXpLoss(before.xp - view.xp, performance.now());
  if (view.level <= before.level) return;
  hud.toast(`Seviye atladın! Sv. ${view.level}`, "level", 3500);
  session.payloads.levelUp.level = view.level;
  gameEvents.emit("levelUp", session.payloads.levelUp);
  hud.notice("Yeni puanlar: C (nitelik) ve K (beceri)", "ok");
}
