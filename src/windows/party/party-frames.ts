import "./party.css";
import { zoomOf } from "#platform/page/css-zoom";
import { appendEl } from "#platform/page/elements";
import { nameOfClass } from "#shared/character/classes";
import type { PlayerState } from "#shared/protocol/room-state";
import type { PartyMember, PartyView, PartyVitals } from "#shared/protocol/social/party";
import type { CharId, EntityId } from "#shared/protocol/words";
import { isPartyLeader, memberChannelKey, otherPartyMembers, partyCountText } from "#shared/social/party";
import { type PartyMemberAction, partyMemberActions } from "#ui/chat/party-menu";
import { ignoreClicksWhenMoved, onPress } from "#ui/frame/on-press";
import { redrawFor } from "#ui/frame/redraw";
import { DomWriter } from "#ui/hud/dom-writer";
import { applyPortrait, levelBody, portraitBody } from "#ui/hud/portraits";
import { classGlyph, memberSubtitle, memberWhereText } from "./party-model";

export interface PartyFramesOptions {
  players: ReadonlyMap<EntityId, { readonly state: PlayerState }>;
  /** `channelKey` of the current map and channel. */
  mapId: string;
  selfName(): string;
  onSelect(member: PartyMember): void;
  /** Only "leave" needs no member. */
  onAction(action: PartyMemberAction, member: PartyMember | null): void;
}

/** Pixels between a frame and its menu. */
const MENU_GAP = 12;

type MemberState = "offline" | "dead" | "here" | "away";

interface Row {
  el: HTMLElement;
  info: HTMLElement;
  portrait: HTMLElement;
  hp: HTMLElement;
  mp: HTMLElement;
  member: PartyMember;
  isHere: boolean;
  /** What is drawn; null after a new view. */
  state: MemberState | null;
  level: number;
  armorId: string;
  costumeId: string;
}

/** One small frame for each of the others in the party. */
export class PartyFrames {
  private readonly root: HTMLElement;
  private readonly title: HTMLElement;
  private readonly list: HTMLElement;
  private readonly menu: HTMLElement;
  private readonly rows = new Map<CharId, Row>();
  private readonly writer = new DomWriter();
  private view: PartyView | null = null;
  private menuFor: CharId | null = null;

  constructor(
    host: HTMLElement,
    private readonly options: PartyFramesOptions,
  ) {
    this.root = appendEl("div", "party-frames", host);
    this.root.hidden = true;
    const head = appendEl("div", "pt-head", this.root);
    this.title = appendEl("span", "pt-title", head);
    const leave = appendEl("button", "pt-leave", head, "Ayrıl");
    leave.title = "Gruptan Ayrıl";
    leave.dataset.act = "leave" satisfies PartyMemberAction;
    this.list = appendEl("div", "pt-list", this.root);
    this.menu = appendEl("div", "pt-menu", this.root);
    this.menu.hidden = true;
    this.root.addEventListener("mousedown", (event) => event.preventDefault());
    onPress(this.root, ({ target }) => this.onClick(target as Element));
    this.root.addEventListener("contextmenu", (event) => {
      event.preventDefault();
      const row = this.rowAt(event.target as Element);
      if (row) this.openMenu(row);
    });
    addEventListener("resize", () => this.closeMenu()); // the member's frame has moved
  }

  get menuOpen(): boolean {
    return this.menuFor !== null;
  }

  /** False when none was open. */
  closeMenu(): boolean {
    const wasOpen = this.menuOpen;
    this.menuFor = null;
    this.menu.hidden = true;
    ignoreClicksWhenMoved(this.menu, "", null);
    return wasOpen;
  }

  setView(view: PartyView): void {
    this.view = view;
    const { selfName, mapId } = this.options;
    const others = otherPartyMembers(view, selfName());
    const ids = new Set(others.map(({ id }) => id));
    for (const [id, { el }] of this.rows) {
      if (ids.has(id)) continue;
      el.remove();
      this.rows.delete(id);
    }
    if (this.menuFor !== null && !ids.has(this.menuFor)) this.closeMenu();
    this.root.hidden = others.length === 0;
    if (this.root.hidden) return;

    const leads = isPartyLeader(view, selfName());
    this.title.textContent = partyCountText(view);
    this.title.classList.toggle("leader", leads);
    this.title.title = leads ? "Grup lideri sensin" : "";
    for (const member of others) {
      const row = this.rows.get(member.id) ?? this.addRow(member);
      row.member = member;
      row.isHere = memberChannelKey(member) === mapId;
      row.state = null;
      row.el.classList.toggle("leader", member.id === view.leaderId);
    }
    this.sort(others);
    redrawFor(this.menu, () => {
      const open = this.menuFor === null ? undefined : this.rows.get(this.menuFor);
      if (open) this.openMenu(open);
    });
    this.update();
  }

