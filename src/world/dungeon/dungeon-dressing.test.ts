import { Ray } from "@babylonjs/core/Culling/ray";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { ColliderGrid } from "#shared/collision/collider-grid";
import { isCircleBlocked } from "#shared/collision/movement";
import { DUNGEON_SIZE, dungeonLayout } from "#shared/layout/dungeon-layout";
import { layoutDungeon } from "./dungeon-dressing";
import { dungeonModelKeys } from "./dungeon-themes";
import { OuterSides } from "./outer-sides";

test.each(["vadi", "buz", "ates"] as const)("%s: the same bones for everybody, and only loaded models", (theme) => {
  const here = layoutDungeon("mahzen", theme);
  const there = layoutDungeon("mahzen", theme);
  expect(there.models).toEqual(here.models);
  expect(there.flames).toEqual(here.flames);
  expect(layoutDungeon("buzul", theme).models).not.toEqual(here.models);
  const loaded = dungeonModelKeys(theme);
  expect(here.models.filter(({ key }) => !loaded.includes(key))).toEqual([]);
});

test("tall things stand where nobody can walk", () => {
  const grid = new ColliderGrid(dungeonLayout().colliders, DUNGEON_SIZE / 2);
  for (const theme of ["vadi", "buz", "ates"] as const) {
    const tall = layoutDungeon("mahzen", theme).models.filter(({ height, y }) => height > 0.9 && y < 2);
    const open = tall.filter(({ x, z }) => !isCircleBlocked(x, z, 1.1, grid));
    expect(open).toEqual([]);
  }
});

test("nothing stands in the braziers and chests of the last room", () => {
  for (const theme of ["vadi", "buz", "ates"] as const)
    for (const id of ["mahzen", "buzul", "ocak", "kuyu"]) {
      const { models, braziers, chests } = layoutDungeon(id, theme);
      const near = models.filter(
        ({ key, x, z, height }) =>
          !key.startsWith("fp/") &&
          [...braziers, ...chests].some((place) => Math.hypot(place.x - x, place.z - z) < Math.max(0.9, height)),
      );
      expect(near).toEqual([]);
    }
});

test("a camera that has come behind a wall sees the player through it, but not from the next room", () => {
  const scene = new Scene(new NullEngine());
  const { kit, outerSides } = layoutDungeon("mahzen", "vadi");
  const sides = new OuterSides(scene, outerSides, false, false);
  kit.build(scene, false, false);
  const hidesFrom = (eye: Vector3, body: Vector3) => {
    const sight = Ray.CreateNewFromTo(eye, body);
    const isFront = (a: Vector3, b: Vector3, c: Vector3) =>
      Vector3.Dot(Vector3.Cross(b.subtract(a), c.subtract(a)), sight.direction) > 0;
    return scene.meshes.some((mesh) => mesh.isEnabled() && sight.intersectsMesh(mesh, false, isFront).hit);
  };
  const [inside, outside] = [new Vector3(9, 1.2, -60), new Vector3(17.7, 6.2, -60)];
  expect([hidesFrom(outside, inside), hidesFrom(inside, outside)]).toEqual([false, true]);

  const [before, beyond] = [new Vector3(9, 1.2, -52), new Vector3(9, 5, -42)];
  const hidden = [before, beyond].map((player) => {
    sides.update(player);
    return hidesFrom(beyond, before);
  });
  expect(hidden).toEqual([false, true]);
});
