import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import type { MapLayout } from "#shared/layout/map-layout";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { setGroundHeightSource, terrainHeight } from "./ground-height";
import { buildGroundWear } from "./ground-wear";

test("no hill sticks out of a mark", () => {
  const n = 20;
  const h = Float32Array.from({ length: (n + 1) ** 2 }, (_, i) => Math.sin(i * 1.7) + Math.cos(Math.floor(i / 21)));
  setGroundHeightSource(() => 0, { x0: -20, z0: -20, step: 2, n, h });
  const spawns = [{ monsterId: "wolf", x: 0, z: 0 }];
  const map = { size: 40, theme: { props: "buz" }, zones: [], npcs: [], spawns };
  const layout = { props: [] };
  const mesh = buildGroundWear(new Scene(new NullEngine()), map as unknown as MapInfo, layout as unknown as MapLayout)!;
  const places = mesh.getVerticesData("position")!;
  const indices = mesh.getIndices()!;
  for (let i = 0; i < indices.length; i += 3) {
    const [x, y, z] = [0, 1, 2].map((axis) =>
      [0, 1, 2].reduce((sum, k) => sum + places[3 * indices[i + k]! + axis]! / 3, 0),
    ) as [number, number, number];
    expect(y - terrainHeight(x, z)).toBeCloseTo(0.05);
  }
  setGroundHeightSource(() => 0, null);
});
