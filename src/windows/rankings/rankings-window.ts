import { withKeyNames } from "#control/input/key-placeholders";
import "./rankings.css";
import { CharacterPreview } from "#entities/preview/character-preview";
import { guildBadge } from "#entities/view/nametag-guild";
import { appendEl } from "#platform/page/elements";
import type { Send } from "#platform/server/room-link";
import { nameOfClass } from "#shared/character/classes";
import { formatCount } from "#shared/number-texts";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { PowerRankRow, RankingsView } from "#shared/protocol/social/rankings";
import type { CharId } from "#shared/protocol/words";
import { rankLineText } from "#shared/social/guild-rules";
import { makeFlagElement } from "#ui/chat/flag-elements";
import { GameWindow } from "#ui/frame/game-window";
import { redrawFor } from "#ui/frame/redraw";
import { RANKING } from "./ranking-entry";

const INSPECT_TIP = "Ekipmanına bak";
const PREVIEW = { width: 220, height: 260 };

interface Tab {
  button: HTMLElement;
  page: HTMLElement;
  onShow: (() => void) | null;
}

/** The strongest characters and guilds; the first of all turns on a stage. */
export class RankingsWindow extends GameWindow {
  private readonly tabBar: HTMLElement;
  private readonly tabs = new Map<string, Tab>();
  private readonly footer: HTMLElement;
  private readonly stage: HTMLElement;
  private readonly first: HTMLElement;
  private readonly preview: CharacterPreview;
  private readonly powerTable: HTMLElement;
  private readonly myPower: HTMLElement;
  private readonly guildTable: HTMLElement;
  private readonly myGuild: HTMLElement;
  private view: RankingsView | null = null;
  /** Page clock; null while the server names no next time. */
  private renewedAt: number | null = null;
  private tab = "power";

  constructor(
    host: HTMLElement,
    map: MapInfo,
    private readonly send: Send,
    readonly openInspect: (id: CharId, name: string) => void,
  ) {
    super(host, "rankings", RANKING.name, "ranking");
    this.tabBar = appendEl("div", "gw-tabs", this.root);
    this.footer = appendEl("div", "rk-refresh", this.root);

    const power = appendEl("div", "rk-power");
    this.stage = appendEl("div", "rk-first", power);
    this.stage.title = INSPECT_TIP;
    this.stage.onclick = () => {
      const row = this.view?.power[0];
      if (row) this.openInspect(row.charId, row.name);
    };
    appendEl("div", "rk-crown", this.stage, "1.");
    const canvas = appendEl("canvas", "rk-canvas", this.stage);
    Object.assign(canvas, PREVIEW);
    this.preview = new CharacterPreview(canvas, map.items);
    this.first = appendEl("div", "rk-first-info", this.stage);
    const right = appendEl("div", "rk-right", power);
    this.powerTable = appendEl("div", "rk-table", right);
    this.myPower = appendEl("div", "rk-mine", right);

    const guilds = appendEl("div", "rk-guilds");
    this.guildTable = appendEl("div", "rk-table", guilds);
    this.myGuild = appendEl("div", "rk-mine", guilds);

    this.addTab("power", "Savaş Gücü", power, null);
    this.addTab("guild", "Lonca", guilds, null);
    this.setTab("power");
    addEventListener("resize", () => this.turnPreview()); // a phone was turned
    setInterval(() => {
      if (this.isOpen && this.renewedAt !== null && this.renewedAt < performance.now()) this.ask();
      this.drawFooter();
    }, 10_000);
  }

  /** `onShow` runs each time the page becomes visible. */
  addTab(id: string, label: string, page: HTMLElement, onShow: (() => void) | null): void {
    const button = appendEl("button", "gw-tab", this.tabBar, label);
    button.onclick = () => this.setTab(id);
    page.classList.add("rk-page");
    page.hidden = true;
    this.footer.before(page);
    this.tabs.set(id, { button, page, onShow });
  }

  setTab(shown: string): void {
    this.tab = shown;
    for (const [id, { button, page }] of this.tabs) {
      button.classList.toggle("active", id === shown);
      page.hidden = id !== shown;
    }
    this.turnPreview();
    if (this.isOpen) this.tabs.get(shown)?.onShow?.();
  }

  /** `serverNow`: by the server's clock, which says when the places are counted again. */
  set(view: RankingsView, serverNow: number): void {
    this.view = view;
    redrawFor(this.root, () => {
      this.drawPower(view);
      this.drawGuilds(view);
    });
    const { nextAt, updatedAt } = view;
    const now = Math.max(serverNow, updatedAt ?? 0); // a clock that is behind would make the wait too long
    this.renewedAt = nextAt ? performance.now() + nextAt - now : null;
    this.drawFooter();
    this.turnPreview();
  }

