import { expect, test } from "vitest";
import { nameplateKind } from "./nameplates";

const stranger = { duel: false, party: false, self: false, vip: 0 };

test.each([
  { rule: "a duel comes before the party", flags: { duel: true, party: true, vip: 3 }, kind: "duel" },
  { rule: "the party comes before VIP", flags: { party: true, vip: 3 }, kind: "party" },
  { rule: "the player is no party member to himself", flags: { party: true, self: true }, kind: "self" },
  { rule: "VIP comes before oneself", flags: { self: true, vip: 1 }, kind: "vip" },
  { rule: "anybody else is a player", flags: {}, kind: "player" },
])("$rule", ({ flags, kind }) => {
  expect(nameplateKind({ ...stranger, ...flags })).toBe(kind);
});
