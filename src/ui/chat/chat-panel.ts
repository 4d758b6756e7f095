/**
 * The chat: what players, friends and the game itself say, under tabs. Every text is cleaned here, wherever it comes
 * from.
 */

import { focusGame } from "#control/input/key-focus";
import { onKeysChange, withKeyNames } from "#control/input/key-placeholders";
import { isTouchUi } from "#control/input/touch-ui";
import { appendEl } from "#platform/page/elements";
import { localStoreOrNull } from "#platform/page/page";
import { isCosmeticId } from "#shared/character/cosmetics";
import type { AnnounceKind } from "#shared/protocol/social/announcements";
import type { ChatItemLink } from "#shared/protocol/social/chat";
import { timeOfDayText } from "#shared/time-texts";
import { isEnter } from "#ui/frame/text-field";
import { hudPart } from "#ui/hud/lanes";
import { CHAT_TAB_IDS, CHAT_TABS, type ChatLineKind, type ChatTab, homeTab, tabShowsKind } from "./chat-tabs";
import { sanitizeChatText } from "./chat-text";
import { makeFlagElement } from "./flag-elements";
import type { ChatLinkRenderer } from "./link-elements";
import { PendingLinks } from "./pending-links";
import "./chat.css";

const LOG_LINES = 300;
const INPUT_LETTERS = 200;
const NAME_LETTERS = 32;
/** Pixels from the end at which the log still follows new lines. */
const STICK_PX = 24;
/** A letter follows the slash, unlike in "5/5". */
const COMMAND = /^\/\p{L}/u;
const TIMES_KEY = "mmo.chat.times";
const TAB_KEY = "mmo.chat.tab";
const ANNOUNCE_KINDS: ReadonlySet<string> = new Set([
  "five_of_five",
  "legendary",
  "special",
  "quest",
  "rare",
  "very_rare",
  "mitik",
] satisfies AnnounceKind[]);

export class ChatPanel {
  readonly root: HTMLElement;
  readonly input: HTMLInputElement;
  readonly pendingLinks = new PendingLinks();
  /** Set by the interface controller. */
  linkRenderer: ChatLinkRenderer | null = null;
  /** A name in a line of that kind was clicked; set by the session. */
  onName: ((name: string, kind: ChatLineKind) => void) | null = null;
  /** Somebody whispered to the player; set by the session. */
  onWhisperIn: (() => void) | null = null;
  /** Called before the input is focused: phones have to show the chat first, as a hidden input takes no focus. */
  onWrite: (() => void) | null = null;

  private readonly log: HTMLElement;
  private readonly pill: HTMLElement;
  private readonly tabs = new Map<ChatTab, HTMLElement>();
  private tab: ChatTab = "all";
  private stick = true;
  private missed = 0;
  /** The player whom `/r` answers. */
  private lastWhisperer = "";
  private held: { text: string; kind: AnnounceKind }[] | null = null;
  /** What stood in the input when the player began to write. */
  private draft = "";
  private refused = "";
  /** Refused while the player was typing something else. */
  private refusedMeanwhile = "";

  /** The links are uids of own items, in the order of the text. False when nothing can be said now. */
  constructor(
    host: HTMLElement,
    private readonly send: (text: string, links: string[]) => boolean,
  ) {
    this.root = hudPart("chat", host);
    const tabs = appendEl("div", "chat-tabs", this.root);
    for (const id of CHAT_TAB_IDS) {
      const button = appendEl("button", "chat-tab", tabs, CHAT_TABS[id]);
      button.dataset.tab = id;
      button.onclick = () => this.setTab(id);
      this.tabs.set(id, button);
    }
    const wrap = appendEl("div", "chat-wrap", this.root);
    this.log = appendEl("div", "chat-log", wrap);
    this.log.onscroll = () => this.onScroll();
    this.log.onclick = ({ target }) => this.onClick(target);
    // Phones hide the chat until it is opened, and a hidden log can't be scrolled.
    new ResizeObserver(() => this.stick && this.scrollToEnd()).observe(this.log);
    this.pill = appendEl("button", "chat-pill", wrap);
    this.pill.hidden = true;
    this.pill.onclick = () => this.scrollToEnd();
    this.addClock(tabs);

    this.input = appendEl("input", "chat-input", this.root);
    this.input.maxLength = INPUT_LETTERS;
    onKeysChange(() => {
      this.input.placeholder = withKeyNames("Sohbet için {chat}");
    });
    this.input.autocomplete = "off";
    this.input.spellcheck = false;
    this.input.enterKeyHint = "send"; // else a phone's Enter key leads to the next field on the page
    this.input.onkeydown = (event) => this.onKey(event);
    this.input.oninput = () => {
      // After other words, a whisper would be no command, and everybody would read it: so it replaces them.
      const { value } = this.input;
      const added = value.startsWith(this.draft) ? value.slice(this.draft.length).trimStart() : "";
      if (this.draft && COMMAND.test(added)) this.input.value = added;
      this.pendingLinks.edited(this.input.value, this.input.selectionStart ?? 0);
      this.nameReceiver();
    };
    this.input.onfocus = () => {
      this.root.classList.add("typing");
      this.draft = this.input.value;
      if (this.input.value === this.refused) this.input.select(); // typing replaces the refused text
    };
    this.input.onblur = () => this.root.classList.remove("typing");

    const stored = readStored(TAB_KEY);
    this.setTab(CHAT_TAB_IDS.find((id) => id === stored) ?? "all", false);
  }

