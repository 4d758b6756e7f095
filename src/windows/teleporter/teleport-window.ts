import "./teleport.css";
import { appendEl } from "#platform/page/elements";
import { GameWindow } from "#ui/frame/game-window";
import { redrawFor } from "#ui/frame/redraw";
import type { ArenaEventRow } from "#ui/hud/arena-rows";
import type { TeleportRow } from "./teleport-rows";

/** Where the teleporter sends people: to other maps, and into the arena while its gates are open. */
export class TeleportWindow extends GameWindow {
  private readonly list = appendEl("div", "tp-list", this.root);
  private shown = "";

  constructor(
    host: HTMLElement,
    private readonly onMap: (mapId: string) => void,
    private readonly onEvent: (kind: string) => void,
  ) {
    super(host, "teleport", "Işınlayıcı", null);
  }

  /** Call it again with new rows while the window is open. */
  override open(rows: readonly TeleportRow[] = [], events: readonly ArenaEventRow[] = []): void {
    super.open();
    const shown = JSON.stringify([rows, events]);
    if (shown === this.shown) return; // a new row under the finger would lose the click
    this.shown = shown;
    redrawFor(this.root, () => {
      this.list.replaceChildren();
      for (const event of events) this.addEvent(event);
      for (const row of rows) this.addMap(row);
    });
  }

  private addMap({ id, name, levels, cost, disabled }: TeleportRow): void {
    const row = this.addRow("tp-row", name, levels, disabled, () => this.onMap(id));
    row.dataset.map = id;
    row.children[1]?.after(appendEl("span", "tp-cost", null, cost));
  }

  private addEvent({ kind, name, when, disabled }: ArenaEventRow): void {
    const isVip = kind === "vip";
    const title = `${isVip ? "👑" : "🐉"} ${name}`;
    const row = this.addRow(`tp-row tp-event${isVip ? " vip" : ""}`, title, when, disabled, () => this.onEvent(kind));
    row.dataset.arena = kind;
    row.children[1]?.classList.add("tp-when");
  }

  private addRow(
    className: string,
    name: string,
    levels: string,
    disabled: string | null,
    choose: () => void,
  ): HTMLButtonElement {
    const row = appendEl("button", className, this.list);
    row.disabled = disabled !== null;
    appendEl("span", "tp-name", row, name);
    appendEl("span", "tp-levels", row, levels);
    if (disabled) appendEl("span", "tp-why", row, disabled);
    row.onclick = choose;
    return row;
  }
}
