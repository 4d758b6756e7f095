import "#windows/merchant/merchant.css";
import "./crafting.css";
import { appendEl } from "#platform/page/elements";
import { purseText } from "#shared/number-texts";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { RecipeDef } from "#shared/protocol/catalogue/recipes";
import type { SelfView } from "#shared/protocol/self-view";
import { GameWindow } from "#ui/frame/game-window";
import { payOnClick } from "#ui/frame/pay-on-click";
import { craftRecipeRows, RECIPE_TABS, type RecipeTab, recipesByTab } from "./craft-model";
import { addCraftRow } from "./craft-row";

const LOOKS_NOTE =
  "Mağaza'da Ejder Parasıyla satılan her şey (VIP dışında) burada malzemeyle de üretilir. Hepsi yalnız görünüş ya da " +
  "kolaylıktır; güç vermez.";

/** What the crafter makes of materials. */
export class CraftingWindow extends GameWindow {
  private readonly list: HTMLElement;
  private readonly recipes: Record<RecipeTab, RecipeDef[]>;
  private readonly tabs = new Map<RecipeTab, HTMLButtonElement>();
  private tab: RecipeTab;
  private view: SelfView | null = null;

  constructor(
    host: HTMLElement,
    private readonly map: MapInfo,
    /** May return a promise that settles once the player has answered the last question. */
    private readonly craft: (recipeId: string) => unknown,
  ) {
    super(host, "crafting", "Minik", "interact");
    this.recipes = recipesByTab(map);
    const filled = (Object.keys(RECIPE_TABS) as RecipeTab[]).filter((tab) => this.recipes[tab].length > 0);
    this.tab = filled[0] ?? "uretim";
    const tabs = appendEl("div", "ps-tabs craft-tabs", this.root);
    tabs.hidden = filled.length < 2;
    for (const tab of filled) {
      const button = appendEl("button", "ps-tab", tabs, RECIPE_TABS[tab]);
      button.dataset.tab = tab;
      button.onclick = () => this.setTab(tab);
      this.tabs.set(tab, button);
    }
    this.list = appendEl("div", "craft-list", this.root);
  }

  setSelf(view: SelfView): void {
    this.view = view;
    this.draw();
  }

  private setTab(tab: RecipeTab): void {
    if (tab === this.tab) return;
    this.tab = tab;
    this.draw();
    this.list.scrollTop = 0;
  }

  protected override draw(): void {
    const { view, map, tab } = this;
    if (!this.isOpen) return;
    const rows = view ? craftRecipeRows(this.recipes[tab], view, map.items) : [];
    for (const [name, button] of this.tabs) button.classList.toggle("on", name === tab);
    this.drawChanges([rows, tab, view?.gold], () => {
      const { list } = this;
      const { scrollTop } = list;
      list.replaceChildren();
      if (tab === "gorunum") appendEl("div", "ps-note", list, LOOKS_NOTE);
      if (!view || rows.length === 0) {
        appendEl("div", "craft-empty", list, "Şu an tarif yok");
        return;
      }
      appendEl("div", "shop-gold", list, purseText(view.gold));
      let group: string | null = null;
      for (const row of rows) {
        if (row.group !== group) appendEl("div", "craft-group", list, row.group);
        group = row.group;
        const button = appendEl("button", "primary craft-btn", null, row.blocked ?? "Üret");
        button.disabled = row.blocked !== null;
        payOnClick(
          button,
          () => this.craft(row.id),
          () => this.redraw(),
        );
        addCraftRow(list, map, row, [row.chance, row.gold]).append(button);
      }
      list.scrollTop = scrollTop;
    });
  }
}
