/** Shows on which channel of the map one plays, and leads to another. */

import { ServerCastBar } from "#control/combat/server-cast-bar";
import { appendEl } from "#platform/page/elements";
import type { ChannelCastMessage, ChannelsMessage } from "#shared/protocol/world/channels";
import { channelBadgeText } from "#shared/social/channels";
import { GameWindow } from "#ui/frame/game-window";
import { redrawFor } from "#ui/frame/redraw";
import { hudPart } from "#ui/hud/lanes";
import { channelRows, channelSwitchText } from "./channel-rows";
import "./channel-panel.css";

export interface ChannelActions {
  switchTo(channel: number): void;
  refresh(): void;
}

const HINT = "Savaş dışında, birkaç saniye kıpırdamadan beklersin; aynı yerde öbür kanala geçersin.";

export class ChannelPanel {
  private readonly badge: HTMLButtonElement;
  private readonly window: GameWindow;
  private readonly list: HTMLElement;
  private readonly cast: ServerCastBar;
  private readonly castHost: HTMLElement;
  private view: ChannelsMessage = { channel: 0, list: [] };

  /** The badge goes into the minimap. */
  constructor(
    host: HTMLElement,
    badgeHost: HTMLElement,
    private readonly actions: ChannelActions,
  ) {
    this.badge = appendEl("button", "channel-badge", badgeHost);
    this.badge.hidden = true;
    this.badge.onclick = (event) => {
      event.stopPropagation();
      this.toggle();
    };

    this.window = new GameWindow(host, "channel-panel", "Kanallar", null);
    const { el } = this.window;
    el.querySelector(".pp-close")!.textContent = "✕";
    this.list = appendEl("div", "ch-list", el);
    appendEl("p", "ch-hint", el, HINT);

    this.castHost = hudPart("mount-cast", host);
    this.castHost.classList.add("channel-cast");
    this.cast = new ServerCastBar(this.castHost);
  }

  /** 0 on a map without channels. */
  get channel(): number {
    return this.view.channel;
  }

  get isOpen(): boolean {
    return this.window.isOpen;
  }

  /** A change of the channel is under way. */
  get casting(): boolean {
    return this.cast.casting;
  }

  apply(view: ChannelsMessage): void {
    this.view = view;
    this.badge.hidden = view.channel <= 0;
    this.badge.textContent = channelBadgeText(view.channel);
    this.badge.title = `Kanal ${view.channel} · değiştirmek için tıkla`;
    redrawFor(this.list, () => this.drawList(view));
  }

  private drawList({ list, channel: here }: ChannelsMessage): void {
    this.list.replaceChildren(
      ...channelRows(list, here).map(({ channel, text, status, current, disabled }) => {
        const row = appendEl("button", `ch-row st-${status}`, null, text);
        row.classList.toggle("current", current);
        row.dataset.channel = String(channel);
        row.disabled = disabled;
        row.onclick = () => this.actions.switchTo(channel);
        return row;
      }),
    );
  }

  open(): void {
    if (this.view.channel <= 0) return;
    this.window.open();
    this.actions.refresh();
  }

  /** False when it was closed already. */
  close(): boolean {
    return this.window.close();
  }

  toggle(): void {
    if (!this.close()) this.open();
  }

  endCast(): void {
    this.cast.end();
  }

  dispose(): void {
    this.badge.remove();
    this.window.dispose();
    this.castHost.remove();
  }

  /** Returns a text to show as an error, or null. */
  onCast(message: ChannelCastMessage, now: number): string | null {
    const { kind, ms = 0, channel = 0, reason } = message;
    if (kind !== "start") {
      this.endCast();
      return reason ?? null;
    }
    this.cast.start(channelSwitchText(channel), ms, now);
    this.close();
    return null;
  }

  /** @frame */
  frame(now: number): void {
    this.cast.frame(now);
  }
}
