import { expect, test } from "vitest";
import { cosmeticSlotOf, parseLook } from "./cosmetics";

test("a look keeps only what can be an id", () => {
  expect(parseLook("alev_1|buz-2||kor|")).toEqual({
    ring: "alev_1",
    weaponGlow: "",
    armorGlow: "",
    skillFx: "kor",
    title: "",
  });
  expect(parseLook("a\n|B|ç|d|e|f")).toEqual({ ring: "", weaponGlow: "", armorGlow: "", skillFx: "d", title: "e" });
});

test("a text gives the same look again, and old texts are forgotten", () => {
  const first = parseLook("first");
  expect(parseLook("first")).toBe(first);
  for (let i = 0; i < 600; i++) parseLook(`look_${i}`);
  expect(parseLook("first")).not.toBe(first);
  expect(parseLook("")).toBe(parseLook(null));
});

test("only materials can be worn as cosmetics", () => {
  expect(cosmeticSlotOf({ slot: "material", materialKind: "foot_ring" })).toBe("footRing");
  expect(cosmeticSlotOf({ slot: "material", materialKind: "potion" })).toBeNull();
  expect(cosmeticSlotOf({ slot: "ring", materialKind: "foot_ring" })).toBeNull();
});
