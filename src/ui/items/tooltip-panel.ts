/** Writes all that is known of an item into a tooltip. */

import { withKeyNames } from "#control/input/key-placeholders";
import { appendEl } from "#platform/page/elements";
import type { ItemPowerDelta } from "#shared/character/battle-power";
import { RARE_TIER_LABELS } from "#shared/items/item-colors";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemInstance } from "#shared/protocol/items";
import type { ComparisonRow } from "./item-compare";
import { describeItem, type ItemDescription, type ItemViewer } from "./item-description";
import { iconUrl } from "./item-icon";
import { rarityClass, setRarityClass } from "./item-slot";
import type { ChestSummary } from "./loot-rows";

export interface TooltipContent {
  item: ItemInstance;
  viewer: ItemViewer | null;
  power?: ItemPowerDelta | null;
  /** Differences to the worn item; null without one. */
  comparison?: readonly ComparisonRow[] | null;
  extra?: string | null;
  /** Heading above the worn item. */
  head?: string;
}

export function fillTooltip(panel: HTMLElement, content: TooltipContent, map: MapInfo): void {
  const { item, viewer, power, comparison, extra, head } = content;
  const about = describeItem(item, map, viewer, { power });
  panel.replaceChildren();
  panel.classList.toggle("five", about.fiveOfFive && !about.special);
  panel.classList.toggle("special", about.special);
  setRarityClass(panel, rarityClass(item, about));
  const line = (className: string, text: string | null | undefined): HTMLElement | null =>
    text ? appendEl("div", className, panel, text) : null;

  line("tt-worn-head", head);
  appendIcon(panel, item.itemId);
  appendTitle(panel, about);
  line("tt-sub", subLine(about));
  const rareNote = line("tt-rare-note", about.rareNote);
  if (rareNote) rareNote.style.color = about.color;
  line(about.mitikLives?.last ? "tt-mitik-lives last" : "tt-mitik-lives", about.mitikLives?.text);
  line("tt-gift", about.gift);
  line("tt-locked", about.locked);
  line("tt-time", about.timeLeft);
  line("tt-power", about.power);
  if (comparison) appendComparison(panel, comparison);
  else line(about.powerDelta?.up ? "tt-power-delta up" : "tt-power-delta down", about.powerDelta?.text);

  for (const { text, ok } of about.requirements) line(ok ? "tt-req" : "tt-req bad", text);
  appendStats(panel, about);
  if (about.fixedBonus) {
    const heading = line("tt-fixed-head", "Sabit efsun");
    const bonus = line("tt-fixed", `${about.fixedBonus.name} ${about.fixedBonus.value}`);
    for (const part of [heading, bonus]) if (part) part.style.color = about.color;
  }
  if (about.bonusHeader) {
    line(about.fiveOfFive ? "tt-bonus-head five" : "tt-bonus-head", about.bonusHeader);
    if (about.bonuses.length === 0) line("tt-bonus empty", "Efsun yok");
    for (const { name, value } of about.bonuses) line("tt-bonus", `${name} ${value}`);
  }
  line("tt-special-head", about.specialHeader);
  for (const { name, value } of about.specialBonuses) line("tt-special", `${name} ${value}`);
  line("tt-socket-head", about.socketHeader);
  for (const { text, kind } of about.sockets) line(`tt-socket ${kind}`, `◆ ${text}`);
  if (about.chest) appendChest(panel, about.chest);
  line("tt-desc", about.description && withKeyNames(about.description));
  line("tt-extra", extra);
}

function appendIcon(panel: HTMLElement, itemId: string): void {
  const icon = appendEl("img", "tt-icon", panel);
  icon.alt = "";
  icon.draggable = false;
  icon.onerror = () => icon.remove();
  icon.src = iconUrl(itemId);
}

function appendTitle(panel: HTMLElement, about: ItemDescription): void {
  const heading = appendEl("div", "tt-title", panel, about.title);
  heading.style.color = about.color;
  appendTag(heading, about);
}

/** The pill behind the name of items above all rarities. */
export function appendTag(heading: HTMLElement, { tag, rareTier, color }: ItemDescription): void {
  if (!tag) return;
  const pill = appendEl("span", "tt-tag", heading, tag);
  if (rareTier) pill.style.background = color;
}

function subLine({ rareTier, rarityName, slotName, qty }: ItemDescription): string {
  const worth = rareTier ? RARE_TIER_LABELS[rareTier] : rarityName;
  const kind = worth ? `${worth} · ${slotName}` : slotName;
  return qty > 1 ? `${kind} · ${qty} adet` : kind;
}

function appendComparison(panel: HTMLElement, rows: readonly ComparisonRow[]): void {
  const block = appendEl("div", "tt-cmp", panel);
  const isSame = rows.length === 0;
  appendEl("div", "tt-cmp-head", block, isSame ? "Kuşanılanla aynı değerlerde" : "Kuşanırsan (kuşanılana göre)");
  for (const { label, text, up } of rows) {
    const row = appendEl("div", up ? "tt-cmp-row up" : "tt-cmp-row down", block);
    appendEl("span", null, row, label);
    appendEl("b", null, row, text);
  }
}

function appendStats(panel: HTMLElement, { stats }: ItemDescription): void {
  if (stats.length === 0) return;
  const block = appendEl("div", "tt-stats", panel);
  for (const { label, value, detail } of stats) {
    const row = appendEl("div", "tt-stat", block);
    appendEl("span", null, row, label);
    appendEl("b", null, row, value);
    if (detail) appendEl("small", null, row, ` ${detail}`);
  }
}

function appendChest(panel: HTMLElement, chest: ChestSummary): void {
  if (chest.source) appendEl("div", "tt-chest-src", panel, `Kaynak: ${chest.source}`);
  appendEl("div", "tt-chest-head", panel, "İçinden çıkabilecekler");
  const list = appendEl("div", "tt-chest-list", panel);
  for (const { name, color, note, rare } of chest.lines) {
    const row = appendEl("div", rare ? "tt-chest-row rare" : "tt-chest-row", list);
    appendEl("span", null, row, name).style.color = color;
    if (!note) continue;
    const odds = appendEl("small", null, row, note);
    if (rare) odds.style.color = color;
  }
  if (chest.gold) appendEl("div", "tt-chest-gold", panel, `Altın: ${chest.gold}`);
}
