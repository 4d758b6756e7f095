// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { isEnter, makeTextField, typedGold } from "./text-field";

test.each([
  { typed: "1.000", gold: 1000 },
  { typed: " 25.000.000 ", gold: 25_000_000 },
  { typed: "1.500,50", gold: 1500 },
  { typed: "1500000", gold: 1_500_000 },
  { typed: "12.9", gold: 12 },
  { typed: "12,9", gold: 12 },
  { typed: "-5", gold: 0 },
  { typed: "çok", gold: 0 },
  { typed: "", gold: 0 },
])("$typed is $gold gold", ({ typed, gold }) => {
  expect(typedGold({ value: typed })).toBe(gold);
});

test.each<{ what: string; key: Partial<KeyboardEvent>; isDone: boolean }>([
  { what: "a key on a desk", key: { keyCode: 13, isComposing: false }, isDone: true },
  {
    what: "the send key of a phone, whose last word is still open",
    key: { keyCode: 13, isComposing: true },
    isDone: true,
  },
  { what: "the choice of a Japanese word", key: { keyCode: 229, isComposing: true }, isDone: false },
  { what: "the same in Safari, which ends the word first", key: { keyCode: 229, isComposing: false }, isDone: false },
  { what: "a key that is held since it opened the field", key: { keyCode: 13, repeat: true }, isDone: false },
])("$what: done is $isDone", ({ key, isDone }) => {
  expect(isEnter({ key: "Enter", ...key } as KeyboardEvent)).toBe(isDone);
});

test("the wheel changes no amount, and leaves the keys to its field", async () => {
  const field = makeTextField({ type: "number", value: "45" });
  document.body.append(field);
  field.focus();
  field.dispatchEvent(new Event("wheel"));
  expect([field.readOnly, document.activeElement]).toEqual([true, field]);
  await vi.waitUntil(() => !field.readOnly);
});
