import { expect, test } from "vitest";
import { canManageMember, guildRoleAllows, rankLineText, warOutcome } from "./guild-rules";

const ranks = ["leader", "officer", "member"] as const;

test("each rank acts only on those below it", () => {
  const below = ranks.map((own) => ranks.filter((other) => canManageMember(own, other)));
  expect(below).toEqual([["officer", "member"], ["member"], []]);
});

test("officers run the guild but do not change its ranks", () => {
  expect(ranks.map((rank) => guildRoleAllows(rank, "kick"))).toEqual([true, true, false]);
  expect(ranks.map((rank) => guildRoleAllows(rank, "promote"))).toEqual([true, false, false]);
});

test("a cancelled war has no winner", () => {
  expect(warOutcome({ reason: "cancel", winner: 1 }, 1)).toBe("cancel");
  expect(warOutcome({ reason: "end", winner: null }, 1)).toBe("draw");
  expect(warOutcome({ reason: "end", winner: 0 }, 0)).toBe("win");
  expect(warOutcome({ reason: "end", winner: 0 }, 1)).toBe("lose");
});

test("the own place tells the power unless it is hidden", () => {
  expect(rankLineText(4, 12500)).toBe("Sen: 4. – SG 12.500");
  expect(rankLineText(4, null)).toBe("Sen: 4. – SG Gizli");
  expect(rankLineText(null, 12500)).toBe("Sen: sırada değilsin");
});
