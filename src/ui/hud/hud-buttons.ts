/** The buttons that open the main windows, each with its key, its lock and its counter. */

import { keyBindings } from "#control/input/key-bindings";
import { appendEl } from "#platform/page/elements";
import { HUD_ICONS, svgIcon } from "#platform/page/line-icons";

const HUD_BUTTONS = {
  mount: "Binek",
  inventory: "Envanter",
  character: "Karakter",
  skills: "Beceriler",
  quests: "Görevler",
  map: "Harita",
  friends: "Arkadaşlar",
  pet: "Petler",
  guild: "Lonca",
  ranking: "Sıralama",
  shop: "Mağaza",
  calendar: "Giriş Takvimi",
  season: "Sezon Yolu",
  achievements: "Başarımlar",
  menu: "Menü",
};

/** Each is also an action of the key bindings. */
export type HudButtonId = keyof typeof HUD_BUTTONS;

const BUTTON_IDS = Object.keys(HUD_BUTTONS) as HudButtonId[];
const ICON_SIZE = 22;

export class HudButtonBar {
  private readonly buttons = new Map<HudButtonId, HTMLButtonElement>();
  private readonly locks = new Map<HudButtonId, string>();
  private readonly active = new Set<HudButtonId>();

  constructor(host: HTMLElement, press: (id: HudButtonId) => void) {
    const root = appendEl("div", "hud-buttons", host);
    for (const id of BUTTON_IDS) {
      const button = appendEl("button", "hud-btn", root);
      button.dataset.btn = id;
      button.dataset.label = HUD_BUTTONS[id];
      button.append(svgIcon(HUD_ICONS[id], ICON_SIZE));
      button.onclick = () => press(id);
      this.buttons.set(id, button);
      this.showTip(id);
    }
    root.addEventListener("contextmenu", (event) => event.preventDefault());
    keyBindings().onChange(() => {
      for (const id of BUTTON_IDS) this.showTip(id);
    });
  }

  /** Null unlocks. */
  setLocked(id: HudButtonId, reason: string | null): void {
    if (reason === null) this.locks.delete(id);
    else this.locks.set(id, reason);
    this.showTip(id);
  }

  /** May be called every frame. */
  setActive(id: HudButtonId, on: boolean): void {
    if (this.active.has(id) === on) return;
    if (on) this.active.add(id);
    else this.active.delete(id);
    this.buttons.get(id)?.classList.toggle("active", on);
  }

  setBadge(id: HudButtonId, count: number): void {
    const button = this.buttons.get(id);
    if (!button) return;
    if (count > 0) button.dataset.badge = String(Math.min(99, count));
    else delete button.dataset.badge;
  }

  private showTip(id: HudButtonId): void {
    const button = this.buttons.get(id);
    const reason = this.locks.get(id);
    const tip = buttonTip(id, reason);
    if (!button || button.dataset.tip === tip) return;
    button.dataset.tip = tip;
    button.ariaLabel = tip;
    button.classList.toggle("locked", reason !== undefined);
  }
}

function buttonTip(id: HudButtonId, lockReason: string | undefined): string {
  const tip = `${HUD_BUTTONS[id]} (${keyBindings().label(id)})`;
  return lockReason ? `${tip} — ${lockReason}` : tip;
}
