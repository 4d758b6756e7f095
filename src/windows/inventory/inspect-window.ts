import "./inspect.css";
import { appendEl } from "#platform/page/elements";
import { nameOfClass } from "#shared/character/classes";
import { COSMETIC_SLOT_LABELS } from "#shared/character/cosmetics";
import { FULL_BONUSES } from "#shared/items/bonus-text";
import { EQUIP_SLOTS } from "#shared/items/equip-slots";
import { formatCount } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo, TitleStyle } from "#shared/protocol/catalogue/map-info";
import type { InspectedItem, InspectView } from "#shared/protocol/social/inspect";
import type { EquipSlot } from "#shared/protocol/words";
import { duelRecordText } from "#shared/social/duel-texts";
import { applyFlag } from "#ui/chat/flag-elements";
import { GameWindow } from "#ui/frame/game-window";
import { describeItem } from "#ui/items/item-description";
import { renderItemSlot } from "#ui/items/item-slot";
import { slotName } from "#ui/items/item-texts";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { appendTag } from "#ui/items/tooltip-panel";
import { makeRankBadge, setRankBadge } from "./rank-badge";

interface Row {
  slot: HTMLElement;
  name: HTMLElement;
  sub: HTMLElement;
}

/** Another player's equipment. */
export class InspectWindow extends GameWindow {
  private readonly badge = makeRankBadge();
  private readonly flag: HTMLElement;
  private readonly title: HTMLElement;
  private readonly guild: HTMLElement;
  private readonly rows = new Map<EquipSlot, Row>();
  private readonly power: HTMLElement;
  private readonly costumes: HTMLElement;
  private readonly duel: HTMLElement;
  /** Key of the player who is shown or awaited. */
  private playerId = "";
  /** Sends the request; null once it is answered. */
  private request: (() => void) | null = null;
  private readonly items = new Map<EquipSlot, InspectedItem>();

  constructor(
    host: HTMLElement,
    private readonly map: MapInfo,
    private readonly tooltip: ItemTooltip,
    private readonly titles: readonly TitleStyle[],
  ) {
    super(host, "inspect", "Ekipman", null);
    const heading = appendEl("div", "inspect-title", this.root);
    heading.append(this.badge);
    this.flag = appendEl("span", null, heading);
    this.flag.hidden = true;
    this.title = appendEl("span", null, heading);
    this.guild = appendEl("div", "inspect-guild", this.root);
    const rows = appendEl("div", "inspect-rows", this.root);
    for (const slot of EQUIP_SLOTS) this.rows.set(slot, this.makeRow(rows, slot));
    this.power = appendEl("div", "inspect-power", this.root);
    this.costumes = appendEl("div", "inspect-costumes", this.root);
    this.duel = appendEl("div", "inspect-duel", this.root);
  }

  /** `key`: session id, or "rank:" and a character id. Answers for others are ignored. */
  load(key: string, name: string, request: () => void): void {
    this.playerId = key;
    this.request = request;
    this.items.clear();
    setRankBadge(this.badge, this.titles, 0);
    this.flag.hidden = true;
    this.title.textContent = `${name} — yükleniyor…`;
    for (const line of [this.guild, this.duel, this.power, this.costumes]) line.textContent = "";
    for (const row of this.rows.values()) {
      renderItemSlot(row.slot, null, this.map);
      row.name.textContent = "";
      row.sub.textContent = "";
    }
    if (this.isOpen) this.ask();
    else this.open();
  }

  override ask(): void {
    this.request?.();
  }

  set(view: InspectView): void {
    if (view.playerId !== this.playerId) return;
    this.request = null;
    const { name, cls, level, guild, duel, costumes = [] } = view;
    setRankBadge(this.badge, this.titles, level);
    this.title.textContent = `${name} · ${nameOfClass(cls)} · Sv.${level}`;
    applyFlag(this.flag, view.flag ?? "");
    this.guild.textContent = guild ? `Lonca: ${guild}` : "";
    this.duel.textContent = duel ? duelRecordText(duel.wins, duel.losses) : "";
    this.power.textContent = powerText(view);
    this.costumes.textContent = costumes
      .map((worn) => `${ownEntry(COSMETIC_SLOT_LABELS, worn.slot) ?? worn.slot}: ${worn.name}`)
      .join(" · ");
    this.items.clear();
    for (const item of view.items) this.items.set(item.slot, item);
    for (const [slot, row] of this.rows) this.drawRow(row, slot, view);
  }

  /** Closes the window, unless a late refusal belongs to an earlier request. */
  refuse(key: string): void {
    if (key === this.playerId) this.close();
  }

  protected override closed(): void {
    this.tooltip.hide();
  }

  private drawRow(row: Row, slot: EquipSlot, { cls, hidden }: InspectView): void {
    const item = this.items.get(slot) ?? null;
    renderItemSlot(row.slot, item, this.map);
    const place = slotName(slot, cls);
    if (!item) {
      row.name.textContent = `${place}: ${hidden ? "gizli" : "boş"}`;
      row.name.style.color = "";
      row.sub.textContent = "";
      row.sub.classList.remove("five");
      return;
    }
    const about = describeItem(item, this.map, null);
    row.name.textContent = item.plus > 0 ? `${item.name} +${item.plus}` : item.name;
    row.name.style.color = about.color;
    appendTag(row.name, about);
    row.sub.textContent = `${place} · Efsunlar ${item.bonuses.length}/${FULL_BONUSES}`;
    row.sub.classList.toggle("five", item.bonuses.length >= FULL_BONUSES);
  }

  private makeRow(host: HTMLElement, slot: EquipSlot): Row {
    const row = appendEl("div", "inspect-row", host);
    const el = appendEl("div", "item-slot", row);
    const text = appendEl("div", "inspect-text", row);
    this.tooltip.attach(el, () => this.items.get(slot) ?? null);
    return { slot: el, name: appendEl("div", "inspect-name", text), sub: appendEl("div", "inspect-sub", text) };
  }
}

function powerText({ hidden, power }: InspectView): string {
  if (hidden) return "Savaş Gücü: Gizli";
  return power === undefined ? "" : `Savaş Gücü: ${formatCount(power)}`;
}
