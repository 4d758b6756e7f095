import "#windows/merchant/merchant.css";
import "./crafting.css";
import { appendEl } from "#platform/page/elements";
import { clamp } from "#shared/clamp";
import { purseText } from "#shared/number-texts";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { RecipeDef } from "#shared/protocol/catalogue/recipes";
import type { SelfView } from "#shared/protocol/self-view";
import { GameWindow } from "#ui/frame/game-window";
import { ignoreClicksWhenMoved } from "#ui/frame/on-press";
import { payOnClick } from "#ui/frame/pay-on-click";
import { craftRecipeRows, knownRecipes, maxCraftCount, RECIPE_BLOCK_TEXTS, recipeState } from "./craft-model";
import { addCraftRow } from "./craft-row";
import { RECIPES } from "./recipes-entry";

const DEFAULT_MAX_COUNT = 10;
const HINT =
  "Öğrendiğin tarifleri Minik'e gitmeden, elindeki malzemelerle burada üretirsin. Üretirken kıpırdama; darbe alırsan " +
  "iptal olur.";
const NO_RECIPES_TEXT =
  "Henüz tarif öğrenmedin. Bosslar nadiren bir Tarif parşömeni düşürür; çantanda kullanınca tarif kalıcı olarak " +
  "öğrenilir ve burada her yerde üretebilirsin.";

/** Recipes learnt from scrolls, made wherever the player stands. */
export class RecipeWindow extends GameWindow {
  private readonly list: HTMLElement;
  /** How many to make, by recipe id. */
  private readonly counts = new Map<string, number>();
  private view: SelfView | null = null;

  constructor(
    host: HTMLElement,
    private readonly map: MapInfo,
    /** May return a promise that settles once the player has answered the last question. */
    private readonly craft: (recipeId: string, count: number) => unknown,
  ) {
    super(host, "recipes-win", RECIPES.name, "recipes");
    appendEl("div", "recipes-hint", this.root, HINT);
    this.list = appendEl("div", "craft-list", this.root);
  }

  setSelf(view: SelfView): void {
    this.view = view;
    this.draw();
  }

  protected override draw(): void {
    const { view, map } = this;
    if (!this.isOpen || !view) return;
    const recipes = knownRecipes(map, view);
    const limit = map.fieldCraft?.maxCount ?? DEFAULT_MAX_COUNT;
    const rows = craftRecipeRows(recipes, view, map.items).map((row, index) => {
      const recipe = recipes[index]!;
      const max = maxCraftCount(recipe, view, limit);
      const state = recipeState(recipe, view, map.items);
      const blocked = state && RECIPE_BLOCK_TEXTS[state];
      return { ...row, blocked, max, count: Math.min(max, this.counts.get(row.id) ?? 1) };
    });
    this.drawChanges([rows, this.busy, view.gold], () => {
      const { list } = this;
      const { scrollTop } = list;
      ignoreClicksWhenMoved(list, String(this.busy)); // impatient clicks must not begin the next lot
      list.replaceChildren();
      if (rows.length === 0) {
        appendEl("div", "craft-empty", list, NO_RECIPES_TEXT);
        return;
      }
      appendEl("div", "shop-gold", list, `${purseText(view.gold)} · Bildiğin tarif: ${rows.length}`);
      for (const row of rows) {
        const about = [`Sv. ${row.levelReq}`, row.chance, row.gold];
        const side = appendEl("div", "recipe-side", addCraftRow(list, map, row, about, "craft-row recipe-row"));
        this.addCounter(side, row);
        const button = appendEl("button", "primary craft-btn", side, row.blocked ?? "Üret");
        button.disabled = row.blocked !== null || this.busy;
        payOnClick(
          button,
          () => this.craft(row.id, row.count),
          () => this.redraw(),
        );
      }
      list.scrollTop = scrollTop;
    });
  }

  private addCounter(side: HTMLElement, { id, count, max }: { id: RecipeDef["id"]; count: number; max: number }): void {
    const box = appendEl("div", "recipe-count", side);
    const addStep = (label: string, step: 1 | -1, name: string) => {
      const button = appendEl("button", "recipe-step", box, label);
      button.ariaLabel = name;
      button.disabled = this.busy || count + step < 1 || count + step > max;
      button.onclick = () => {
        const chosen = Math.min(max, this.counts.get(id) ?? 1); // not `count`: a quick click can come before the redraw
        this.counts.set(id, clamp(chosen + step, 1, max));
        this.redraw();
      };
    };
    addStep("−", -1, "Bir azalt");
    appendEl("span", "recipe-num", box, String(count)).title = `En çok ${max}`;
    addStep("+", 1, "Bir artır");
  }
}
