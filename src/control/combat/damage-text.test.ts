import { expect, test } from "vitest";
import { damageText } from "./damage-text";

test.each([
  { rule: "who can't be hurt", hit: { immune: true }, kind: "hurt", text: "BAĞIŞIK", style: "immune" },
  { rule: "a blow that poison deals", hit: { dot: "poison" }, kind: "hurt", text: "120", style: "st-poison" },
  {
    rule: "a strong blow on a shield",
    hit: { crit: true, blocked: true },
    kind: "hurt",
    text: "Blok 120!",
    style: "block",
  },
  { rule: "a blow through armour", hit: { pierce: true }, kind: "dealt", text: "Delici 120", style: "pierce" },
  { rule: "others' blows, without their details", hit: { blocked: true }, kind: "other", text: "120", style: "" },
] as const)("$rule reads $text", ({ hit, kind, text, style }) => {
  const message = { sourceId: "a", targetId: "b", amount: 120, crit: false, ...hit };
  expect(damageText(message as never, kind)).toEqual({ text, style });
});
