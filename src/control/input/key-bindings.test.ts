// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { DEFAULT_KEY_BINDINGS, KeyBindings } from "./key-bindings";
import { keyCodeName } from "./key-names";

let text: string | null;
const storage = {
  getItem: (key: string) => (key === "mmo.keys.v1" ? text : null), // a new name would lose the keys that players chose
  setItem: (_key: string, value: string) => {
    text = value;
  },
} as unknown as Storage;

beforeEach(() => {
  text = null;
});

test("a key that moves to another action leaves the old one", () => {
  const keys = new KeyBindings(storage);
  for (const { id, defaults } of DEFAULT_KEY_BINDINGS) for (const code of defaults) expect(keys.action(code)).toBe(id);
  expect(keys.set("attack", 1, "KeyE")).toMatchObject({ ok: true, conflict: "interact" });
  expect(keys.action("KeyE")).toBe("attack");
  expect(keys.label("interact")).toBe("—");
  expect(new KeyBindings(storage).bindings).toEqual(keys.bindings);
  keys.reset();
  expect(text).toBe("{}");
  expect(keys.label("interact")).toBe("E");
});

test("a key never sits in both places of one action", () => {
  const keys = new KeyBindings(null);
  keys.set("moveForward", 1, "KeyW");
  expect(keys.bindings.moveForward).toEqual([null, "KeyW"]);
  expect(keys.label("moveForward")).toBe("W");
});

test.each([
  { action: "attack", code: "F5" },
  { action: "attack", code: "Escape" },
  { action: "attack", code: "" },
  { action: "menu", code: "KeyX" },
] as const)("$action refuses '$code'", ({ action, code }) => {
  const keys = new KeyBindings(storage);
  const changed = vi.fn();
  keys.onChange(changed);
  expect(keys.set(action, 0, code)).toMatchObject({ ok: false, conflict: null });
  expect(changed).not.toHaveBeenCalled();
});

test.each([
  { stored: "{broken", attack: ["Space", null] },
  { stored: "[1]", attack: ["Space", null] },
  { stored: '{"attack":"KeyX"}', attack: ["Space", null] },
  { stored: '{"attack":["F5","KeyX","KeyV"],"menu":["KeyX",null],"fly":["KeyX"]}', attack: [null, "KeyX"] },
])("stored $stored", ({ stored, attack }) => {
  text = stored;
  const keys = new KeyBindings(storage);
  expect(keys.bindings.attack).toEqual(attack);
  expect(keys.action("Escape")).toBe("menu");
});

test.each([
  ["Numpad7", "Num 7"],
  ["NumpadEnter", "Num Enter"],
  ["Semicolon", "Ş"],
  ["Digit1", "1"],
  ["F9", "F9"],
  [null, "—"],
])("%s is shown as %s", (code, name) => {
  expect(keyCodeName(code)).toBe(name);
});
