/**
 * Every window with a key of its own, in the order of keys and buttons. A new one is its folder, a line here, and what
 * the compiler asks for.
 */
import { addWindowKeys } from "#control/input/key-bindings";
import { CALENDAR } from "./calendar/calendar-entry";
import { CHARACTER, SKILLS } from "./character/character-entries";
import { RECIPES } from "./crafting/recipes-entry";
import { GUILD } from "./guild/guild-entry";
import { INVENTORY } from "./inventory/inventory-entry";
import { MAP } from "./maps/map-entry";
import { PETS } from "./pets/pet-entry";
import { ACHIEVEMENTS } from "./progress/achievements-entry";
import { QUESTS } from "./quests/journal-entry";
import { RANKING } from "./rankings/ranking-entry";
import { SEASON } from "./season/season-entry";
import { SHOP } from "./shop/shop-entry";
import { FRIENDS } from "./social/friends-entry";

export const WINDOWS = {
  inventory: INVENTORY,
  character: CHARACTER,
  skills: SKILLS,
  quests: QUESTS,
  map: MAP,
  friends: FRIENDS,
  pet: PETS,
  guild: GUILD,
  ranking: RANKING,
  shop: SHOP,
  calendar: CALENDAR,
  season: SEASON,
  achievements: ACHIEVEMENTS,
  recipes: RECIPES,
};

/** Also the action of its key. */
export type WindowId = keyof typeof WINDOWS;

export const WINDOW_IDS = Object.keys(WINDOWS) as WindowId[];

declare module "#control/input/key-bindings" {
  interface ActionNames extends Record<WindowId, unknown> {}
}
addWindowKeys(WINDOWS);
