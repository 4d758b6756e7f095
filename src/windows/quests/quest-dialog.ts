import { appendEl } from "#platform/page/elements";
import type { QuestDef } from "#shared/protocol/catalogue/quests";
import { questGiverNpc } from "#shared/quests/quests";
import { onPress } from "#ui/frame/on-press";
import { redrawFor } from "#ui/frame/redraw";
import { dailyQuestsHook } from "./daily-quests-hook";
import { renderQuestDialogBody } from "./quest-body";
import type { QuestDialogView, QuestGiverRow } from "./quest-model";
import { buildSpeechBox } from "./speech-box";

/** What a quest giver says: which quests he has, or one of them and what can be done about it. */
export class QuestDialog {
  /** Set before `openList`: leads from a chain back to the list. */
  onBack: (() => void) | null = null;

  private readonly root: HTMLElement;
  private shownChain = "";
  private isList = false;
  private cameFromList = false;
  /** What was drawn last. Without a change nothing is redrawn, so that a pressed button keeps its click. */
  private key = "";

  constructor(
    host: HTMLElement,
    private readonly act: (action: "accept" | "turnIn", chain: string) => void,
  ) {
    this.root = buildSpeechBox(host);
  }

  get isOpen(): boolean {
    return !this.root.hidden;
  }

  /** Id of the shown chain, else "". */
  get chain(): string {
    return this.isOpen ? this.shownChain : "";
  }

  get showsList(): boolean {
    return this.isOpen && this.isList;
  }

  /** True when the shown chain was picked from a list. Pass it to `open` when only the view is new. */
  get hasBack(): boolean {
    return this.cameFromList;
  }

  open(chain: QuestDef, view: QuestDialogView, withBack = false): void {
    this.shownChain = chain.id;
    this.isList = false;
    this.cameFromList = withBack;
    this.draw([chain.id, view, withBack], () => {
      renderQuestDialogBody(this.root, view);
      const row = this.addButtons(questGiverNpc(chain) === "quest" && !withBack);
      if (withBack && this.onBack) appendEl("button", "qd-back", row, "Geri").onclick = this.onBack;
      if (view.button) this.addAction(row, chain.id, view.button);
    });
  }

  openList(
    title: string,
    rows: readonly QuestGiverRow[],
    pick: (chain: string) => void,
    /** Offers the daily tasks as well. */
    daily: boolean,
  ): void {
    this.shownChain = "";
    this.isList = true;
    this.cameFromList = false;
    this.draw([title, rows, daily], () => {
      appendEl("div", "dialog-text qd-title", this.root, title);
      const list = appendEl("div", "qd-list", this.root);
      for (const row of rows) addPick(list, row, pick);
      this.addButtons(daily);
    });
  }

  close(): boolean {
    if (!this.isOpen) return false; // called in every frame: setting `hidden` again would cause a style recalculation
    this.root.hidden = true;
    return true;
  }

  private draw(content: unknown, fill: () => void): void {
    const key = JSON.stringify([content, dailyQuestsHook.openDaily !== null]);
    this.root.hidden = false;
    if (key !== this.key) {
      this.key = key;
      redrawFor(this.root, () => {
        this.root.replaceChildren();
        fill();
      });
    }
  }

  private addButtons(daily: boolean): HTMLElement {
    const row = appendEl("div", "row", this.root);
    appendEl("button", "dialog-no", row, "Kapat").onclick = () => this.close();
    const { openDaily } = dailyQuestsHook;
    if (daily && openDaily) {
      onPress(appendEl("button", "qd-daily", row, "Günlük Görevler"), () => {
        this.close();
        openDaily();
      });
    }
    return row;
  }

  private addAction(row: HTMLElement, chain: string, { label, action }: NonNullable<QuestDialogView["button"]>): void {
    const button = appendEl("button", "primary qd-button", row, label);
    button.dataset.action = action;
    onPress(button, () => this.act(action, chain));
  }
}

function addPick(
  list: HTMLElement,
  { chain, name, tag, status, rank }: QuestGiverRow,
  pick: (chain: string) => void,
): void {
  const row = appendEl("button", `qd-pick qd-pick-${rank}`, list);
  row.dataset.chain = chain;
  const what = appendEl("span", "qd-pick-name", row);
  appendEl("b", null, what, name);
  appendEl("small", null, what, tag);
  appendEl("span", "qd-pick-status", row, status);
  row.onclick = () => pick(chain);
}
