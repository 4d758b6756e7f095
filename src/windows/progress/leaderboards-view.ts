import { withKeyNames } from "#control/input/key-placeholders";
import { appendEl } from "#platform/page/elements";
import { nameOfClass } from "#shared/character/classes";
import { formatNumber } from "#shared/number-texts";
import type { BoardRow, Leaderboard, LeaderboardsMessage } from "#shared/protocol/progress/leaderboards";
import type { CharId } from "#shared/protocol/words";
import { redrawFor } from "#ui/frame/redraw";

interface BoardKind {
  id: Leaderboard["id"];
  label: string;
  ofGuilds?: true;
  columns: [string, string, string];
  cells(row: BoardRow): [string, string, string];
  mine(row: BoardRow): string;
  empty: string;
}

const levelGuildValue = ({ level, guild, value }: BoardRow): [string, string, string] => [
  String(level ?? ""),
  guild || "—",
  formatNumber(value),
];

export const LEADERBOARDS: readonly BoardKind[] = [
  {
    id: "level",
    label: "Seviye",
    columns: ["Sv.", "Lonca", "Tecrübe"],
    cells: ({ level, value, guild, sub = 0 }) => [String(level ?? value), guild || "—", formatNumber(sub)],
    mine: ({ rank, value, sub = 0 }) => `Sen: ${rank}. – Sv. ${value} (${formatNumber(sub)} tecrübe)`,
    empty: "Henüz kimse yok.",
  },
  {
    id: "achievements",
    label: "Başarım",
    columns: ["Sv.", "Lonca", "Puan"],
    cells: levelGuildValue,
    mine: ({ rank, value }) => `Sen: ${rank}. – ${formatNumber(value)} başarım puanı`,
    empty: "Henüz başarım puanı olan yok. Başarımlar penceresine {achievements} ile bakabilirsin.",
  },
  {
    id: "worldBoss",
    label: "Dünya Boss'u",
    columns: ["Sv.", "Lonca", "En Yüksek Hasar"],
    cells: levelGuildValue,
    mine: ({ rank, value }) => `Sen: ${rank}. – rekorun ${formatNumber(value)} hasar`,
    empty: "Henüz Dünya Boss'una hasar veren yok.",
  },
  {
    id: "guildWar",
    label: "Lonca Savaşı",
    ofGuilds: true,
    columns: ["Üye", "Yenilgi", "Galibiyet"],
    cells: ({ members, losses, value }) => [String(members ?? ""), String(losses ?? 0), formatNumber(value)],
    mine: ({ rank, value }) => `Loncan: ${rank}. – ${formatNumber(value)} galibiyet`,
    empty: "Henüz lonca savaşı kazanan yok.",
  },
];

/** One page for each board, shown by the rankings window. */
export class LeaderboardsView {
  readonly pages = new Map(LEADERBOARDS.map(({ id }) => [id, appendEl("div", "rk-board")]));

  constructor(private readonly inspect: (id: CharId, name: string) => void) {
    this.set({ boards: [] });
  }

  set({ boards }: LeaderboardsMessage): void {
    for (const kind of LEADERBOARDS) {
      const board = boards.find(({ id }) => id === kind.id);
      const page = this.pages.get(kind.id)!;
      redrawFor(page, () => this.draw(page, kind, board ?? null));
    }
  }

  private draw(page: HTMLElement, kind: BoardKind, board: Leaderboard | null): void {
    page.replaceChildren();
    const table = appendEl("div", "rk-table", page);
    const name = appendEl("span", null, null, kind.ofGuilds ? "Lonca" : "Oyuncu");
    addRow(table, "rk-row rk-headrow", "#", name, kind.columns);
    if (!board) appendEl("div", "gd-note", table, "Yükleniyor…");
    else if (board.rows.length === 0) appendEl("div", "gd-note", table, withKeyNames(kind.empty));
    for (const row of board?.rows ?? []) this.addEntry(table, kind, row);
    if (!board) return;
    const none = kind.ofGuilds ? "Loncan bu sıralamada yok." : "Sen: sırada değilsin";
    appendEl("div", "rk-mine", page, board.me ? kind.mine(board.me) : none);
  }

  private addEntry(table: HTMLElement, kind: BoardKind, row: BoardRow): void {
    const { rank, name, id, cls } = row;
    const top = rank <= 3 ? ` top${rank}` : "";
    const label = appendEl("b", null, null, name);
    const el = addRow(table, `rk-row${kind.ofGuilds ? "" : " rk-click"}${top}`, `${rank}.`, label, kind.cells(row));
    if (kind.ofGuilds || id === undefined) return;
    if (cls) label.title = nameOfClass(cls);
    el.title = "Ekipmanına bak";
    el.onclick = () => this.inspect(id, name);
  }
}

function addRow(
  table: HTMLElement,
  className: string,
  rank: string,
  name: HTMLElement,
  [first, second, third]: readonly [string, string, string],
): HTMLElement {
  const row = appendEl(className.includes("rk-click") ? "button" : "div", className, table);
  appendEl("span", "rk-rank", row, rank);
  name.classList.add("rk-name");
  row.append(name);
  appendEl("span", "rk-lv", row, first);
  appendEl("span", "rk-guild", row, second);
  appendEl("span", "rk-sg", row, third);
  return row;
}
