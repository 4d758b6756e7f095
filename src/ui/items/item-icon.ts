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

/** Ms until a picture that failed to load is requested again; doubled each time. */
const FIRST_PAUSE_MS = 10_000;

/** Shows `itemGlyph` as long as there is no picture. */
export function makeItemIcon(map: MapInfo, itemId: string): HTMLElement {
  const icon = appendEl("img", "slot-icon");
  icon.alt = "";
  icon.draggable = false;
  icon.loading = "lazy"; // most icons are in windows that are still closed
  const glyph = appendEl("span", "slot-glyph", null);
  let pause = FIRST_PAUSE_MS;
  icon.onerror = () => {
    glyph.textContent = itemGlyph(map, itemId);
    icon.replaceWith(glyph);
    icon.loading = "eager"; // it is out of the page now, where a lazy picture never loads
    setTimeout(() => {
      if (glyph.isConnected) icon.src = iconUrl(itemId);
    }, pause);
    pause *= 2;
  };
  icon.onload = () => glyph.replaceWith(icon);
  icon.src = iconUrl(itemId);
  return icon;
}

export function itemGlyph(map: MapInfo, itemId: string): string {
  const def = ownEntry(map.items, itemId);
  if (!def) return "❔";
  if (def.materialKind === "potion") return def.healMp ? ITEM_GLYPHS.potion_mp : ITEM_GLYPHS.potion_hp;
  if (def.slot === "weapon") return ownEntry<string>(ITEM_GLYPHS, `weapon_${def.cls}`) ?? ITEM_GLYPHS.weapon_any;
  const key = def.slot === "material" ? def.materialKind : def.slot;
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
