import "./character.css";
import type { ActionId } from "#control/input/key-bindings";
import { appendEl } from "#platform/page/elements";
import { buildPointsPanel } from "#ui/frame/game-window";
import { redrawFor } from "#ui/frame/redraw";

/** One side of the character panel: points that are left, rows to spend them on, and what else is to be said. */
export class PointsFace {
  readonly el: HTMLElement;
  readonly rows: HTMLElement;
  readonly extra: HTMLElement;
  private readonly points: HTMLElement;
  private key = "";

  constructor(host: HTMLElement, className: string, title: string, key: ActionId, onClose: () => void) {
    this.el = buildPointsPanel(className, title, key, onClose);
    this.points = appendEl("div", "pp-points", this.el);
    this.rows = appendEl("div", "pp-rows", this.el);
    this.extra = appendEl("div", "pp-extra", this.el);
    host.append(this.el);
  }

  /**
   * `content` is all that `fill` shows. Without a change nothing is redrawn, so that a pressed button keeps its click.
   */
  draw(points: number, content: unknown, fill: () => void): void {
    const key = JSON.stringify([points, content]);
    if (key === this.key) return;
    this.key = key;
    this.points.textContent = `Dağıtılacak puan: ${points}`;
    this.el.classList.toggle("has-points", points > 0);
    redrawFor(this.el, () => {
      this.rows.replaceChildren();
      this.extra.replaceChildren();
      fill();
    });
  }
}

export interface PointRow {
  name: string;
  hint: string;
  value: string;
  canAdd: boolean;
}

/** Answers the element of the row and its label, for more lines. */
export function appendPointRow(
  host: HTMLElement,
  { name, hint, value, canAdd }: PointRow,
  add: () => void,
): { row: HTMLElement; label: HTMLElement; small: HTMLElement } {
  const row = appendEl("div", "pp-row", host);
  const label = appendEl("div", "pp-label", row);
  appendEl("b", null, label, name);
  const small = appendEl("small", null, label, hint);
  appendEl("span", "pp-value", row, value);
  const button = appendEl("button", "pp-add", row, "+");
  button.ariaLabel = `${name}: bir puan ver`;
  button.disabled = !canAdd;
  button.onclick = add;
  return { row, label, small };
}
