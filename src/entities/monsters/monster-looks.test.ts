import { expect, test } from "vitest";
import type { MonsterDef } from "#shared/protocol/catalogue/monsters";
import { mapMonsterModels, mergeLooks, monsterLook } from "./monster-looks";

test("an unknown look is a plain skeleton, also under the name of an inherited property", () => {
  expect(monsterLook("constructor")).toMatchObject({ model: "minion", height: 1.7 });
});

test("a look that two regions define stops the start", () => {
  const look = { model: "cHound", height: 1, color: [1, 1, 1] } as const;
  expect(() => mergeLooks([{ wolf: look }, { wolf: look }])).toThrow("Aynı canavar görünüşü iki kez: wolf");
});

test("a map loads the models of its monsters and of those they call", () => {
  const monsters: Record<string, MonsterDef> = Object.fromEntries(
    Object.entries({ a: "wolf", b: "wolf", c: "zombie", d: "skel_er", e: "stone_ova" }).map(([id, model]) => [
      id,
      { name: id, level: 1, kind: "normal", model, hitRadius: 1, ...(id === "c" && { wave: "d" }) },
    ]),
  );
  const spawns = ["a", "b", "e", "c", "gone"].map((monsterId) => ({ monsterId }));
  expect(mapMonsterModels({ monsters, spawns })).toEqual(["cHound", "mxCh05", "mxSkeletonzombie"]);
});
