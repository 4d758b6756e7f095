import { focusGame } from "#control/input/key-focus";
import { appendEl } from "#platform/page/elements";
import type { ServerMessages } from "#shared/protocol/messages";
import type { EmoteId, EntityId } from "#shared/protocol/words";
import { EMOTES, type Emote, emoteById, emoteFromChat, emoteText } from "#shared/social/emotes";
import type { ChatPanel } from "#ui/chat/chat-panel";
import { onPress } from "#ui/frame/on-press";
import { isEnter } from "#ui/frame/text-field";

const NAME_LETTERS = 32;

export interface EmoteMenuOptions {
  host: HTMLElement;
  chat: Pick<ChatPanel, "root" | "input" | "addSystem">;
  send(id: EmoteId): void;
  /** Why the player can't, or null. */
  blocked(): string | null;
  play(id: EntityId, emote: Emote): void;
}

/** Gestures, from a menu or as words in the chat. */
export class EmoteMenu {
  private readonly button: HTMLElement;
  private readonly menu: HTMLElement;

  constructor(private readonly options: EmoteMenuOptions) {
    const { host, chat } = options;
    this.button = appendEl("button", "onb-emote-btn", host, "🙂");
    this.button.title = "Hareketler (/selam, /dans …)";
    onPress(this.button, () => {
      if (!this.close()) this.open();
    });
    this.menu = appendEl("div", "onb-emote-menu", host);
    this.menu.hidden = true;
    for (const emote of EMOTES) {
      const entry = appendEl("button", null, this.menu);
      entry.dataset.emote = emote.id;
      entry.title = `/${emote.commands[0]}`;
      appendEl("span", "onb-emote-icon", entry, emote.icon);
      entry.append(emote.label);
      entry.onclick = () => {
        this.close();
        this.request(emote);
      };
    }
    chat.root.addEventListener("keydown", (event) => this.onChatKey(event), true);
  }

  get isOpen(): boolean {
    return !this.menu.hidden;
  }

  open(): void {
    this.show(true);
  }

  /** False when it was closed already. */
  close(): boolean {
    const wasOpen = this.isOpen;
    this.show(false);
    return wasOpen;
  }

  request(emote: Emote): void {
    const refusal = this.options.blocked();
    if (refusal) this.options.chat.addSystem(refusal, "error");
    else this.options.send(emote.id);
  }

  onEmote({ id, playerId, name }: ServerMessages["emote"]): void {
    const emote = emoteById(id);
    if (!emote || typeof playerId !== "string") return;
    this.options.play(playerId, emote);
    if (typeof name === "string") this.options.chat.addSystem(emoteText(emote, name.slice(0, NAME_LETTERS)));
  }

  private show(on: boolean): void {
    this.menu.hidden = !on;
    this.button.classList.toggle("active", on);
  }

  /** Runs before the chat's own handler, which would send the line as a message. */
  private onChatKey(event: KeyboardEvent): void {
    const { chat } = this.options;
    if (!isEnter(event) || event.target !== chat.input) return;
    const emote = emoteFromChat(chat.input.value);
    if (!emote) return;
    event.stopPropagation();
    event.preventDefault();
    chat.input.value = "";
    focusGame();
    this.request(emote);
  }
}
