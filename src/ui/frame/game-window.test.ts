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

test("a window that is opened again begins at its head", () => {
  const window = new GameWindow(document.body, "merchant", "Satıcı", null);
  window.open();
  window.el.scrollTop = 150;
  window.close();
  window.open();
  expect(window.el.scrollTop).toBe(0);
});
