import "./teleport.css";
import { appendEl } from "#platform/page/elements";
import { buildGameWindow } from "#ui/frame/game-window";
import { redrawFor } from "#ui/frame/redraw";
import type { ArenaEventRow } from "#ui/hud/arena-rows";
import type { TeleportRow } from "./teleport-rows";

/** Where the teleporter sends people: to other maps, and into the arena while its gates are open. */
export class TeleportWindow {
  private readonly root = buildGameWindow("teleport", "Işınlayıcı", null, () => this.close());
  private readonly list = appendEl("div", "tp-list", this.root);
  private shown = "";

  constructor(
    host: HTMLElement,
    private readonly onMap: (mapId: string) => void,
    private readonly onEvent: (kind: string) => void,
  ) {
    host.append(this.root);
  }

  get isOpen(): boolean {
    return !this.root.hidden;
  }

  /** Again with new rows while it is open. */
  open(rows: readonly TeleportRow[], events: readonly ArenaEventRow[] = []): void {
    this.root.hidden = false;
    const shown = JSON.stringify([rows, events]);
    if (shown === this.shown) return; // a new row under the finger would lose the click
    this.shown = shown;
    redrawFor(this.root, () => {
      this.list.replaceChildren();
      for (const event of events) this.addEvent(event);
      for (const row of rows) this.addMap(row);
    });
  }

  close(): boolean {
    const wasOpen = this.isOpen;
    this.root.hidden = true;
    return wasOpen;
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
