/** Hands the own character's view to all parts that show it, and announces progress: levels, experience, a horse. */

import { gameEvents } from "#control/game-events";
import { withKeyNames } from "#control/input/key-placeholders";
import { setServerClock } from "#platform/server/server-clock";
import type { WorldParts } from "#session/parts/world-parts";
import type { WorldSession } from "#session/session-state";
import type { SelfView } from "#shared/protocol/self-view";
import { newLevelTitle } from "#shared/social/level-titles";
import { mountLockReason } from "#windows/mount/coat-choices";

type Viewer = { [Part in keyof WorldParts]: WorldParts[Part] extends { setSelf(view: SelfView): void } ? Part : never };
/**
 * Parts that get every view, even while `vitals` is frozen. If one is missing, it doesn't compile. The mail window
 * subscribes by itself.
 */
const AT_ONCE: Record<Exclude<Viewer[keyof Viewer], "hud" | "character" | "mail">, true> = {
  ui: true,
  wheel: true,
  guild: true,
  calendar: true,
  season: true,
};

export function onSelf(session: WorldSession, view: SelfView): void {
  const before = session.self;
  session.self = view;
  if (view.sys?.now !== undefined) setServerClock(view.sys.now);
  const shown = session.vitals.receive(view);
  const { parts } = session;
  if (!parts) return;
  if (shown) {
    parts.hud.setSelf(shown);
    parts.character.setSelf(shown);
  }
  showAtOnce(parts, view);
  if (before) tellProgress(session, parts, before, view);
}

/** Shows a view that arrived before the parts were built. */
export function showSelf(parts: WorldParts, view: SelfView): void {
  parts.hud.setSelf(view);
  parts.character.setSelf(view);
  showAtOnce(parts, view);
}

function showAtOnce(parts: WorldParts, view: SelfView): void {
  parts.combat.skillBar.setSelf(view);
  for (const part of Object.keys(AT_ONCE) as (keyof typeof AT_ONCE)[]) parts[part].setSelf(view);
  parts.buttons.setLocked("mount", mountLockReason(view.mount));
  parts.dungeon.refresh();
}

function tellProgress(session: WorldSession, parts: WorldParts, before: SelfView, view: SelfView): void {
  const { hud, floatXp } = parts;
  if (view.mount?.owned && !before.mount?.owned) {
    announce(parts, "Yeni binek: At!", withKeyNames(" {mount} ile bin, tekrar {mount} ile in."));
  }
  if (view.level === before.level && view.xp > before.xp) floatXp(view.xp - before.xp);
  if (view.level === before.level && view.xp < before.xp) hud.noteXpLoss(before.xp - view.xp, performance.now());
  if (view.level <= before.level) return;
  hud.toast(`Seviye atladın! Sv. ${view.level}`, "level", 3500);
  session.payloads.levelUp.level = view.level;
  gameEvents.emit("levelUp", session.payloads.levelUp);
  hud.notice(withKeyNames("Yeni puanlar: {character} (nitelik) ve {skills} (beceri)"), "ok");
  const title = newLevelTitle(session.world?.map.titles ?? [], before.level, view.level);
  if (title) announce(parts, `Yeni unvan: ${title.title}!`);
}

function announce({ ui }: WorldParts, text: string, more = ""): void {
  ui.banner.push(text, "medium", "title");
  ui.chat.addSystem(text + more);
}
