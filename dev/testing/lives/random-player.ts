/** Presses whatever the page offers: an impatient player who reads nothing. */
import { DEFAULT_KEY_BINDINGS } from "#control/input/key-bindings";
import { uiRoot } from "#platform/page/page";
import type { Rng } from "#shared/random/rng";
import { WINDOW_IDS, WINDOWS } from "#windows/window-list";
import { holdKey, pressKey, releaseKey } from "../page-hands";

/** Never pressed: these buttons lead away from the place or change only the picture, and so would test nothing. */
const LEFT_ALONE =
  /game-menu|channel-|options-window|account-window|bigmap|teleport|pp-close|hud-gear|chat-log|mk-text|mk-lv/;
const WINDOW = /game-window|points-panel|-request|-invite|dialog/;
const KEYS = DEFAULT_KEY_BINDINGS.filter(({ id }) => id !== "diagnostics");

const WALK_KEY = "KeyW";

interface Offer {
  answers: HTMLElement[];
  buttons: HTMLElement[];
  /** Buttons that only show another page or row. */
  tabs: HTMLElement[];
  /** Buttons outside of windows. */
  others: HTMLElement[];
  fields: HTMLInputElement[];
  things: HTMLElement[];
}

let lastLine = 0;

export class RandomPlayer {
  /** Lines that the chat's input has accepted in this life. */
  readonly said: string[] = [];
  private walks = false;
  private lastPressed: HTMLElement | null = null;
  private lastRow = "";

  constructor(
    private readonly rng: Rng,
    /** Names to type where the page asks for a player. */
    private readonly friends: readonly string[],
  ) {}

  pick<T>(list: readonly T[]): T {
    return list[Math.floor(this.rng() * list.length)]!;
  }

  /** Presses something at random, and returns its name for the report. */
  act(): string {
    this.letGo();
    const { answers, buttons, tabs, others, fields, things } = offerOf(uiRoot);
    if (answers.length > 0 && this.rng() < 0.7) return fire(this.pick(answers), "click");
    const kind = this.rng();
    if (kind < 0.04) return this.say();
    if (kind < 0.06) return this.walk();
    if (kind < 0.1) return this.key(this.pick(KEYS).defaults[0]!);
    if (kind < 0.25 && things.length > 0) return fire(this.pick(things), "contextmenu");
    if (kind < 0.35 && things.length > 0) return doubleClick(this.pick(things));
    if (kind < 0.45 && fields.length > 0) return this.fill(this.pick(fields));
    const kinds = [buttons, buttons, buttons, buttons, tabs, tabs, others].filter(({ length }) => length > 0);
    const { lastPressed } = this;
    const isAgain = lastPressed && buttons.includes(lastPressed) && this.rng() < 0.3;
    const button = isAgain ? lastPressed : this.pick(this.pick(kinds));
    this.lastPressed = button;
    this.lastRow = rowOf(button);
    const presses = this.pick([1, 1, 3]);
    for (let press = 0; press < presses; press++) fire(button, "click");
    return `${presses} × ${nameOf(button)}`;
  }

  /** Uses an item that is shown; if there is none, presses anything else. */
  useThing(): string {
    const { things } = offerOf(uiRoot);
    return things.length > 0 ? fire(this.pick(things), "contextmenu") : this.act();
  }

  /** Presses the last button again, and says yes to every question. */
  insist(): void {
    const { answers, buttons } = offerOf(uiRoot);
    const yes = answers.find(({ className }) => className.includes("yes"));
    const button = yes ?? buttons.find((el) => rowOf(el) === this.lastRow);
    if (button) fire(button, "click");
  }

  key(code: string): string {
    pressKey(code);
    return code;
  }

  /** Opens any window besides the bag. */
  openWindow(): string {
    const id = this.pick(WINDOW_IDS.filter((id) => id !== "inventory"));
    this.key(WINDOWS[id].key);
    return id;
  }

  /** Releases the key for walking. */
  letGo(): void {
    if (this.walks) releaseKey(WALK_KEY);
    this.walks = false;
  }

  private walk(): string {
    this.walks = true;
    holdKey(WALK_KEY);
    return "walks";
  }

  /** Numbers the lines, so that each can be found in the chat. */
  private say(): string {
    const input = uiRoot.querySelector<HTMLInputElement>(".chat-input");
    if (!input) return "has to enter anew";
    lastLine += 1;
    const line = `Satır ${lastLine}.`;
    input.value = `${this.pick(["", "", `/f ${this.pick(this.friends)} `, "/r ", "/g ", "/l "])}${line}`;
    input.dispatchEvent(new Event("input", { bubbles: true }));
    const typed = input.value;
    input.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true }));
    if (!input.value) this.said.push(line);
    return `says "${typed}"`;
  }

  private fill(field: HTMLInputElement): string {
    if (field.type === "checkbox") return fire(field, "click");
    const wantsName = /Alıcı|Oyuncu|Karakter/.test(field.placeholder);
    field.value = wantsName ? this.pick(this.friends) : String(1 + Math.floor(this.rng() * 900));
    field.dispatchEvent(new Event("input", { bubbles: true }));
    return `${field.value} into ${nameOf(field)}`;
  }
}

/** Collects everything in one walk through the visible elements: on such a large page, selectors are slow. */
function offerOf(root: HTMLElement): Offer {
  const offer: Offer = { answers: [], buttons: [], tabs: [], others: [], fields: [], things: [] };
  const visit = (el: HTMLElement, isInWindow: boolean) => {
    const { className, tagName } = el;
    if (el.hidden || LEFT_ALONE.test(className) || el.getAttribute("style")?.includes("display: none")) return;
    if (tagName === "BUTTON") {
      if ((el as HTMLButtonElement).disabled) return;
      const isAnswer = /dialog-(yes|no)/.test(className) || el.parentElement!.className === "fp-buttons";
      if (isAnswer) offer.answers.push(el);
      else if (isInWindow) (/tab|row/.test(className) ? offer.tabs : offer.buttons).push(el);
      else offer.others.push(el);
    } else if (tagName === "INPUT" || tagName === "TEXTAREA") {
      if (isInWindow) offer.fields.push(el as HTMLInputElement);
    } else if (className.includes("item-slot")) {
      if (el.dataset.uid) offer.things.push(el);
    } else for (const child of el.children) visit(child as HTMLElement, isInWindow || WINDOW.test(className));
  };
  visit(root, false);
  return offer;
}

function fire(el: HTMLElement, type: string, detail = 1): string {
  const press = type === "dblclick" ? [type] : ["mousedown", "mouseup", type];
  for (const event of press) el.dispatchEvent(new MouseEvent(event, { bubbles: true, cancelable: true, detail }));
  return `${type} ${nameOf(el)}`;
}

function doubleClick(el: HTMLElement): string {
  fire(el, "click");
  fire(el, "click", 2);
  return fire(el, "dblclick", 2);
}

const nameOf = (el: HTMLElement): string =>
  `${el.className.split(" ")[0]} "${(el.textContent || el.dataset.tip || el.title).slice(0, 20)}"`;

/** Names a button together with its row, because many rows have the same buttons. */
const rowOf = (el: HTMLElement): string => nameOf(el) + el.parentElement?.textContent;
