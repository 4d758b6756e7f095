/** A bar with its figures, for life, mana and experience. Touches the page only when a number has changed. */
import { appendEl } from "#platform/page/elements";
import { roundHp } from "#shared/character/hp-numbers";

export class Bar {
  readonly fill: HTMLElement;
  readonly text: HTMLElement;
  private value = Number.NaN;
  private max = Number.NaN;

  constructor(host: HTMLElement, kind: string) {
    const bar = appendEl("div", `bar ${kind}`, host);
    this.fill = appendEl("div", "fill", bar);
    this.text = appendEl("span", "text", bar);
  }

  /** Empty without a maximum. */
  set(value: number, max: number): void {
    if (value === this.value && max === this.max) return;
    this.value = value;
    this.max = max;
    this.show(max > 0 ? (value / max) * 100 : 0, `${roundHp(value)} / ${roundHp(max)}`);
  }

  show(percent: number, text: string): void {
    const width = `${Math.min(100, Math.max(0, percent)).toFixed(1)}%`;
    this.fill.style.width = width;
    this.fill.style.setProperty("--w", width);
    this.text.textContent = text;
  }
}
