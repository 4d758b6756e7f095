// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { keyBindings } from "#control/input/key-bindings";
import { GameWindow } from "./game-window";

test("the head names the key that the player has bound", () => {
  class Recipes extends GameWindow {}
  new Recipes(document.body, "recipes-win", "Tarifler", "recipes");
  const shown = () => document.querySelector(".pp-key")!.textContent;
  expect(shown()).toBe("U");
  keyBindings().set("recipes", 0, "KeyV");
  expect(shown()).toBe("V");
  keyBindings().clear("recipes", 0);
  expect(shown()).toBe("—");
  keyBindings().reset();
});