  setVitals(list: readonly PartyVitals[]): void {
    for (const vitals of list) {
      const row = this.rows.get(vitals.id);
      if (row) row.member = { ...row.member, ...vitals };
    }
  }

  /** @frame */
  update(): void {
    if (this.root.hidden) return;
    for (const row of this.rows.values()) this.updateRow(row);
  }

  /**
   * Members in sight are updated at once, from the room's state. For the others, the server sends news once a second.
   */
  private updateRow(row: Row): void {
    const { member, isHere } = row;
    const { online, sessionId } = member;
    const live = online && isHere && sessionId ? this.options.players.get(sessionId)?.state : undefined;
    const source = live ?? member;
    const state = !online ? "offline" : source.dead ? "dead" : isHere ? "here" : "away";
    const armorId = live?.armorId ?? "";
    const costumeId = live?.costumeId ?? "";
    if (state !== row.state || source.level !== row.level || armorId !== row.armorId || costumeId !== row.costumeId) {
      Object.assign(row, { state, level: source.level, armorId, costumeId });
      const { cls } = member;
      applyPortrait(row.portrait, cls, live ? portraitBody(cls, armorId, costumeId) : levelBody(cls, source.level));
      this.describe(row, source.dead);
    }
    this.writer.setWidth(row.hp, online && source.maxHp > 0 ? (source.hp / source.maxHp) * 100 : 0);
    this.writer.setWidth(row.mp, online && source.maxMp > 0 ? (source.mp / source.maxMp) * 100 : 0);
  }

  private describe({ el, info, member, level, state }: Row, dead: boolean): void {
    const { mapId } = this.options;
    const where = memberWhereText(member, dead, mapId);
    info.textContent = memberSubtitle(member, level, dead, mapId);
    el.dataset.state = state ?? "";
    el.title = [member.name, nameOfClass(member.cls), where].filter(Boolean).join(" · ");
    el.classList.toggle("vip", member.vip > 0);
  }

  private addRow(member: PartyMember): Row {
    const { id, name, cls } = member;
    const el = appendEl("div", "pt-frame", this.list);
    el.dataset.id = String(id);
    el.dataset.name = name;
    const portrait = appendEl("div", "pt-portrait", el, classGlyph(cls));
    const top = appendEl("div", "pt-top", el);
    appendEl("span", "pt-name", top, name);
    appendEl("span", "pt-star", top, "★").title = "Grup lideri";
    const info = appendEl("span", "pt-info", top);
    appendEl("button", "pt-more", top, "⋮").title = "Seçenekler";
    const hp = appendEl("div", "pt-fill", appendEl("div", "pt-bar pt-hp", el));
    const mp = appendEl("div", "pt-fill", appendEl("div", "pt-bar pt-mp", el));
    const drawn = { state: null, level: 0, armorId: "", costumeId: "" };
    const row: Row = { el, info, portrait, hp, mp, member, isHere: false, ...drawn };
    this.rows.set(id, row);
    return row;
  }

  /** Moves only frames that are in the wrong place: an element that is moved while it is pressed loses its click. */
  private sort(members: readonly PartyMember[]): void {
    for (const [place, { id }] of members.entries()) {
      const { el } = this.rows.get(id)!;
      const there = this.list.children[place] ?? null;
      if (there !== el) this.list.insertBefore(el, there);
    }
  }

  private rowAt(target: Element): Row | null {
    const el = target.closest(".pt-frame");
    return [...this.rows.values()].find((row) => row.el === el) ?? null;
  }

  private onClick(target: Element): void {
    const action = target.closest<HTMLElement>("[data-act]")?.dataset.act as PartyMemberAction | undefined;
    if (action) {
      const member = this.menuFor === null ? null : (this.rows.get(this.menuFor)?.member ?? null);
      this.closeMenu();
      if (action === "leave" || member) this.options.onAction(action, member);
      return;
    }
    const row = this.rowAt(target);
    if (!row) return;
    const isOpen = this.menuFor === row.member.id;
    this.closeMenu();
    if (!target.closest(".pt-more")) this.options.onSelect(row.member);
    else if (!isOpen) this.openMenu(row);
  }

  private openMenu({ el, member }: Row): void {
    if (!this.view) return;
    const { selfName, mapId } = this.options;
    this.menuFor = member.id;
    this.menu.replaceChildren();
    for (const { id, label } of partyMemberActions(this.view, selfName(), member, mapId)) {
      appendEl("button", null, this.menu, label).dataset.act = id;
    }
    ignoreClicksWhenMoved(this.menu, this.menu.textContent, member.id);
    this.menu.hidden = false;
    const zoom = zoomOf(this.menu);
    const { right, top } = el.getBoundingClientRect();
    const lowest = innerHeight - this.menu.getBoundingClientRect().height - MENU_GAP;
    this.menu.style.left = `${Math.round((right + MENU_GAP) / zoom)}px`;
    this.menu.style.top = `${Math.round(Math.max(0, Math.min(top, lowest)) / zoom)}px`;
  }
}
