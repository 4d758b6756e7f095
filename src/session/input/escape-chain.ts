/** One press of Escape closes one thing; when nothing is open, it opens the game menu. */
import type { WorldParts } from "#session/parts/world-parts";
import { closeBagDialog, closeConfirm } from "#ui/frame/dialogs";
import { closeRecallDialog } from "#windows/mount/recall-dialog";
import { WINDOW_IDS, WINDOWS } from "#windows/window-list";

interface Closable {
  /** False when nothing was open. */
  close(parts: WorldParts): boolean;
}

const CLOSABLE = {
  ...WINDOWS,
  question: { close: () => closeConfirm() || closeBagDialog() || closeRecallDialog() },
  menu: { close: ({ menu, touch, channels }) => menu.back() || touch.escape() || channels.close() },
  /** A material that waits for an item, else the way to a chosen place. */
  current: { close: ({ ui, movement }) => ui.endChoice() || movement.endJourney() },
  questDialog: { close: ({ ui }) => ui.closeQuestDialog() },
  options: { close: ({ options }) => options.back() },
  trade: { close: ({ trade }) => trade.cancel() },
  autoHunt: { close: ({ autoHunt }) => autoHunt.escape() },
  dungeonGate: { close: ({ dungeon }) => dungeon.close() },
  mail: { close: ({ mail }) => mail.escape() },
  townAndBag: { close: ({ ui }) => ui.escape() },
  target: {
    close({ social, target }) {
      if (social.clearTarget()) return true;
      const had = target.targetId !== null;
      target.select(null);
      return had;
    },
  },
} satisfies Record<string, Closable>;

type Step = keyof typeof CLOSABLE;

/** These close first. Windows not named here follow in the order of `WINDOW_IDS`, then the target is cleared. */
const FIRST: readonly Step[] = [
  "question",
  "current",
  "menu",
  "questDialog",
  "quests",
  "options",
  "map",
  "trade",
  "autoHunt",
  "friends",
  "calendar",
  "season",
  "achievements",
  "dungeonGate",
  "mail",
  "townAndBag",
  "guild",
  "ranking",
];
const ORDER: readonly Step[] = [...FIRST, ...WINDOW_IDS.filter((id) => !FIRST.includes(id)), "target"];

/**
 * For the Escape that leaves full screen: takes back what waits for the next click, and a trade that the partner could
 * accept before the next press. Windows stay open, and the character goes on walking.
 */
export function escapeKeepingWindows({ ui, trade }: WorldParts): void {
  if (!closeBagDialog() && !ui.endChoice() && trade.isConfirmed) trade.cancel();
}

export function escapeChain(parts: WorldParts): void {
  const isClosed = ORDER.some((step) => CLOSABLE[step].close(parts));
  if (!isClosed) parts.menu.open();
}
