/** Shows on which channel of the map one plays, and leads to another. */

import { CastBar, type CastBarState } from "#control/combat/cast-bar";
import { castProgress } from "#control/combat/cast-progress";
import { appendEl } from "#platform/page/elements";
import type { ChannelCastMessage, ChannelsMessage } from "#shared/protocol/world/channels";
import { channelBadgeText } from "#shared/social/channels";
import { GameWindow } from "#ui/frame/game-window";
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
  private readonly castBar: CastBar;
  private readonly castHost: HTMLElement;
  private view: ChannelsMessage = { channel: 0, list: [] };
  /** The change under way; the server ends it. */
  private cast: { start: number; ms: number } | null = null;
  private readonly shown: CastBarState = { name: "", progress: 0 };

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

    this.castHost = appendEl("div", "mount-cast channel-cast", host);
    this.castBar = new CastBar(this.castHost);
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
    return this.cast !== null;
  }

  apply(view: ChannelsMessage): void {
    this.view = view;
    this.badge.hidden = view.channel <= 0;
    this.badge.textContent = channelBadgeText(view.channel);
    this.badge.title = `Kanal ${view.channel} · değiştirmek için tıkla`;
    this.list.replaceChildren(
      ...channelRows(view.list, view.channel).map(({ channel, text, status, current, disabled }) => {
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
    this.cast = null;
    this.castBar.set(null);
  }

  dispose(): void {
    this.badge.remove();
    this.window.dispose();
    this.castHost.remove();
  }

  /** A text to show as an error. */
  onCast(message: ChannelCastMessage, now: number): string | null {
    const { kind, ms = 0, channel = 0, reason } = message;
    this.endCast();
    if (kind !== "start") return reason ?? null;
    if (ms > 0) this.cast = { start: now, ms };
    this.shown.name = channelSwitchText(channel);
    this.close();
    return null;
  }

  /** The full bar stays until the server ends it. */
  frame(now: number): void {
    if (!this.cast) return;
    this.shown.progress = castProgress(now, this.cast.start, this.cast.ms) ?? 1;
    this.castBar.set(this.shown);
  }
}
