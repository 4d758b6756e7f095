/**
 * Names, quests and windows as the page words them. Gates and letter boxes bear theirs only near by, and the bag is
 * compared with the server's already.
 */
import type { RunningSession } from "#session/session-state";
import { WINDOW_IDS, WINDOWS } from "#windows/window-list";
import { pressKey } from "../page-hands";
import { pass } from "../virtual-time";

/** Clocks, what heals meanwhile, and the duel that ends with the page. */
const MOVING = /[\d.]+ ?(gün|saat|sa|dakika|dk|sn|\/ [\d.]+)|Düello: \d+ G \/ \d+ M/g;
/** These keep what was chosen in them, or are counted anew. */
const LEFT_OUT: ReadonlySet<string> = new Set(["inventory", "ranking", "shop", "quests"]);

export async function shownWords({ parts }: RunningSession): Promise<Set<string>> {
  const closeAll = async () => {
    for (let press = 0; press < 8; press++) {
      pressKey("Escape");
      await pass(50);
    }
    parts.menu.close();
  };
  await closeAll();
  const shown = words(".nametag.self, .nametag.npc:not(.mail-tag, .gate-tag), .quest-tracker, .pt-frame");
  for (const id of WINDOW_IDS) {
    if (LEFT_OUT.has(id)) continue;
    pressKey(WINDOWS[id].key);
    await pass(300);
    for (const tabs of document.querySelectorAll(".gw-tabs:not([hidden] *)")) tabs.querySelector("button")?.click();
    await pass(300);
    shown.push(...words(".game-window, .points-panel"));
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
