import { withKeyNames } from "#control/input/key-placeholders";
import type { PendingRequests } from "#platform/server/pending-requests";
import type { Send } from "#platform/server/room-link";
import type { TitleStyle } from "#shared/protocol/catalogue/map-info";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { ServerMessages } from "#shared/protocol/messages";
import type { ActionResult } from "#shared/protocol/results";
import type { PlayerState } from "#shared/protocol/room-state";
import type { SocialEvent, SocialView } from "#shared/protocol/social/friends";
import type { PartyEvent, PartyMember, PartyView, PartyVitals } from "#shared/protocol/social/party";
import type { CharId, EntityId, Point, RequestId } from "#shared/protocol/words";
import { hasParty, memberChannelKey, partyMatesHere } from "#shared/social/party";
import { whisperPrefix } from "#shared/social/whisper";
import type { ChatPanel } from "#ui/chat/chat-panel";
import type { PartyMemberAction } from "#ui/chat/party-menu";
import { confirmDialog } from "#ui/frame/dialogs";
import type { GameHud } from "#ui/hud/game-hud";
import { canGuildInvite, type GuildSummary } from "#windows/guild/guild-summary";
import { PartyFrames } from "#windows/party/party-frames";
import { PlayerFrame } from "#windows/party/player-frame";
import { FriendsWindow } from "./friends-window";
import { type PlayerAction, type PlayerMenuItem, playerMenuItems } from "./player-menu";
import { RequestCards } from "./request-cards";

const FRIEND_PROMPT_MS = 30_000;
const VIP_GIFT_LINES = [
  "Ejder Paran ile ödenir (Mağaza fiyatı).",
  "Arkadaşın VIP süresini hediye olarak alır; sen VIP puanı kazanırsın.",
  "Kendi hesabının karakterlerine hediye edilemez.",
];

export interface SocialOptions {
  host: HTMLElement;
  /** `GameHud.leftStack`. */
  partyHost: HTMLElement;
  /** The common stack of request cards. */
  promptsHost: HTMLElement;
  titles: readonly TitleStyle[];
  hud: Pick<GameHud, "notice">;
  chat: Pick<ChatPanel, "addSystem" | "addWhisper" | "addParty" | "prefill">;
  send: Send;
  pending: PendingRequests;
  players: ReadonlyMap<EntityId, { readonly state: PlayerState; readonly avatar: Readonly<Point> }>;
  pos(): Readonly<Point> | null;
  inspect(id: EntityId): void;
  /** Trade and duel go by the player's name. */
  trade(name: string): void;
  duel(name: string): void;
  /** Friend requests that wait. */
  onPending(count: number): void;
  guild(): GuildSummary | null;
  /** `channelKey` of map and channel. */
  mapId: string;
  buffName(id: string): string;
  /** "" before the first view. */
  selfName(): string;
  /** Members on this map and channel. */
  onPartyMembers(ids: ReadonlySet<EntityId>): void;
}

/** Everything between the own character and other players, but for the guild: friends, party, the chosen player. */
export class SocialController {
  /** The chosen player. */
  readonly frame: PlayerFrame;
  private readonly friends: FriendsWindow;
  private readonly partyFrames: PartyFrames;
  private readonly requests: RequestCards<RequestId>;
  private readonly invites: RequestCards<RequestId>;
  private view: SocialView | null = null;
  private party: PartyView | null = null;

  constructor(private readonly options: SocialOptions) {
    const { host, partyHost, promptsHost, titles, players, mapId, send, pending } = options;
    const { buffName, pos, selfName } = options;
    const respond = (id: RequestId, accept: boolean) => send("friendRespond", { id, accept });
    this.requests = new RequestCards(promptsHost, "friend-request", "Kabul", respond);
    this.invites = new RequestCards(
      promptsHost,
      "party-invite",
      "Kabul",
      (id, accept) => send("partyRespond", { id, accept }),
      "partyAct",
    );
    this.frame = new PlayerFrame(host, {
      titles,
      buffName,
      players,
      pos,
      menu: (name, id) => this.menuOf(name, id),
      onAction: (action, id, name) => this.act(action, id, name),
    });
    this.partyFrames = new PartyFrames(partyHost, {
      players,
      mapId,
      selfName,
      onSelect: (member) => this.selectMember(member),
      onAction: (action, member) => this.memberAct(action, member),
    });
    this.friends = new FriendsWindow(host, {
      add: (name) => send("friendRequest", { name }),
      respond,
      remove: (id) => send("friendRemove", { id }),
      unblock: (id) => send("unblock", { id }),
      whisper: (name) => this.whisperTo(name),
      invite: (name) => send("partyInvite", { name }),
      guildInvite: (name) => send("guildInvite", { name }),
      vipGift: (id, name) => void this.vipGift(id, name),
      canGuildInvite: (name) => canGuildInvite(options.guild(), name),
      opened: () => this.requests.clear(),
      ask: () => send("social", EMPTY_PAYLOAD),
    });
    pending.onChange(() => this.friends.setBusy(pending.isPending("vipGift")));
  }

  onView(view: SocialView): void {
    const isFirst = this.view === null;
    this.view = view;
    this.friends.setView(view);
    this.frame.refresh();
    this.requests.keepOnly(new Set(view.requests.map(({ id }) => id)));
    const waiting = view.requests.length;
    this.options.onPending(waiting);
    if (!isFirst || waiting === 0) return;
    this.options.chat.addSystem(friendRequestsText(waiting));
  }

