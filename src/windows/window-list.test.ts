// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { DEFAULT_KEY_BINDINGS, KeyBindings } from "#control/input/key-bindings";
import "./window-list";

test("each action has its default keys for itself", () => {
  const keys = new KeyBindings(null);
  for (const { id, defaults } of DEFAULT_KEY_BINDINGS) {
    expect(defaults.map((code) => keys.action(code))).toEqual(defaults.map(() => id));
  }
});
