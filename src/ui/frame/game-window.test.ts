// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { keyBindings } from "#control/input/key-bindings";
import { GameWindow } from "./game-window";

test("the head names the key that the player has bound", () => {
  new GameWindow(document.body, "hunt", "Oto Av", "autoHunt");
  const shown = () => document.querySelector(".pp-key")!.textContent;
  expect(shown()).toBe("H");
  keyBindings().set("autoHunt", 0, "KeyV");
  expect(shown()).toBe("V");
  keyBindings().clear("autoHunt", 0);
  expect(shown()).toBe("—");
  keyBindings().reset();
});