  /** The input has the focus. */
  get typing(): boolean {
    return document.activeElement === this.input;
  }

  get activeTab(): ChatTab {
    return this.tab;
  }

  addPlayer(
    from: string,
    text: string,
    flag: string,
    vip: number,
    frame: string,
    links: readonly ChatItemLink[] = [],
  ): void {
    const body = sanitizeChatText(text);
    if (!body) return;
    this.add("player", (line) => {
      this.appendFlag(line, flag);
      const name = appendName(line, cleanName(from), "", ": ");
      if (vip > 0) {
        name.classList.add("vip-name");
        name.title = `VIP ${vip}`;
      }
      if (isCosmeticId(frame)) {
        const framed = name.querySelector("span")!;
        framed.className = "chat-frame";
        framed.dataset.frame = frame;
      }
      const span = appendEl("span", "chat-body", line, body);
      if (links.length > 0) this.linkRenderer?.(span, body, links);
    });
  }

  addGuild(name: string, text: string, flag: string): void {
    this.addNamed("guild", name, text, "[Lonca] ", ": ", flag);
  }

  addWhisper(dir: "in" | "out", name: string, text: string): void {
    const isOut = dir === "out";
    const line = this.addNamed("whisper", name, text, isOut ? "[Fısıltı → " : "[Fısıltı] ", isOut ? "]: " : ": ");
    if (!line) return;
    line.dataset.dir = dir;
    if (isOut) return;
    this.lastWhisperer = cleanName(name);
    this.onWhisperIn?.();
  }

  addParty(name: string, text: string): void {
    this.addNamed("party", name, text, "[Grup] ", ": ");
  }

  addAnnounce(text: string, kind: AnnounceKind): void {
    const clean = sanitizeChatText(text);
    if (!clean) return;
    const known = ANNOUNCE_KINDS.has(kind) ? kind : "upgrade";
    if (this.held) this.held.push({ text: clean, kind: known });
    else this.add(known, (line) => line.append(`★ ${clean}`));
  }

  /** Keeps line breaks. */
  addSystem(text: string, kind: ChatLineKind = "system"): void {
    const clean = sanitizeChatText(text, true);
    if (clean) this.add(kind, (line) => line.append(clean));
  }

  /** Keeps announcements waiting while a result is revealed. */
  hold(on: boolean): void {
    if (on) {
      this.held ??= [];
      return;
    }
    const lines = this.held ?? [];
    this.held = null;
    for (const { text, kind } of lines) this.addAnnounce(text, kind);
  }

  /** Replaces the input and focuses it. */
  prefill(text: string): void {
    this.input.value = text.slice(0, INPUT_LETTERS);
    this.focus();
    this.input.setSelectionRange(this.input.value.length, this.input.value.length);
  }

  /** The server has refused this message: the player may correct it, once other words are sent. */
  takeBack(text: string): void {
    if (this.input.value) {
      this.refusedMeanwhile = text;
      return;
    }
    this.refused = this.input.value = text;
    if (this.typing) this.input.select();
  }

  /** False when the message would get too long or carry more than `max` links. */
  insertLink(label: string, uid: string, max: number): boolean {
    const typed = this.input.value.trimEnd();
    this.pendingLinks.uidsIn(typed); // forgets links that were deleted from the text
    const text = typed ? `${typed} ${label} ` : `${label} `;
    if (text.length > INPUT_LETTERS || !this.pendingLinks.add(label, uid, max)) return false;
    this.prefill(text);
    return true;
  }

  focus(): void {
    this.onWrite?.();
    this.input.focus();
  }

  setTab(tab: ChatTab, save = true): void {
    this.tab = tab;
    this.log.dataset.tab = tab;
    for (const [id, button] of this.tabs) button.classList.toggle("active", id === tab);
    this.tabs.get(tab)?.classList.remove("unread");
    if (save) store(TAB_KEY, tab);
    this.scrollToEnd();
  }

