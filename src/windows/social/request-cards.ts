import "./request-cards.css";
import { appendEl } from "#platform/page/elements";
import { enableWhenClicksPause, onPress } from "#ui/frame/on-press";
import { hudPart } from "#ui/hud/lanes";

/** Names are bold; a `line` stands below. */
export type CardText = string | { bold: string; className?: string } | { line: string; className: string };

/** Cards that stay longer go below the others, which they would hide: a guild's invitation stays for ten minutes. */
const LONG_MS = 60_000;

/** Where the cards of all kinds lie, the newest last. Style sheets say how many of them are seen. */
export function buildRequestStack(host: HTMLElement): HTMLElement {
  const stack = hudPart("friend-prompts", host);
  stack.addEventListener("contextmenu", (event) => event.preventDefault());
  return stack;
}

/** What other players ask: cards of one kind in the common stack. */
export class RequestCards<Id extends string | number> {
  private readonly cards = new Map<Id, { el: HTMLElement; timer: ReturnType<typeof setTimeout> }>();

  constructor(
    private readonly stack: HTMLElement,
    private readonly className: string,
    private readonly acceptLabel: string,
    private readonly respond: (id: Id, accept: boolean) => void,
    /** Name of the `data-` attribute that says what a button answers. */
    private readonly act = "act",
  ) {}

  /** Replaces the card of that id. It goes when answered or after its time. */
  show(id: Id, text: readonly CardText[], ms: number): void {
    this.remove(id);
    const el = appendEl("div", `friend-prompt ${this.className}`, this.stack);
    if (ms > LONG_MS) this.stack.prepend(el);
    const words = appendEl("div", "fp-text", el);
    for (const part of text) {
      if (typeof part === "string") words.append(part);
      else if ("bold" in part) {
        appendEl("b", part.className ?? null, words, part.bold);
        el.dataset.name ??= part.bold;
      } else appendEl("div", part.className, el, part.line);
    }
    const buttons = appendEl("div", "fp-buttons", el);
    this.addAnswer(buttons, "primary", this.acceptLabel, id, true);
    this.addAnswer(buttons, "", "Reddet", id, false);
    enableWhenClicksPause(el, buttons);
    this.cards.set(id, { el, timer: setTimeout(() => this.remove(id), ms) });
  }

  remove(id: Id): void {
    const card = this.cards.get(id);
    if (!card) return;
    clearTimeout(card.timer);
    card.el.remove();
    this.cards.delete(id);
  }

  keepOnly(ids: ReadonlySet<Id>): void {
    for (const id of [...this.cards.keys()]) if (!ids.has(id)) this.remove(id);
  }

  clear(): void {
    this.keepOnly(new Set());
  }

  private addAnswer(parent: HTMLElement, className: string, label: string, id: Id, accept: boolean): void {
    const button = appendEl("button", className, parent, label);
    button.dataset[this.act] = accept ? "accept" : "decline";
    onPress(button, () => {
      this.remove(id);
      this.respond(id, accept);
    });
  }
}
