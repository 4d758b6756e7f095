import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { Scene } from "@babylonjs/core/scene";
import { beforeEach, expect, test, vi } from "vitest";
import { trailAlpha, WeaponTrails } from "./weapon-trails";

const STYLE = { life: 200, alpha: 0.8, tint: [1, 1, 1], from: 0, to: 1 } as const;

test.each([
  { rule: "a fresh fast cut", age: 0, speed: 5, alpha: 0.8 },
  { rule: "half its life leaves a quarter", age: 100, speed: 9, alpha: 0.2 },
  { rule: "a slow blade leaves nothing", age: 0, speed: 1.2, alpha: 0 },
  { rule: "nor does an old one", age: 200, speed: 9, alpha: 0 },
])("$rule", ({ age, speed, alpha }) => {
  expect(trailAlpha(STYLE, age, speed)).toBeCloseTo(alpha);
});

let scene: Scene;
let trails: WeaponTrails;
let now = 0;
vi.spyOn(performance, "now").mockImplementation(() => now);

beforeEach(() => {
  scene = new Scene(new NullEngine());
  trails = new WeaponTrails(scene);
  now = 1000;
});

const shown = (): number =>
  scene.meshes.filter((mesh) => mesh.name.startsWith("weaponTrail") && mesh.isEnabled()).length;

function fighter(): { root: TransformNode; blade: TransformNode } {
  const root = new TransformNode("root", scene);
  const blade = new TransformNode("blade", scene);
  blade.parent = root;
  return { root, blade };
}

function frames(count: number, each: () => void): void {
  for (let i = 0; i < count; i++) {
    now += 16;
    each();
    trails.update(now);
  }
}

test("a swing draws a ribbon, running alone does not, and it dies after the swing", () => {
  const { root, blade } = fighter();
  trails.swing(root, [blade], "warrior", "basic", 300);
  frames(6, () => {
    root.position.x += 0.3;
  });
  expect(shown()).toBe(0);
  frames(6, () => {
    blade.rotation.z += 0.3;
  });
  expect(shown()).toBe(1);
  frames(30, () => {});
  expect(shown()).toBe(0);
});

test("behind a whirling blade the ribbon is round", () => {
  const { root, blade } = fighter();
  trails.swing(root, [blade], "warrior", "skill", 1000);
  frames(40, () => {
    blade.rotation.z += 0.7;
  });
  const positions = scene.getMeshByName("weaponTrail_0")!.getVerticesData("position")!;
  const reach = Array.from({ length: positions.length / 6 }, (_, pair) =>
    Math.hypot(positions[pair * 6 + 3]!, positions[pair * 6 + 4]!),
  );
  // between two poses a straight line would cut the corner by 6 %
  expect(Math.min(...reach)).toBeGreaterThan(0.96);
  expect(Math.max(...reach)).toBeLessThan(1.04);
});

test("on low quality only own swings and skills, four at once", () => {
  trails.setQuality("low");
  const all = Array.from({ length: 5 }, fighter);
  const swingAll = (kind: "basic" | "skill", own: boolean): void => {
    for (const { root, blade } of all) trails.swing(root, [blade], "assassin", kind, 300, own);
    frames(6, () => {
      for (const { blade } of all) blade.rotation.z += 0.3;
    });
  };
  swingAll("basic", false);
  expect(shown()).toBe(0);
  swingAll("skill", false);
  expect(shown()).toBe(4);
});

test("a blade that is put away ends its ribbon", () => {
  const { root, blade } = fighter();
  trails.swing(root, [blade], "warrior", "skill", 300);
  frames(4, () => {
    blade.rotation.z += 0.3;
  });
  blade.dispose();
  frames(1, () => {});
  expect(shown()).toBe(0);
});