  private drawFooter(): void {
    const left = this.renewedAt === null ? null : rankingsRefreshText(this.renewedAt - performance.now());
    this.footer.textContent = left && `Sıralama 10 dakikada bir yenilenir · ${left}`;
  }

  protected override opened(): void {
    this.turnPreview();
  }

  override ask(): void {
    this.send("rankings", EMPTY_PAYLOAD);
    this.tabs.get(this.tab)?.onShow?.();
  }

  protected override closed(): void {
    this.preview.stop();
  }

  /**
   * Runs the figure only while its stage is visible, which phones held upright hide: it would still cost frame time.
   */
  private turnPreview(): void {
    const isSeen = this.isOpen && this.tab === "power" && getComputedStyle(this.stage).display !== "none";
    if (isSeen && this.view) this.preview.show(this.view.firstLook);
    else this.preview.stop();
  }

  private drawPower({ power, me }: RankingsView): void {
    this.first.replaceChildren();
    const [best] = power;
    if (best) {
      const { cls, level, guild } = best;
      this.first.append(nameCell(best, 22));
      appendEl("div", "rk-first-sub", this.first, `${nameOfClass(cls)} · Sv.${level}`);
      appendEl("div", "rk-first-guild", this.first, guild ? `[${guild}]` : "Loncasız");
      appendEl("div", "rk-first-sg", this.first, `SG ${powerText(best.power)}`);
    } else {
      appendEl("div", "gd-note", this.first, "Henüz kimse yok.");
    }

    this.powerTable.replaceChildren();
    addRow(this.powerTable, "rk-headrow", ["#", "Oyuncu", "Sv.", "Lonca", "SG"]);
    for (const entry of power) {
      const { rank, charId, name, level, guild } = entry;
      const kind = rank <= 3 ? `rk-click top${rank}` : "rk-click";
      const cells = [`${rank}.`, nameCell(entry, 16), String(level), guild || "—", powerText(entry.power)];
      const row = addRow(this.powerTable, kind, cells);
      row.lastElementChild?.classList.toggle("hidden", entry.power === null);
      row.title = INSPECT_TIP;
      row.onclick = () => this.openInspect(charId, name);
    }
    this.myPower.textContent = rankLineText(me?.rank ?? null, me?.power ?? null);
  }

  private drawGuilds({ guilds, myGuild, highlightTop }: RankingsView): void {
    this.guildTable.replaceChildren();
    addRow(this.guildTable, "rk-headrow", ["#", "Lonca", "Sv.", "Üye", "Tecrübe"]);
    if (guilds.length === 0) {
      appendEl(
        "div",
        "gd-note",
        this.guildTable,
        withKeyNames("Henüz lonca yok. {guild} tuşuyla bir lonca kurabilirsin."),
      );
    }
    for (const { rank, name, badge, level, members, xp } of guilds) {
      const cell = appendEl("span");
      cell.append(guildBadge(badge ?? 0) ?? "", " ");
      appendEl("b", null, cell, name);
      const cells = [`${rank}.`, cell, String(level), String(members), formatCount(xp)];
      addRow(this.guildTable, rank <= highlightTop ? "hl" : "", cells);
    }
    this.myGuild.textContent = myGuildText(myGuild);
  }
}

function nameCell({ flag, name }: PowerRankRow, flagWidth: number): HTMLElement {
  const cell = appendEl("span", "rk-name");
  cell.append(makeFlagElement(flag, flagWidth) ?? "", " ");
  appendEl("b", null, cell, name);
  return cell;
}

function powerText(power: number | null): string {
  return power === null ? "Gizli" : formatCount(power);
}

function myGuildText(guild: RankingsView["myGuild"]): string {
  if (!guild) return "Bir loncada değilsin.";
  return guild.rank
    ? `Loncan: ${guild.rank}. – ${formatCount(guild.xp)} tecrübe`
    : "Loncan bir sonraki yenilemede sıralamaya girecek.";
}

function rankingsRefreshText(leftMs: number): string {
  const minutes = Math.max(0, Math.ceil(leftMs / 60_000));
  return minutes === 0 ? "Az sonra yenilenir" : `${minutes} dk sonra yenilenir`;
}

const COLUMNS = ["rk-rank", "rk-name", "rk-lv", "rk-guild", "rk-sg"];

function addRow(table: HTMLElement, kind: string, cells: readonly (string | Node)[]): HTMLElement {
  const tag = kind.startsWith("rk-click") ? "button" : "div";
  const row = appendEl(tag, `rk-row ${kind}`.trim(), table);
  for (const [column, cell] of cells.entries()) {
    const className = COLUMNS[column]!;
    if (typeof cell === "string") appendEl("span", className, row, cell);
    else {
      (cell as HTMLElement).classList.add(className);
      row.append(cell);
    }
  }
  return row;
}
