import { expect, test } from "vitest";
import { CHEST_COLOR, hexToRgb, RARE_TIER_COLORS, RARITY_COLORS, rarityColor, SPECIAL_COLOR } from "./item-colors";

test("the rarest trait of a drop gives its colour", () => {
  expect(rarityColor("rare", true, true, "mitik")).toBe(CHEST_COLOR);
  expect(rarityColor("rare", false, true, "mitik")).toBe(RARE_TIER_COLORS.mitik);
  expect(rarityColor("rare", false, true)).toBe(SPECIAL_COLOR);
  expect(rarityColor("rare")).toBe(RARITY_COLORS.rare);
});

test.each([[""], [null], ["constructor"]])("the unknown rarity %j counts as common", (rarity) => {
  expect(rarityColor(rarity)).toBe(RARITY_COLORS.common);
});

test("a text colour splits into its three channels", () => {
  expect(hexToRgb("#ff3300")).toEqual([1, 0.2, 0]);
});
