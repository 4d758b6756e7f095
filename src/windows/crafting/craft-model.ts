/** What a recipe needs, and what of it the player has. */
import { countItem } from "#shared/items/bag";
import { CRAFT_BLOCKER_TEXTS, type CraftBlocker, craftBlocker } from "#shared/items/craft-check";
import { goldAmountText } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { RecipeDef } from "#shared/protocol/catalogue/recipes";
import type { SelfView } from "#shared/protocol/self-view";
import { placeableSlots } from "#windows/inventory/bag-rows";

export const RECIPE_TABS = { uretim: "Üretim", gorunum: "Görünüm ve Mağaza" };
export type RecipeTab = keyof typeof RECIPE_TABS;

export interface CraftRow {
  id: string;
  group: string;
  resultItem: string;
  name: string;
  qty: number;
  levelReq: number;
  chance: string;
  /** "" for none. */
  gold: string;
  mats: { name: string; have: number; need: number; ok: boolean }[];
  /** Why it can't be made now. */
  blocked: string | null;
}

export function craftRecipeRows(recipes: readonly RecipeDef[], view: SelfView, items: MapInfo["items"]): CraftRow[] {
  const nameOf = (itemId: string) => ownEntry(items, itemId)?.name ?? itemId;
  return recipes.map((recipe) => {
    const blocker = blockerOf(recipe, view, items);
    return {
      id: recipe.id,
      group: recipe.group,
      resultItem: recipe.resultItem,
      name: nameOf(recipe.resultItem),
      qty: recipe.resultQty,
      levelReq: recipe.levelReq,
      chance: `Şans %${recipe.chance}`,
      gold: recipe.gold > 0 ? goldAmountText(recipe.gold) : "",
      mats: recipe.materials.map(({ itemId, qty }) => {
        const have = countItem(view.inventory, itemId);
        return { name: nameOf(itemId), have, need: qty, ok: have >= qty };
      }),
      blocked: blocker && CRAFT_BLOCKER_TEXTS[blocker],
    };
  });
}

function blockerOf(recipe: RecipeDef, view: SelfView, items: MapInfo["items"]): CraftBlocker | null {
  return craftBlocker({ items }, view, recipe, placeableSlots(view));
}

export const RECIPE_BLOCK_TEXTS = { ...CRAFT_BLOCKER_TEXTS, unknown: "Bu tarifi bilmiyorsun" };

/** Why the recipe can't be made away from the crafter; null when it can. */
export function recipeState(
  recipe: RecipeDef,
  view: SelfView,
  items: MapInfo["items"],
): CraftBlocker | "unknown" | null {
  return view.sys?.recipes?.includes(recipe.id) ? blockerOf(recipe, view, items) : "unknown";
}

export function recipesByTab(map: MapInfo): Record<RecipeTab, RecipeDef[]> {
  const lookGroups = lookRecipeGroups(map);
  const byTab: Record<RecipeTab, RecipeDef[]> = { uretim: [], gorunum: [] };
  for (const recipe of map.recipes) if (!recipe.bossOnly) byTab[recipeTab(recipe, lookGroups)].push(recipe);
  return byTab;
}

/** Groups of recipes for looks: those with at least one result that the premium shop sells. */
function lookRecipeGroups({ recipes, premiumShop = [] }: MapInfo): ReadonlySet<string> {
  const sold = new Set(premiumShop.map(({ itemId }) => itemId));
  return new Set(recipes.filter(({ resultItem }) => sold.has(resultItem)).map(({ group }) => group));
}

function recipeTab({ group }: RecipeDef, lookGroups: ReadonlySet<string>): RecipeTab {
  return lookGroups.has(group) ? "gorunum" : "uretim";
}

export function knownRecipes({ recipes }: MapInfo, { sys }: SelfView): RecipeDef[] {
  return recipes.filter(({ id }) => sys?.recipes?.includes(id));
}

/** How often it can be made one after another, at least once. */
export function maxCraftCount({ materials, gold }: RecipeDef, view: SelfView, limit: number): number {
  const possible = materials
    .filter(({ qty }) => qty > 0)
    .map(({ itemId, qty }) => Math.floor(countItem(view.inventory, itemId) / qty));
  if (gold > 0) possible.push(Math.floor(view.gold / gold));
  return Math.max(1, Math.min(limit, ...possible));
}
