import { expect, test } from "vitest";
import type { MonsterDef } from "../../shared/protocol/catalogue/monsters";
import { WEAPON_LOOKS } from "../gear/looks/weapon-looks";
import { MODEL_FILES } from "../models/model-catalogue";
import { mapMonsterModels, mergeLooks, monsterLook } from "./monster-looks";

test("an unknown look is a plain skeleton, also under the name of an inherited property", () => {
  expect(monsterLook("constructor")).toMatchObject({ model: "minion", height: 1.7 });
});

test("a look that two regions define stops the start", () => {
  const look = { model: "cHound", height: 1, color: [1, 1, 1] } as const;
  expect(() => mergeLooks([{ wolf: look }, { wolf: look }])).toThrow("Aynı canavar görünüşü iki kez: wolf");
});

test("models and weapons of all looks exist", () => {
  for (const id of ["wolf", "shade", "sand_bandit", "frost_giant", "forest_bandit", "fire_dragon", "void_sovereign"]) {
    const look = monsterLook(id);
    expect(MODEL_FILES.has(look.model), id).toBe(true);
    if (look.weapon) expect(WEAPON_LOOKS.has(look.weapon), id).toBe(true);
  }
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