  onEvent(event: SocialEvent): void {
    const { chat } = this.options;
    if (event.kind === "status") {
      chat.addSystem(friendOnlineText(event.name, event.online));
    } else if (event.kind === "notice") {
      chat.addSystem(event.text);
    } else if (event.kind === "request") {
      const { id, name } = event;
      chat.addSystem(`${name} sana arkadaşlık isteği gönderdi.`);
      if (!this.friends.isOpen) this.requests.show(id, [{ bold: name }, " arkadaş olmak istiyor"], FRIEND_PROMPT_MS);
    }
  }

  onWhisper({ dir, name, text }: ServerMessages["whisper"]): void {
    this.options.chat.addWhisper(dir, name, text);
  }

  onParty(view: PartyView): void {
    const { onPartyMembers, selfName, mapId } = this.options;
    this.party = view;
    this.partyFrames.setView(view);
    this.frame.refresh();
    if (hasParty(view)) this.invites.clear();
    onPartyMembers(partyMatesHere(view, selfName(), mapId));
  }

  onPartyEvent(event: PartyEvent): void {
    const { chat } = this.options;
    if (event.kind === "notice") {
      chat.addSystem(event.text);
    } else if (event.kind === "inviteEnd") {
      this.invites.remove(event.id);
    } else {
      const { id, name, ms } = event;
      chat.addSystem(`${name} seni gruba davet ediyor.`);
      this.invites.show(id, [{ bold: name }, " seni gruba davet ediyor"], ms);
    }
  }

  onPartyChat({ from, text }: ServerMessages["partyChat"]): void {
    this.options.chat.addParty(from, text);
  }

  onPartyVitals(vitals: readonly PartyVitals[]): void {
    this.partyFrames.setVitals(vitals);
  }

  onResult({ ok, message }: ActionResult): void {
    if (!message) return;
    this.options.hud.notice(message, ok ? "ok" : "error");
    this.options.chat.addSystem(message, ok ? "system" : "error");
  }

  selectPlayer(id: EntityId): void {
    this.frame.select(id);
  }

  /** False when nobody was selected. */
  clearTarget(): boolean {
    const had = this.frame.targetId !== null;
    this.frame.select(null);
    return had;
  }

  toggleFriends(): void {
    this.friends.toggle();
  }

  /** The menu of a party member first, then the friends. */
  closeWindow(): boolean {
    return this.partyFrames.closeMenu() || this.friends.close();
  }

  /** The own guild, rank or members have changed. */
  refreshGuild(): void {
    this.frame.refresh();
    this.friends.draw();
  }

  /** @frame */
  frameUpdate(): void {
    this.frame.update();
    this.partyFrames.update();
  }

  private menuOf(name: string, id: EntityId): PlayerMenuItem[] {
    const { selfName, guild, players } = this.options;
    const theirs = players.get(id)?.state.guild ?? "";
    return playerMenuItems(this.view, name, { view: this.party, selfName: selfName() }, { own: guild(), theirs });
  }

  private act(action: PlayerAction, id: EntityId, name: string): void {
    const { send, chat, inspect, trade, duel } = this.options;
    const idIn = (list: readonly { id: CharId; name: string }[] = []) => list.find((entry) => entry.name === name)?.id;
    const sendId = (type: "friendRemove" | "unblock" | "partyKick" | "partyLead", charId: CharId | undefined) => {
      if (charId !== undefined) send(type, { id: charId });
    };
    const actions: Record<PlayerAction, () => void> = {
      whisper: () => this.whisperTo(name),
      partyInvite: () => send("partyInvite", { name }),
      partyKick: () => sendId("partyKick", idIn(this.party?.members)),
      partyLead: () => sendId("partyLead", idIn(this.party?.members)),
      guildInvite: () => send("guildInvite", { name }),
      trade: () => trade(name),
      duel: () => duel(name),
      friendAdd: () => send("friendRequest", { name }),
      friendRemove: () => sendId("friendRemove", idIn(this.view?.friends)),
      inspect: () => inspect(id),
      block: () => send("block", { name }),
      unblock: () => sendId("unblock", idIn(this.view?.blocked)),
      report: () => chat.prefill(`/sikayet ${name} `),
    };
    actions[action]();
  }

  private selectMember(member: PartyMember): void {
    const { mapId, hud } = this.options;
    const id = member.online && memberChannelKey(member) === mapId ? (member.sessionId ?? null) : null;
    if (id !== null && this.options.players.has(id)) this.frame.select(id);
    if (id === null || this.frame.targetId !== id) hud.notice(`${member.name} görüş alanında değil`, "info");
  }

  private memberAct(action: PartyMemberAction, member: PartyMember | null): void {
    const { send } = this.options;
    if (action === "leave") send("partyLeave", EMPTY_PAYLOAD);
    else if (!member) return;
    else if (action === "whisper") this.whisperTo(member.name);
    else if (action === "kick") send("partyKick", { id: member.id });
    else if (action === "lead") send("partyLead", { id: member.id });
    else if (member.channel) send("channelSwitch", { channel: member.channel });
  }

  private whisperTo(name: string): void {
    this.options.chat.prefill(whisperPrefix(name));
  }

  private async vipGift(charId: CharId, name: string): Promise<void> {
    const { host, send } = this.options;
    const question = `${name} adlı arkadaşına 30 gün VIP hediye edilsin mi?`;
    if (await confirmDialog(host, question, VIP_GIFT_LINES, "Hediye Et")) send("vipGift", { charId });
  }
}

function friendRequestsText(count: number): string {
  return withKeyNames(`${count} bekleyen arkadaşlık isteğin var. Arkadaşlar penceresini aç ({friends}).`);
}

function friendOnlineText(name: string, online: boolean): string {
  return `Arkadaşın ${name} ${online ? "çevrimiçi" : "çevrimdışı"} oldu.`;
}
