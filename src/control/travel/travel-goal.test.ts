import { expect, test } from "vitest";
import { buildTravelGoal, monsterCluster, type TravelMark, type TravelMonster } from "./travel-goal";

const monster = (x: number, z = 0, dead = false): TravelMonster => ({ x, z, dead });
const herd = new Map([
  ["a", monster(20)],
  ["b", monster(26)],
  ["c", monster(32)],
  ["dead", monster(27, 1, true)],
  ["far", monster(60)],
]);
const start = { x: 0, z: 0 };
const goal = (mark: Partial<TravelMark>, now: Map<string, TravelMonster> = herd) =>
  buildTravelGoal(
    { kind: "monster", ref: "c", x: 32, z: 0, ...mark },
    start,
    herd,
    (id) => now.get(id) ?? null,
    () => now.values(),
  );

test("a group is linked over its members", () => {
  expect(monsterCluster(herd, "c")).toEqual(["c", "b", "a"]);
  expect(monsterCluster(herd, "dead")).toEqual([]);
  expect(monsterCluster(herd, "gone")).toEqual([]);
});

test("the way to a group ends beside its nearest member", () => {
  expect(goal({})).toMatchObject({ x: 20, z: 0 });
  expect(goal({}).reach(start)).toBe(17);
});

test.each([
  {
    change: "a newcomer beside the group counts",
    now: new Map([
      ["c", monster(32)],
      ["new", monster(28)],
    ]),
    left: 25,
  },
  {
    change: "a stranger does not",
    now: new Map([
      ["c", monster(32)],
      ["new", monster(10)],
    ]),
    left: 29,
  },
  {
    change: "all dead: the place of the pick",
    now: new Map([
      ["c", monster(32, 0, true)],
      ["new", monster(10)],
    ]),
    left: 17,
  },
])("$change", ({ now, left }) => {
  expect(goal({}, now).reach(start)).toBe(left);
});

test.each([
  { kind: "npc", left: 7 },
  { kind: "ground", left: 9.6 },
  { kind: "party", left: 9.6 },
  { kind: "stone", left: 15.8 },
  { kind: "boss", ref: "gone", left: 5.8 },
] as const)("$kind", ({ left, ...mark }) => {
  expect(goal({ ref: "a", x: 10, ...mark }).reach(start)).toBeCloseTo(left);
});
