import { expect, test } from "vitest";
import { layoutArenaPlatform } from "#shared/layout/arena-platform";
import { BlockMesher } from "#world/objects/arena-mesh";
import { buildGatePosts, POST_ATLAS } from "#world/objects/gate-posts";
import { BuildingKit } from "./building-kit";
import { bannerPole } from "./camp-pieces";
import type { GeometryBuffer } from "./geometry-buffer";
import type { KitPoint } from "./kit-pose";
import { MeshKit } from "./mesh-kit";
import { iceCrystalCluster, stoneColumn } from "./stone-pieces";
import { tent } from "./tents";
import { cross, dot, subtract } from "./vectors";

type Geometry = Pick<GeometryBuffer, "positions" | "normals" | "indices">;

const PALETTE = { canvas: "canvas", shade: "canvasShade", wood: "wood", banner: "canvasRed", snow: true } as const;
const POSE = { x: 3, z: -7, yaw: 0.7 };

function buildings(build: (kit: BuildingKit) => void): Geometry[] {
  const kit = new BuildingKit();
  build(kit);
  return [...kit.buffers.values()];
}

function solids(build: (kit: MeshKit) => void): Geometry[] {
  const kit = new MeshKit();
  build(kit);
  return [...(kit as unknown as { buckets: Map<string, { buffer: GeometryBuffer }> }).buckets.values()].map(
    ({ buffer }) => buffer,
  );
}

test.each<[string, Geometry[]]>([
  ["a house", buildings((kit) => kit.house(POSE, 6, 5, 2.7, 2.2, "thatch"))],
  ["a hall", buildings((kit) => kit.house(POSE, 7, 5, 3.3, 2.5, "slate", true))],
  ["towers", buildings((kit) => [kit.tower(POSE, 1.5, 5, 2), kit.watchtower(POSE, 3, 7)])],
  ["a well", buildings((kit) => [kit.well(POSE, 0.8), kit.stall(POSE, 2, 1.5), kit.banner(POSE, 3)])],
  ["walls and rings", buildings((kit) => [kit.wall(0, 0, 9, 4, 3, 0.9), kit.ring("stone", POSE, 1, 2, 0, 0.1)])],
  ["tents", solids((kit) => [tent(kit, POSE, 3.2, PALETTE), tent(kit, POSE, 3.6, PALETTE)])],
  ["a banner", solids((kit) => bannerPole(kit, POSE, 3, PALETTE))],
  ["columns", solids((kit) => [stoneColumn(kit, POSE, 5, 0.5), stoneColumn(kit, POSE, 5, 0.5, "stone", 0.4)])],
  ["crystals", solids((kit) => iceCrystalCluster(kit, POSE, 3, 0.9))],
  ["gate posts", [buildGatePosts([{ x: 3, z: 4, size: 1.3 }])]],
  ["the arena", [BlockMesher(layoutArenaPlatform({ x1: 0, z1: 0, x2: 26, z2: 26 }))]],
])("%s: every face is seen from the side that its light comes from", (_, geometries) => {
  expect(geometries.length).toBeGreaterThan(0);
  for (const { positions, normals, indices } of geometries) {
    const at = (list: readonly number[], i: number): KitPoint => [list[3 * i]!, list[3 * i + 1]!, list[3 * i + 2]!];
    for (let i = 0; i < indices.length; i += 3) {
      const [a, b, c] = [indices[i]!, indices[i + 1]!, indices[i + 2]!];
      const corner = at(positions, a);
      const side = cross(subtract(at(positions, b), corner), subtract(at(positions, c), corner));
      const light = [a, b, c].reduce((sum, k) => sum + dot(side, at(normals, k)), 0);
      expect(light).toBeLessThanOrEqual(1e-9); // the engine shows faces whose corners run clockwise
    }
  }
});

test("posts and arena stay inside the stone's part of the texture", () => {
  const posts = buildGatePosts([{ x: 3, z: 4, size: 1.3 }]);
  const arena = BlockMesher(layoutArenaPlatform({ x1: 0, z1: 0, x2: 26, z2: 26 }));
  for (const { uvs } of [posts, arena]) {
    for (let i = 0; i < uvs.length; i += 2) {
      expect(uvs[i]).toBeGreaterThanOrEqual(POST_ATLAS.u0 - 0.001);
      expect(uvs[i + 1]).toBeGreaterThanOrEqual(POST_ATLAS.v0 - 0.001);
      expect(uvs[i + 1]).toBeLessThanOrEqual(POST_ATLAS.v1 + 0.001);
    }
  }
});
