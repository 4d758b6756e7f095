/** Pictures of items, and the signs that stand in for missing ones. */

import { assetUrl } from "#platform/asset-manifest";
import { appendEl } from "#platform/page/elements";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";

export function iconUrl(itemId: string): string {
  return assetUrl(`/icons/${encodeURIComponent(itemId)}.webp`);
}

/** Addresses for rewards that are no items. */
export const SPECIAL_ICONS = { vip: iconUrl("_vip"), pass: iconUrl("_pass"), gold: iconUrl("_gold") };

/** Turns into `itemGlyph` when there is no picture. */
export function makeItemIcon(map: MapInfo, itemId: string): HTMLElement {
  const icon = appendEl("img", "slot-icon");
  icon.alt = "";
  icon.draggable = false;
  icon.loading = "lazy"; // most lie in windows that nobody has opened yet
  icon.onerror = () => icon.replaceWith(appendEl("span", "slot-glyph", null, itemGlyph(map, itemId)));
  icon.src = iconUrl(itemId);
  return icon;
}

export function itemGlyph(map: MapInfo, itemId: string): string {
  const def = ownEntry(map.items, itemId);
  if (!def) return "❔";
  if (def.materialKind === "potion") return def.healMp ? ITEM_GLYPHS.potion_mp : ITEM_GLYPHS.potion_hp;
  const key = def.slot === "material" ? def.materialKind : def.slot === "weapon" ? `weapon_${def.cls}` : def.slot;
  return ownEntry<string>(ITEM_GLYPHS, key ?? "none") ?? ITEM_GLYPHS.none;
}

const ITEM_GLYPHS = {
  weapon_warrior: "⚔",
  weapon_assassin: "🗡",
  weapon_mage: "🪄",
  weapon_any: "⚔",
  armor: "🛡",
  necklace: "📿",
  helmet: "⛑",
  shield: "🛡",
  shoes: "👢",
  earring: "💎",
  bracelet: "📿",
  ring: "💍",
  upgrade: "🪨",
  enchant_change: "📜",
  enchant_add: "🔮",
  blessing: "📃",
  protection: "🧿",
  transfer: "💎",
  none: "📦",
  potion_hp: "❤",
  potion_mp: "💧",
  craft: "🍶",
  chest: "🧰",
  xp_scroll: "📜",
  costume: "👘",
  weapon_look: "✨",
  pet_egg: "🥚",
  pet_food: "🌾",
  pet_gear: "🐾",
  foot_ring: "🔆",
  weapon_glow: "✨",
  armor_glow: "✨",
  skill_fx: "💥",
  title: "🏷",
  name_frame: "🪧",
  mount_look: "🐎",
};
