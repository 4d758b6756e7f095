/** The game menu's entry for leaving a dungeon, an arena or a battlefield. */

import { withKeyNames } from "#control/input/key-placeholders";
import type { WorldSession } from "#session/session-state";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import { confirmDialog, type DetailLine } from "#ui/frame/dialogs";
import type { GameMenu, GameMenuOptions } from "#windows/menu/game-menu";

interface Exit {
  /** Label of the button; if absent, the menu's default. */
  label?: string;
  question: string;
  lines: readonly DetailLine[];
}

const WAR: Exit = {
  label: "Savaştan Çık",
  question: "Savaş alanından çıkılsın mı?",
  lines: ["Geldiğin yere dönersin.", "Savaş sürüyorsa Lonca penceresinden ({guild} → Savaş) yeniden katılabilirsin."],
};
const ARENA: Exit = {
  label: "Meydandan Çık",
  question: "Meydandan çıkılsın mı?",
  lines: [
    "Geldiğin yere, Işınlayıcı'nın yanına dönersin.",
    "Etkinlik sürüyorsa yeniden girebilirsin; verdiğin hasar sayılmaya devam eder.",
  ],
};
const DUNGEON: Exit = {
  question: "Zindandan çıkılsın mı?",
  lines: [
    "Kasabaya, zindan kapısının yanına dönersin.",
    { text: "Bu zindandaki yerini kaybedersin; geri giremezsin.", danger: true },
  ],
};

/** Entries for the game menu; none on open maps. */
export function leavePlaceActions(
  session: WorldSession,
  map: MapInfo,
  host: HTMLElement,
  menu: () => GameMenu,
): Pick<GameMenuOptions, "leaveDungeon" | "leaveDungeonLabel"> {
  const exit = map.guildWar ? WAR : map.arena ? ARENA : map.dungeon ? DUNGEON : null;
  if (!exit) return {};
  return {
    leaveDungeonLabel: exit.label,
    async leaveDungeon() {
      if (session.ended) return;
      const lines = exit.lines.map((line) => (typeof line === "string" ? withKeyNames(line) : line));
      if (!(await confirmDialog(host, exit.question, lines, "Evet, çık")) || session.ended) return;
      menu().close();
      session.send("dungeonLeave", EMPTY_PAYLOAD);
    },
  };
}
