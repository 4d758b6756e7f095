import { type ActionId, keyBindings } from "#control/input/key-bindings";
import { onKeysChange } from "#control/input/key-placeholders";
import { appendEl } from "#platform/page/elements";
import { redrawFor } from "./redraw";

const windows: GameWindow[] = [];

/** Called after a reconnect: what the server sent in the meantime is lost. */
export function askForOpenWindows(): void {
  for (const window of windows) if (window.isOpen) window.ask();
}

/** A window that opens and closes as a whole; its content stands below the head. */
export class GameWindow {
  /** Called after each opening and closing, by the player or by code. */
  onOpenChange: ((isOpen: boolean) => void) | null = null;
  protected readonly root: HTMLElement;
  /** An answer is awaited. */
  protected busy = false;
  private drawn = "";
  private readonly unbuilt: (() => void)[] = [];

  constructor(
    host: HTMLElement,
    className: string,
    title: string,
    /** The action whose key opens the window. */
    key: ActionId | null,
    /** `buildPointsPanel` for windows about points, skills and quests. */
    build = buildGameWindow,
  ) {
    this.root = build(className, title, key, () => this.close());
    host.append(this.root);
    windows.push(this);
  }

  /** For code outside that adds to the window. */
  get el(): HTMLElement {
    return this.root;
  }

  get isOpen(): boolean {
    return !this.root.hidden;
  }

  /** For long lists: built when the window first opens, so that the game starts sooner. */
  buildLater(build: () => void): void {
    this.unbuilt.push(build);
  }

  open(): void {
    if (this.isOpen) return;
    for (const build of this.unbuilt.splice(0)) build();
    this.root.hidden = false;
    this.root.scrollTop = 0; // a window that was closed while scrolled down would hide its tabs
    this.opened();
    this.onOpenChange?.(true);
    this.ask();
  }

  /** False when it was closed already. */
  close(): boolean {
    if (!this.isOpen) return false;
    this.root.hidden = true;
    this.closed();
    this.onOpenChange?.(false);
    return true;
  }

  show(on: boolean): void {
    if (on) this.open();
    else this.close();
  }

  toggle(): void {
    this.show(!this.isOpen);
  }

  dispose(): void {
    this.close();
    this.root.remove();
    windows.splice(windows.indexOf(this), 1);
  }

  /** Asks the server for what the window shows, unless the server sends it unasked. */
  ask(): void {}

  setBusy(busy: boolean): void {
    if (busy === this.busy) return;
    this.busy = busy;
    this.draw();
  }

  protected opened(): void {
    this.redraw();
  }

  protected closed(): void {}

  /** Called after every change. A closed window needn't be drawn. */
  protected draw(): void {}

  /** Draws only when `shown` differs from what was drawn last, so that other updates don't disturb the player. */
  protected drawChanges(shown: unknown, draw: () => void): void {
    const key = JSON.stringify(shown);
    if (key === this.drawn) return;
    this.drawn = key;
    redrawFor(this.root, draw);
  }

  /** Draws even if nothing has changed, which enables a disabled button again. */
  protected redraw(): void {
    this.drawn = "";
    this.draw();
  }
}

/** Hidden and not yet attached: the caller appends its body under the head and puts it into its host. */
export function buildGameWindow(
  className: string,
  title: string,
  /** The action whose key opens the window. */
  key: ActionId | null,
  onClose: () => void,
): HTMLElement {
  return buildWindow("game-window", className, "gw", title, key, onClose);
}

/** Like `buildGameWindow`, for the windows about points, skills and quests. */
export function buildPointsPanel(
  className: string,
  title: string,
  key: ActionId | null,
  onClose: () => void,
): HTMLElement {
  return buildWindow("points-panel", className, "pp", title, key, onClose);
}

function buildWindow(
  kind: string,
  className: string,
  prefix: "gw" | "pp",
  title: string,
  key: ActionId | null,
  onClose: () => void,
): HTMLElement {
  const root = appendEl("div", `${kind} ${className}`);
  root.hidden = true;
  const head = appendEl("div", `${prefix}-head`, root);
  appendEl("span", `${prefix}-title`, head, title);
  if (key) {
    const letter = appendEl("span", "pp-key", head);
    onKeysChange(() => {
      letter.textContent = keyBindings().label(key);
    });
  }
  const close = appendEl("button", "pp-close", head, "×");
  close.title = "Kapat (Esc)";
  close.onclick = onClose;
  root.addEventListener("contextmenu", (event) => event.preventDefault());
  return root;
}
