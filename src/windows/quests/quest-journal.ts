import { onKeysChange, withKeyNames } from "#control/input/key-placeholders";
import "./quest-journal.css";
import { appendEl } from "#platform/page/elements";
import type { QuestDef } from "#shared/protocol/catalogue/quests";
import { buildPointsPanel, GameWindow } from "#ui/frame/game-window";
import { redrawFor } from "#ui/frame/redraw";
import type { JournalRow } from "./journal-rows";
import { renderQuestDialogBody } from "./quest-body";
import type { QuestDialogView } from "./quest-model";

const TABS = { story: "Hikâye", daily: "Günlük" };
type Tab = keyof typeof TABS;

/** All quests of the world with the story of one of them; on the other page the daily tasks. */
export class QuestJournal extends GameWindow {
  /** Empty here; `DailyQuestsView` fills it. */
  readonly dailyHost: HTMLElement;
  /** Called whenever the daily tasks become visible. */
  onDailyShown: (() => void) | null = null;

  private readonly tabs = {} as Record<Tab, HTMLButtonElement>;
  private readonly pages: Record<Tab, HTMLElement>;
  private readonly list: HTMLElement;
  private readonly detail: HTMLElement;
  private shownTab: Tab = "story";
  private rowsKey = "";
  private detailKey = "";

  constructor(
    host: HTMLElement,
    private readonly abandon: (chain: string) => void,
    private readonly select: (chain: string) => void,
  ) {
    super(host, "quest-journal", "", null, buildPointsPanel);
    const title = this.root.querySelector(".pp-title")!;
    onKeysChange(() => {
      title.textContent = withKeyNames("Görevler ({quests})");
    });
    const tabs = appendEl("div", "gw-tabs qj-tabs", this.root);
    for (const tab of Object.keys(TABS) as Tab[]) {
      this.tabs[tab] = appendEl("button", "gw-tab", tabs, TABS[tab]);
      this.tabs[tab].onclick = () => this.showTab(tab);
    }
    const story = appendEl("div", "qj-page qj-story", this.root);
    this.list = appendEl("div", "qj-list", story);
    this.detail = appendEl("div", "qj-detail", story);
    this.dailyHost = appendEl("div", "qj-page qj-daily", this.root);
    this.pages = { story, daily: this.dailyHost };
    this.showTab("story");
  }

  get tab(): Tab {
    return this.shownTab;
  }

  showTab(tab: Tab, open = false): void {
    this.shownTab = tab;
    for (const name of Object.keys(TABS) as Tab[]) {
      this.tabs[name].classList.toggle("active", name === tab);
      this.pages[name].hidden = name !== tab;
    }
    if (open && !this.isOpen) this.open();
    else if (this.isOpen && tab === "daily") this.onDailyShown?.();
  }

  render(rows: readonly JournalRow[], selected: QuestDef | null, view: QuestDialogView | null): void {
    const rowsKey = JSON.stringify([rows, selected?.id]);
    const detailKey = JSON.stringify(view);
    const hasNewRows = rowsKey !== this.rowsKey;
    const hasNewDetail = detailKey !== this.detailKey;
    if (!hasNewRows && !hasNewDetail) return;
    this.rowsKey = rowsKey;
    this.detailKey = detailKey;
    redrawFor(this.root, () => {
      if (hasNewRows) this.list.replaceChildren(...rows.map((row) => this.makeRow(row, selected?.id)));
      if (!hasNewDetail) return;
      this.detail.replaceChildren();
      if (view) renderQuestDialogBody(this.detail, view);
    });
  }

  protected override opened(): void {
    if (this.shownTab === "daily") this.onDailyShown?.();
  }

  private makeRow({ chain, name, mapName, status, canAbandon }: JournalRow, selected: string | undefined): HTMLElement {
    const row = appendEl("div", chain === selected ? "qj-row selected" : "qj-row");
    row.dataset.chain = chain;
    const pick = appendEl("button", "qj-pick", row);
    const what = appendEl("span", "qj-name", pick);
    appendEl("b", null, what, name);
    appendEl("small", null, what, mapName);
    appendEl("span", "qj-status", pick, status);
    row.onclick = () => this.select(chain);
    if (canAbandon) {
      appendEl("button", "qj-abandon", row, "Bırak").onclick = (event) => {
        event.stopPropagation();
        this.abandon(chain);
      };
    }
    return row;
  }
}
