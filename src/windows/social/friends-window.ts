import "./friends.css";
import { appendEl } from "#platform/page/elements";
import { nameOfClass } from "#shared/character/classes";
import type { FriendEntry, SocialView } from "#shared/protocol/social/friends";
import type { CharId, RequestId } from "#shared/protocol/words";
import { GameWindow } from "#ui/frame/game-window";
import { ignoreClicksWhenMoved, onPress } from "#ui/frame/on-press";
import { redrawFor } from "#ui/frame/redraw";
import { isEnter, makeTextField } from "#ui/frame/text-field";
import { FRIENDS } from "./friends-entry";

const FRIEND_NAME_MAX = 16;
const NO_FRIENDS = 'Henüz arkadaşın yok. Bir oyuncuya tıklayıp "Arkadaş Ekle" de ya da adını aşağıya yaz.';
const NOBODY_BLOCKED =
  "Engellediğin kimse yok. Engellediğin oyuncunun fısıltıları, arkadaşlık istekleri ve sohbet yazıları sana ulaşmaz.";
const VIP_TIP = "VIP Hediye Et: 30 gün VIP (senin Ejder Paranla); sen VIP puanı kazanırsın";

export interface FriendsHandlers {
  add(name: string): void;
  respond(id: RequestId, accept: boolean): void;
  remove(id: CharId): void;
  unblock(id: CharId): void;
  whisper(name: string): void;
  invite(name: string): void;
  guildInvite(name: string): void;
  vipGift(id: CharId, name: string): void;
  canGuildInvite(name: string): boolean;
  opened(): void;
  ask(): void;
}

type Tab = "friends" | "blocked";

export class FriendsWindow extends GameWindow {
  private readonly tabs: Record<Tab, HTMLElement>;
  private readonly pages: Record<Tab, HTMLElement>;
  private readonly requests: HTMLElement;
  private readonly list: HTMLElement;
  private readonly blocked: HTMLElement;
  private view: SocialView | null = null;

  constructor(
    host: HTMLElement,
    private readonly handlers: FriendsHandlers,
  ) {
    super(host, "friends", FRIENDS.name, "friends");
    const tabs = appendEl("div", "gw-tabs", this.root);
    this.tabs = { friends: this.addTab(tabs, "friends"), blocked: this.addTab(tabs, "blocked") };
    this.pages = { friends: appendEl("div", "gw-page", this.root), blocked: appendEl("div", "gw-page", this.root) };
    for (const [tab, page] of Object.entries(this.pages)) page.dataset.page = tab;
    this.requests = appendEl("div", "fr-requests", this.pages.friends);
    this.list = appendEl("div", "fr-list", this.pages.friends);
    this.addField(appendEl("div", "fr-add", this.pages.friends));
    this.blocked = appendEl("div", "fr-list", this.pages.blocked);
    this.showTab("friends");
    this.draw();
  }

  setView(view: SocialView): void {
    this.view = view;
    this.draw();
  }

  /** Also when the own guild has changed. */
  override draw(): void {
    redrawFor(this.root, () => this.fill());
  }

  protected override opened(): void {
    this.handlers.opened();
  }

  override ask(): void {
    this.handlers.ask();
  }

  private fill(): void {
    const { friends = [], blocked = [], requests = [] } = this.view ?? {};
    const places = JSON.stringify([requests, friends, blocked].map((list) => list.map(({ id }) => id)));
    for (const list of [this.list, this.blocked]) ignoreClicksWhenMoved(list, places, this.view !== null);
    this.tabs.friends.textContent = friendsTabTitle(this.view);
    this.tabs.blocked.textContent = blocked.length > 0 ? `Engellenenler (${blocked.length})` : "Engellenenler";

    this.requests.hidden = requests.length === 0;
    this.requests.replaceChildren();
    appendEl("div", "gd-h", this.requests, "Bekleyen istekler");
    for (const { id, name, cls, level } of requests) {
      const row = addRow(this.requests, "request", name, `${nameOfClass(cls)} · Sv.${level}`);
      addAction(row, "accept", "Kabul", () => this.handlers.respond(id, true), "primary");
      addAction(row, "decline", "Reddet", () => this.handlers.respond(id, false));
    }

    this.list.replaceChildren();
    if (friends.length === 0) appendEl("div", "fr-empty", this.list, NO_FRIENDS);
    for (const friend of friends) this.addFriend(friend);

    this.blocked.replaceChildren();
    if (blocked.length === 0) appendEl("div", "fr-empty", this.blocked, NOBODY_BLOCKED);
    for (const { id, name } of blocked) {
      addAction(addRow(this.blocked, "blocked", name), "unblock", "Engeli Kaldır", () => this.handlers.unblock(id));
    }
  }

