/** The buttons that open the main windows, each with its key, its lock and its counter. */

import { keyBindings } from "#control/input/key-bindings";
import { onKeysChange } from "#control/input/key-placeholders";
import { appendEl } from "#platform/page/elements";
import { HUD_ICONS, svgIcon } from "#platform/page/line-icons";
import { onPress } from "#ui/frame/on-press";
import { hudPart } from "#ui/hud/lanes";
import { WINDOWS } from "#windows/window-list";
import "./hud-buttons.css";

const HUD_BUTTONS = {
  mount: { name: "Binek", icon: HUD_ICONS.mount },
  ...WINDOWS,
  menu: { name: "Menü", icon: HUD_ICONS.menu },
};

/** Each is also an action of the key bindings. */
export type HudButtonId = keyof typeof HUD_BUTTONS;

const ICON_SIZE = 22;

export class HudButtonBar {
  private readonly buttons = new Map<HudButtonId, HTMLButtonElement>();
  private readonly locks = new Map<HudButtonId, string>();
  private readonly active = new Set<HudButtonId>();

  constructor(host: HTMLElement, press: (id: HudButtonId) => void) {
    const root = hudPart("hud-buttons", host);
    for (const id of Object.keys(HUD_BUTTONS) as HudButtonId[]) {
      const { name, icon } = HUD_BUTTONS[id];
      if (icon === null) continue;
      const button = appendEl("button", "hud-btn", root);
      button.dataset.btn = id;
      button.dataset.label = name;
      button.append(svgIcon(icon, ICON_SIZE));
      onPress(button, () => press(id));
      this.buttons.set(id, button);
    }
    root.addEventListener("contextmenu", (event) => event.preventDefault());
    onKeysChange(() => {
      for (const id of this.buttons.keys()) this.showTip(id);
    });
  }

  /** Null unlocks. */
  setLocked(id: HudButtonId, reason: string | null): void {
    if (reason === null) this.locks.delete(id);
    else this.locks.set(id, reason);
    this.showTip(id);
  }

  /** @frame */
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
  const tip = `${HUD_BUTTONS[id].name} (${keyBindings().label(id)})`;
  return lockReason ? `${tip} — ${lockReason}` : tip;
}
