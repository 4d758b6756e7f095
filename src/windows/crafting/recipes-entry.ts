import type { WindowEntry } from "#windows/window-entry";
import type { RecipeWindow } from "./recipe-window";

export const RECIPES: WindowEntry<{ ui: { toggleRecipes(): void; windows: { recipes: RecipeWindow } } }> = {
  name: "Tarifler",
  key: "KeyU",
  help: "Öğrendiğin tarifler; her yerde üretebilirsin",
  icon: null,
  toggle: ({ ui }) => ui.toggleRecipes(),
  close: ({ ui }) => ui.windows.recipes.close(),
};
