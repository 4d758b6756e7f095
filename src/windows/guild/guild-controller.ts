import { keyBindings } from "#control/input/key-bindings";
import type { PendingRequests } from "#platform/server/pending-requests";
import type { Send } from "#platform/server/room-link";
import { goldAmountText } from "#shared/number-texts";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ServerMessages } from "#shared/protocol/messages";
import type { ActionResult } from "#shared/protocol/results";
import type { SelfView } from "#shared/protocol/self-view";
import type { GuildEvent, GuildState } from "#shared/protocol/social/guild";
import type { GuildWarEvent, GuildWarInfo } from "#shared/protocol/social/guild-war";
import type { CharId, GuildId, ServerTime } from "#shared/protocol/words";
import type { ChatPanel } from "#ui/chat/chat-panel";
import type { GameWindow } from "#ui/frame/game-window";
import type { GameHud } from "#ui/hud/game-hud";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { ProfileRows } from "#windows/rankings/profile-rows";
import { RankingsWindow } from "#windows/rankings/rankings-window";
import { type CardText, RequestCards } from "#windows/social/request-cards";
import { type GuildSummary, guildSummary, summaryKey } from "./guild-summary";
import { GuildWindow } from "./guild-window";

const GUILD_INVITE_DEFAULT_MS = 600_000;
const SHORTEST_CARD_MS = 1_000;

export interface GuildOptions {
  host: HTMLElement;
  /** The common stack of request cards. */
  promptsHost: HTMLElement;
  map: MapInfo;
  tooltip: ItemTooltip;
  send: Send;
  pending: PendingRequests;
  serverNow(): ServerTime;
  chat: Pick<ChatPanel, "addSystem" | "addGuild">;
  hud: Pick<GameHud, "notice">;
  /** Guild, rank or members have changed. */
  onGuildChange(): void;
  /** The rows of the profile go there. */
  options: GameWindow;
  /** A player was chosen in the rankings. */
  inspectRanked(id: CharId, name: string): void;
}

/** The own guild, its invitations and its wars; the rankings of guilds and characters. */
export class GuildController {
  readonly guild: GuildWindow;
  readonly rankings: RankingsWindow;
  private readonly profile: ProfileRows;
  private readonly invites: RequestCards<GuildId>;
  private readonly declarations: RequestCards<GuildId>;
  private summary: GuildSummary | null = null;

  constructor(private readonly options: GuildOptions) {
    const { host, promptsHost, map, tooltip, send, pending } = options;
    this.guild = new GuildWindow(host, map, tooltip, send);
    pending.onChange(() => this.guild.setBusy(pending.isPending("guildCreate")));
    this.rankings = new RankingsWindow(host, map, send, options.inspectRanked);
    this.profile = new ProfileRows(host, options.options, send);
    this.invites = new RequestCards(
      promptsHost,
      "guild-invite",
      "Kabul Et",
      (guildId, accept) => send("guildRespond", { guildId, accept }),
      "guildAct",
    );
    this.declarations = new RequestCards(promptsHost, "guild-war-card", "Kabul Et", (fromGuildId, accept) =>
      send("guildWarRespond", { fromGuildId, accept }),
    );
  }

  /** Null outside a guild. */
  mine(): GuildSummary | null {
    return this.summary;
  }

  setSelf(view: SelfView): void {
    this.guild.setSelf(view);
  }

  onState(state: GuildState): void {
    this.guild.setState(state);
    this.invites.keepOnly(new Set(state.view ? [] : state.invites.map(({ guildId }) => guildId)));
    const summary = guildSummary(state.view);
    const hasChanged = summaryKey(summary) !== summaryKey(this.summary);
    this.summary = summary;
    if (hasChanged) this.options.onGuildChange();
  }

  onEvent(event: GuildEvent): void {
    const { chat } = this.options;
    if (event.kind !== "invite") {
      chat.addSystem(`[Lonca] ${event.text}`);
      return;
    }
    const { guildId, guildName, from, ms = GUILD_INVITE_DEFAULT_MS } = event;
    chat.addSystem(
      `${from} seni ${guildName} loncasına davet etti. Kabul etmek için karttaki "Kabul Et" ya da ${keyBindings().label("guild")}.`,
    );
    const text: CardText[] = [
      { bold: from },
      " seni ",
      { bold: guildName, className: "gi-guild" },
      " loncasına davet ediyor",
    ];
    this.invites.show(guildId, text, Math.max(SHORTEST_CARD_MS, ms));
  }

  onChat({ from, text, flag }: ServerMessages["guildChat"]): void {
    this.options.chat.addGuild(from, text, flag);
  }

  onWar(info: GuildWarInfo): void {
    this.guild.setWar(info);
    const open = info.canDeclare ? info.incoming.map(({ fromGuildId }) => fromGuildId) : [];
    this.declarations.keepOnly(new Set(open));
  }

  onWarEvent(event: GuildWarEvent): void {
    const { chat, hud } = this.options;
    if (event.kind === "request") {
      const { fromGuildId, fromName, wager, ms } = event;
      const text: CardText[] = [{ bold: fromName }, " loncası loncana savaş ilan etti!"];
      if (wager > 0) text.push({ line: `Bahis: ${goldAmountText(wager)}`, className: "gw-card-wager" });
      this.declarations.show(fromGuildId, text, Math.max(SHORTEST_CARD_MS, ms));
    } else if (event.kind === "start") {
      const text = `${event.enemy} loncasıyla savaş başladı! ${keyBindings().label("guild")} → Savaş → "Savaşa Katıl"`;
      chat.addSystem(`[Lonca Savaşı] ${text}.`);
      hud.notice(text, "info");
    } else {
      chat.addSystem(`[Lonca Savaşı] ${event.text}`);
    }
  }

  onRankings(view: ServerMessages["rankings"]): void {
    this.rankings.set(view, this.options.serverNow());
  }

  onProfile(view: ServerMessages["profile"]): void {
    this.profile.set(view);
  }

  onResult({ ok, message }: ActionResult): void {
    if (!message) return;
    this.options.hud.notice(message, ok ? "ok" : "error");
    this.options.chat.addSystem(message, ok ? "system" : "error");
  }

  /** False when nothing was open. */
  escape(): boolean {
    return this.guild.close() || this.rankings.close();
  }
}
