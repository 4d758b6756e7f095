import { expect, test } from "vitest";
import type { SystemsConfig, UsableDef, UsableUse } from "#shared/protocol/catalogue/systems";
import { buffText, DEFAULT_SYSTEMS, findUsable, usableById } from "./systems";

const usable = (item: string, use: UsableUse, group = ""): UsableDef => ({ item, use, group });

const systems: SystemsConfig = {
  ...DEFAULT_SYSTEMS,
  usables: {
    mage_book: usable("mage_book", "skill_book", "mage"),
    any_book: usable("any_book", "skill_book"),
    pick: usable("pick", "pickaxe"),
  },
};

test.each([
  ["skill_book", "mage", "mage_book"],
  ["skill_book", "warrior", "any_book"],
  ["skill_book", undefined, "mage_book"],
  ["memory", undefined, undefined],
] as const)("%s for %s is %s", (use, group, item) => {
  expect(findUsable(systems, use, group)?.item).toBe(item);
});

test("only listed items are usable", () => {
  expect(usableById(systems, "pick")?.use).toBe("pickaxe");
  expect(usableById(systems, "toString")).toBeNull();
});

test("a buff tells what it raises and for how long", () => {
  const tea: UsableDef = { item: "tea", use: "buff", group: "", stat: "crit_chance", value: 5, minutes: 30 };
  expect(buffText(tea)).toBe("Kritik şansı +%5 · 30 dk");
  expect(buffText({ ...tea, use: "memory" })).toBe("");
});
