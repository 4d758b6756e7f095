/** What every slot of the bar has: its key, the sweep and the seconds of its cooldown, the flash of a press. */

import { type ActionId, keyBindings } from "#control/input/key-bindings";
import { appendEl } from "#platform/page/elements";
import { deviceBudget } from "#platform/settings/device-profile";

export class SlotFace {
  readonly el: HTMLElement;
  private readonly key: HTMLElement;
  private readonly sweep: HTMLElement;
  private readonly seconds: HTMLElement;
  private sweepPercent = -1;
  /** As `secondsStep` counts them. */
  private secondsShown = 0;

  constructor(
    host: HTMLElement,
    className: string,
    private readonly action: ActionId,
  ) {
    this.el = appendEl("div", `skill ${className}`, host);
    this.key = appendEl("span", "skill-key", this.el);
    this.sweep = appendEl("div", "skill-sweep", this.el);
    this.seconds = appendEl("span", "skill-secs", this.el);
    this.relabel();
  }

  /** Adds an element to the slot, below the sweep of the cooldown. */
  add<K extends keyof HTMLElementTagNameMap>(tag: K, className: string, text = ""): HTMLElementTagNameMap[K] {
    const el = appendEl(tag, className, null, text);
    this.sweep.before(el);
    return el;
  }

  get keyLabel(): string {
    return keyBindings().label(this.action);
  }

  relabel(): void {
    this.key.textContent = this.keyLabel;
  }

  /** @frame True while the percentage is above 0. `tenths`: shows tenths of a second also above one second. */
  showCooldown(fraction: number, ms: number, tenths: boolean): boolean {
    const percent = cooldownPercent(fraction, deviceBudget().cooldownStep);
    if (percent !== this.sweepPercent) {
      this.sweepPercent = percent;
      const gradient = `conic-gradient(rgb(8 5 3 / 0.72) ${percent}%, transparent ${percent}%)`;
      this.sweep.style.background = percent > 0 ? gradient : "";
    }
    const seconds = secondsStep(ms, tenths);
    if (seconds !== this.secondsShown) {
      this.secondsShown = seconds;
      this.el.classList.toggle("counting", seconds !== 0);
      this.seconds.textContent = secondsText(seconds);
    }
    return percent > 0;
  }

  flash(): void {
    this.el.classList.remove("used");
    void this.el.offsetWidth; // forces a layout, which restarts the animation
    this.el.classList.add("used");
  }
}

/** Phones show coarser steps, rounded up: a cooldown that has nearly ended still shows. */
export function cooldownPercent(fraction: number, step: number): number {
  if (step === 1) return Math.round(fraction * 100);
  return fraction <= 0 ? 0 : Math.min(100, Math.ceil((fraction * 100) / step - 1e-9) * step);
}

/** The time left as one number, compared without allocating a string: tenths of a second, or minus whole seconds. */
function secondsStep(ms: number, tenths: boolean): number {
  return tenths || ms < 1000 ? Math.round(ms / 100) : -Math.ceil(ms / 1000);
}

function secondsText(step: number): string {
  if (step === 0) return "";
  return step > 0 ? (step / 10).toFixed(1) : String(-step);
}