  private addClock(tabs: HTMLElement): void {
    const clock = appendEl("button", "chat-tab chat-clock", tabs, "🕒");
    clock.title = "Mesaj saatlerini göster / gizle";
    const show = (on: boolean) => {
      this.log.classList.toggle("show-time", on);
      clock.classList.toggle("active", on);
      if (this.stick) this.scrollToEnd();
    };
    clock.onclick = () => {
      const on = !this.log.classList.contains("show-time");
      store(TIMES_KEY, on ? "1" : "0");
      show(on);
    };
    show(readStored(TIMES_KEY) === "1");
  }

  private addNamed(
    kind: ChatLineKind,
    name: string,
    text: string,
    before: string,
    after: string,
    flag = "",
  ): HTMLElement | null {
    const body = sanitizeChatText(text);
    if (!body) return null;
    return this.add(kind, (line) => {
      this.appendFlag(line, flag);
      appendName(line, cleanName(name), before, after);
      appendEl("span", "chat-body", line, body);
    });
  }

  private appendFlag(line: HTMLElement, code: string): void {
    const flag = makeFlagElement(code, 16);
    if (flag) line.append(flag, " ");
  }

  private add(kind: ChatLineKind, fill: (line: HTMLElement) => void): HTMLElement {
    const line = appendEl("div", `chat-line ${kind}`, this.log);
    line.dataset.kind = kind;
    line.dataset.tabs = CHAT_TAB_IDS.filter((tab) => tabShowsKind(tab, kind)).join(" ");
    appendEl("span", "chat-time", line, `${timeOfDayText(new Date())} `);
    fill(line);
    while (this.log.children.length > LOG_LINES) this.log.firstElementChild?.remove();
    if (!tabShowsKind(this.tab, kind)) {
      this.tabs.get(homeTab(kind))?.classList.add("unread");
    } else if (this.stick) {
      this.scrollToEnd();
    } else {
      this.missed++;
      this.pill.textContent = this.missed === 1 ? "yeni mesaj ↓" : `${this.missed} yeni mesaj ↓`;
      this.pill.hidden = false;
    }
    return line;
  }

  private onScroll(): void {
    const { scrollHeight, scrollTop, clientHeight } = this.log;
    this.stick = scrollHeight - scrollTop - clientHeight <= STICK_PX;
    if (this.stick) this.forgetMissed();
  }

  private scrollToEnd(): void {
    if (this.log.firstElementChild) this.log.scrollTop = this.log.scrollHeight; // `scrollHeight` forces a layout
    this.stick = true;
    this.forgetMissed();
  }

  private forgetMissed(): void {
    this.missed = 0;
    this.pill.hidden = true;
  }

  private onClick(target: EventTarget | null): void {
    const name = target instanceof Element && target.closest<HTMLElement>("[data-name]");
    if (!name) return;
    const kind = name.closest<HTMLElement>(".chat-line")?.dataset.kind ?? "player";
    this.onName?.(name.dataset.name ?? "", kind as ChatLineKind);
  }

  private onKey(event: KeyboardEvent): void {
    if (event.key === "Tab") event.preventDefault(); // completes no name, but must not take the next letters to the game
    if (event.key === "Escape") {
      focusGame();
      if (!isTouchUi()) event.stopPropagation(); // on touch screens the same key also closes the chat
    }
    if (!isEnter(event)) return;
    const text = this.input.value.trim();
    if (text && !this.send(text, this.pendingLinks.uidsIn(text))) return; // not connected: the text stays
    this.input.value = "";
    focusGame();
    this.takeBack(this.refusedMeanwhile);
    this.refusedMeanwhile = "";
  }

  /** Replaces `/r` by a name at once: a later whisper from somebody else must not redirect the answer. */
  private nameReceiver(): void {
    const { value } = this.input;
    if (this.lastWhisperer && /^\/r\s/i.test(value)) this.prefill(`/f ${this.lastWhisperer} ${value.slice(3)}`);
  }
}

function appendName(line: HTMLElement, name: string, before: string, after: string): HTMLElement {
  const el = appendEl("b", "chat-name", line);
  el.dataset.name = name;
  el.append(before, appendEl("span", null, null, name), after);
  return el;
}

function cleanName(name: string): string {
  return sanitizeChatText(name).slice(0, NAME_LETTERS);
}

function readStored(key: string): string | null {
  try {
    return localStoreOrNull()?.getItem(key) ?? null;
  } catch {
    return null;
  }
}

function store(key: string, value: string): void {
  try {
    localStoreOrNull()?.setItem(key, value);
  } catch {
    // Without storage, the choice is lost when the page closes.
  }
}
