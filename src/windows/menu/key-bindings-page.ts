/** Splits the options into pages and lets the player give each action new keys. */

import { type ActionId, DEFAULT_KEY_BINDINGS, type KeyBindings } from "#control/input/key-bindings";
import { keyCodeName } from "#control/input/key-names";
import { TOUCH_MODE_LABELS, type TouchMode } from "#control/input/touch-mode";
import { appendEl } from "#platform/page/elements";
import type { GameWindow } from "#ui/frame/game-window";
import { appendChoices, appendOptionRow } from "./setting-rows";

export interface KeyBindingsPageOptions {
  keys: KeyBindings;
  touchPref(): TouchMode;
  setTouchPref(mode: TouchMode): void;
}

const START_NOTE = "Değiştirmek için bir tuşa tıkla, sonra yeni tuşa bas. Esc: vazgeç, Geri Sil: boşalt.";

interface Cell {
  action: ActionId;
  slot: 0 | 1;
  button: HTMLButtonElement;
}

export class KeyBindingsPage {
  private readonly note: HTMLElement;
  private readonly cells: Cell[] = [];
  private listening: Cell | null = null;

  constructor(
    options: GameWindow,
    private readonly deps: KeyBindingsPageOptions,
  ) {
    const { keys, touchPref, setTouchPref } = deps;
    const general = this.splitIntoPages(options.el);
    const touchTitle = "Telefon ve tablette ekran joystick’i ve dokunmatik düğmeler";
    const touchRow = appendOptionRow(general, "Dokunmatik kontroller", touchTitle);
    const showTouch = appendChoices(touchRow, TOUCH_MODE_LABELS, (mode) => {
      setTouchPref(mode);
      showTouch(mode);
    });
    showTouch(touchPref());

    const page = appendEl("div", "opt-page opt-keys", options.el);
    page.dataset.page = "keys";
    page.hidden = true;
    this.note = appendEl("div", "opt-hint", page);
    this.say(START_NOTE);
    const list = appendEl("div", "opt-keys-list", page);
    options.buildLater(() => {
      this.fillList(list);
      this.render();
    });
    appendEl("button", null, page, "Varsayılana dön").onclick = () => {
      keys.reset();
      this.say("Bütün tuşlar varsayılana döndü.");
    };
    keys.onChange(() => this.render());
    addEventListener("keydown", (event) => this.onKey(event), true);
    // Whoever clicks elsewhere goes on playing: the next key is meant for the game or the chat.
    addEventListener("pointerdown", () => this.cancel(), true);
  }

  /** Moves all rows of the window to the general page, also those that are added later. */
  private splitIntoPages(options: HTMLElement): HTMLElement {
    const head = options.querySelector(".gw-head");
    const tabs = appendEl("div", "gw-tabs opt-tabs");
    appendTab(tabs, "general", "Genel").classList.add("active");
    appendTab(tabs, "keys", "Tuşlar");
    tabs.addEventListener("click", (event) => {
      const tab = event.target instanceof Element && event.target.closest<HTMLElement>(".gw-tab");
      if (tab) this.showPage(options, tabs, tab.dataset.page ?? "");
    });
    const general = appendEl("div", "opt-page");
    general.dataset.page = "general";
    const isOwn = (el: Element) => el === head || el === tabs || el.classList.contains("opt-page");
    const collect = () => {
      for (const el of [...options.children]) if (!isOwn(el)) general.append(el);
    };
    collect();
    options.append(tabs, general);
    new MutationObserver(collect).observe(options, { childList: true });
    return general;
  }

  private showPage(options: HTMLElement, tabs: HTMLElement, name: string): void {
    for (const tab of tabs.querySelectorAll<HTMLElement>(".gw-tab")) {
      tab.classList.toggle("active", tab.dataset.page === name);
    }
    for (const page of options.querySelectorAll<HTMLElement>(":scope > .opt-page")) {
      page.hidden = page.dataset.page !== name;
    }
  }

  private fillList(list: HTMLElement): void {
    let group = "";
    for (const action of DEFAULT_KEY_BINDINGS) {
      if (action.group !== group) appendEl("div", "opt-keys-group", list, action.group);
      group = action.group;
      const row = appendEl("div", "opt-keys-row", list);
      row.dataset.action = action.id;
      appendEl("span", null, row, action.label);
      for (const slot of [0, 1] as const) {
        const button = appendEl("button", "opt-key", row);
        button.disabled = action.fixed;
        const cell = { action: action.id, slot, button };
        button.onclick = () => this.listen(cell);
        this.cells.push(cell);
      }
    }
  }

  private listen(cell: Cell): void {
    this.listening = cell;
    cell.button.textContent = "…";
    cell.button.classList.add("listening");
    this.say(`${labelOf(cell.action)} için yeni tuşa bas…`);
  }

  private cancel(): void {
    if (this.stopListening()) this.say("Vazgeçildi.");
  }

  /** The cell that waited for a key. */
  private stopListening(): Cell | null {
    const cell = this.listening;
    cell?.button.classList.remove("listening");
    this.listening = null;
    if (cell) this.render();
    return cell;
  }

  private onKey(event: KeyboardEvent): void {
    if (event.repeat) return; // held since before the click, to walk
    const cell = this.stopListening();
    if (!cell) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    const { code } = event;
    const label = labelOf(cell.action);
    if (code === "Escape") {
      this.say("Vazgeçildi.");
    } else if (code === "Backspace" || code === "Delete") {
      this.deps.keys.clear(cell.action, cell.slot);
      this.say(`${label}: tuş boşaltıldı.`);
    } else {
      const { ok, conflict } = this.deps.keys.set(cell.action, cell.slot, code);
      const key = keyCodeName(code);
      if (!ok) this.say(`${key} atanamaz.`, true);
      else if (conflict) {
        const left = this.deps.keys.bindings[conflict].find((other) => other !== null);
        const rest = left ? `için ${keyCodeName(left)} kaldı` : "tuşsuz kaldı";
        this.say(`${key} artık ${label} için. ${labelOf(conflict)} ${rest}.`, true);
      } else this.say(`${label}: ${key}`);
    }
  }

  private say(text: string, isWarning = false): void {
    this.note.textContent = text;
    this.note.classList.toggle("warn", isWarning);
  }

  private render(): void {
    for (const { action, slot, button } of this.cells) {
      const code = this.deps.keys.bindings[action][slot];
      button.textContent = keyCodeName(code);
      button.classList.toggle("empty", code === null);
    }
  }
}

export function appendTab(tabs: HTMLElement, page: string, label: string): HTMLButtonElement {
  const tab = appendEl("button", "gw-tab", tabs, label);
  tab.dataset.page = page;
  return tab;
}

function labelOf(action: ActionId): string {
  return DEFAULT_KEY_BINDINGS.find(({ id }) => id === action)?.label ?? action;
}