  private addFriend(friend: FriendEntry): void {
    const { id, name, cls, level, online } = friend;
    const { handlers } = this;
    const about = `${nameOfClass(cls)} · Sv.${level} · ${friendStatusText(friend)}`;
    const row = addRow(this.list, online ? "online" : "offline", name, about);
    const dot = appendEl("span", "fr-dot");
    dot.title = online ? "Çevrimiçi" : "Çevrimdışı";
    row.prepend(dot);
    addAction(row, "whisper", "Fısılda", () => handlers.whisper(name));
    if (online) {
      addAction(row, "invite", "Davet", () => handlers.invite(name)).title = "Gruba Davet Et";
      if (handlers.canGuildInvite(name)) {
        const invite = addAction(row, "ginvite", "Lonca", () => handlers.guildInvite(name), "fr-guild");
        invite.title = "Loncaya Davet Et";
      }
    }
    const gift = addAction(row, "vipgift", "👑 VIP", () => handlers.vipGift(id, name), "fr-vip");
    gift.title = VIP_TIP;
    gift.disabled = this.busy;
    addAction(row, "remove", "Çıkar", () => handlers.remove(id));
  }

  private addTab(parent: HTMLElement, tab: Tab): HTMLElement {
    const button = appendEl("button", "gw-tab", parent);
    button.dataset.tab = tab;
    button.onclick = () => this.showTab(tab);
    return button;
  }

  private showTab(shown: Tab): void {
    for (const tab of ["friends", "blocked"] as const) {
      this.tabs[tab].classList.toggle("active", tab === shown);
      this.pages[tab].hidden = tab !== shown;
    }
  }

  private addField(parent: HTMLElement): void {
    const about = { className: "fr-add-input", maxLength: FRIEND_NAME_MAX, placeholder: "Karakter adı" };
    const field = makeTextField(about);
    const add = () => {
      const name = field.value.trim();
      if (!name) return;
      field.value = "";
      this.handlers.add(name);
    };
    field.onkeydown = (event) => {
      if (event.key === "Escape") {
        event.stopPropagation();
        field.blur();
      }
      if (isEnter(event)) add();
    };
    parent.append(field);
    appendEl("button", "fr-add-btn", parent, "Arkadaş Ekle").onclick = add;
  }
}

function friendsTabTitle(view: SocialView | null): string {
  return view ? `Arkadaşlar (${view.friends.length}/${view.limit})` : "Arkadaşlar";
}

function friendStatusText({ online, mapName }: FriendEntry): string {
  if (!online) return "Çevrimdışı";
  return mapName ? `Çevrimiçi · ${mapName}` : "Çevrimiçi";
}

function addRow(parent: HTMLElement, kind: string, name: string, about = ""): HTMLElement {
  const row = appendEl("div", `fr-row ${kind}`, parent);
  row.dataset.name = name;
  const words = appendEl("div", "fr-words", row);
  appendEl("div", "fr-name", words, name);
  if (about) appendEl("div", "fr-sub", words, about);
  return row;
}

function addAction(row: HTMLElement, act: string, label: string, run: () => void, kind = ""): HTMLButtonElement {
  const button = appendEl("button", `gd-btn small ${kind}`.trim(), row, label);
  button.dataset.act = act;
  onPress(button, run);
  return button;
}
