/**
 * Collects the texts that the page shows: names, the display and windows. Leaves out gates and postboxes, whose names
 * only show from near by, and the items in the bag, which are compared with the server's elsewhere.
 */
import type { RunningSession } from "#session/session-state";
import { WINDOW_IDS, WINDOWS } from "#windows/window-list";
import { pressKey } from "../page-hands";
import { pass } from "../virtual-time";

/**
 * Differs between two pages anyway: remaining times, health that returns, and the duel record, as a reload ends a duel.
 */
const MOVING = /[\d.]+ ?(gün|saat|sa|dakika|dk|sn|\/ [\d.]+)|Düello: \d+ G \/ \d+ M/g;
/** Windows that remember the player's choice, or whose figures the server counts again. */
const LEFT_OUT: ReadonlySet<string> = new Set(["ranking", "shop", "quests"]);
/** Skips what others say and do, messages that soon vanish, and windows, which are opened and read one by one. */
const NOT_READ =
  "[hidden], .chat, .labels, .damage-numbers, .notices, .moments, :is(.toast, .banner, .ach-toast):not(.show), " +
  ".onb-emote-menu, .onb-hint, .game-window, .points-panel";

export async function shownWords({ parts }: RunningSession): Promise<Set<string>> {
  const closeAll = async () => {
    for (let press = 0; press < 8; press++) {
      pressKey("Escape");
      await pass(50);
    }
    parts.menu.close();
  };
  await closeAll();
  await pass(60_000, 1_000); // requests of others run out, and whatever is said for a moment
  const shown = words(".nametag.self, .nametag.npc:not(.mail-tag, .gate-tag), .quest-tracker, .pt-frame");
  for (const el of document.querySelectorAll(".hud *")) {
    if (el.childElementCount === 0 && !el.closest(NOT_READ)) shown.push(el.textContent.replace(MOVING, ""));
  }
  for (const id of WINDOW_IDS) {
    if (LEFT_OUT.has(id)) continue;
    pressKey(WINDOWS[id].key);
    await pass(300);
    for (const tabs of document.querySelectorAll(".gw-tabs:not([hidden] *)")) tabs.querySelector("button")?.click();
    await pass(300);
    shown.push(...words(id === "inventory" ? ".inv-banner" : ".game-window, .points-panel"));
    await closeAll();
  }
  return new Set(shown);
}

function words(selector: string): string[] {
  return [...document.querySelectorAll<HTMLElement>(selector)].flatMap((el) => {
    if (el.closest("[hidden]")) return [];
    const seen = el.cloneNode(true) as HTMLElement;
    for (const part of seen.querySelectorAll("[hidden]")) part.remove();
    return seen.textContent.replace(MOVING, "");
  });
}
