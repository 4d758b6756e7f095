/** What Escape opens when nothing is left to close: options, keys, and the ways out of the world. */

import { keyBindings } from "#control/input/key-bindings";
import { appendEl } from "#platform/page/elements";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { keyHelpRows } from "./key-help";
import "./menu.css";

export interface GameMenuOptions {
  /** Of all classes, for the help. */
  skills: MapInfo["skills"];
  options(): void;
  /** Only on maps with channels. */
  channels?: () => void;
  /** Only in dungeons, arenas and guild wars. */
  leaveDungeon?: () => void;
  /** "Zindandan Çık" when absent. */
  leaveDungeonLabel?: string;
  leave(to: "characters" | "login"): void;
}

const TITLE = "Oyun Menüsü";

export class GameMenu {
  private readonly backdrop: HTMLElement;
  private readonly window: HTMLElement;
  private readonly title: HTMLElement;
  private readonly main: HTMLElement;
  private readonly keys: HTMLElement;
  private readonly keyList: HTMLElement;
  private readonly message: HTMLElement;
  private readonly admin: HTMLElement;

  constructor(
    host: HTMLElement,
    private readonly options: GameMenuOptions,
  ) {
    this.backdrop = appendEl("div", "menu-back", host);
    this.backdrop.hidden = true;
    this.window = appendEl("div", "game-window game-menu", this.backdrop);
    const head = appendEl("div", "gw-head", this.window);
    this.title = appendEl("span", "gw-title", head, TITLE);
    const close = appendEl("button", "pp-close", head, "✕");
    close.title = "Kapat (Esc)";
    close.onclick = () => this.close();

    this.main = appendEl("div", "gm-main", this.window);
    const entry = (id: string, label: string, act: () => void) => {
      const button = appendEl("button", id === "resume" ? "primary" : null, this.main, label);
      button.dataset.act = id;
      button.onclick = act;
      return button;
    };
    const { channels, leaveDungeon, leaveDungeonLabel = "Zindandan Çık" } = options;
    entry("resume", "Devam Et", () => this.close());
    entry("options", "Ayarlar", () => {
      this.close();
      options.options();
    });
    entry("keys", "Tuşlar", () => this.showKeys(true));
    entry("channels", "Kanal Değiştir", () => {
      this.close();
      channels?.();
    }).hidden = !channels;
    entry("dungeon", leaveDungeonLabel, () => leaveDungeon?.()).hidden = !leaveDungeon;
    this.admin = entry("admin", "Yönetim Paneli", () => open("/yonetim", "_blank", "noopener"));
    this.admin.hidden = true;
    appendEl("hr", null, this.main);
    entry("characters", "Karakter Seçimine Dön", () => options.leave("characters"));
    entry("logout", "Çıkış Yap", () => options.leave("login"));
    this.message = appendEl("div", "gm-msg", this.main);

    this.keys = appendEl("div", "gm-keys", this.window);
    this.keyList = appendEl("div", "gm-keys-list", this.keys);
    appendEl("button", null, this.keys, "Geri").onclick = () => this.showKeys(false);

    this.backdrop.addEventListener("contextmenu", (event) => event.preventDefault());
  }

  get isOpen(): boolean {
    return !this.backdrop.hidden;
  }

  dispose(): void {
    this.backdrop.remove();
  }

  open(): void {
    if (this.isOpen) return;
    this.showKeys(false);
    this.backdrop.hidden = false;
  }

  /** False when it was closed already. */
  close(): boolean {
    const wasOpen = this.isOpen;
    this.backdrop.hidden = true;
    return wasOpen;
  }

  /** From the keys to the main page, else closes; false when it was closed. */
  back(): boolean {
    if (!this.isOpen || this.keys.hidden) return this.close();
    this.showKeys(false);
    return true;
  }

  /** Cleared at the next opening. */
  setMessage(text: string): void {
    this.message.textContent = text;
  }

  showAdminLink(): void {
    this.admin.hidden = false;
  }

  private showKeys(on: boolean): void {
    this.main.hidden = on;
    this.keys.hidden = !on;
    this.title.textContent = on ? "Tuşlar" : TITLE;
    this.setMessage("");
    if (!on) return;
    this.keyList.replaceChildren(
      ...keyHelpRows(keyBindings(), this.options.skills).flatMap(({ key, text }) => [
        appendEl("span", "gm-key", null, key),
        appendEl("span", "gm-key-text", null, text),
      ]),
    );
  }
}
