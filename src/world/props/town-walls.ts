/** The walls around a town: built stone by stone, from wall models, or plain boxes where neither is at hand. */
import type { Material } from "@babylonjs/core/Materials/material";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { TownWall } from "#shared/layout/map-layout";
import type { Steps } from "#shared/steps";
import type { WorldBuild } from "#world/scene/world-build";
import { mergeMeshes } from "./merge-meshes";

const TOWN_WALL_HEIGHT = 3;
const WALL_MODEL = "hl/WallMid";

export function* buildTownWalls(build: WorldBuild, walls: readonly TownWall[], stone: Material): Steps<void> {
  const boxes: Mesh[] = [];
  const bounds = build.building ? null : build.models.propBounds(WALL_MODEL);
  for (const wall of walls) {
    yield;
    const { ax, az, bx, bz, thickness } = wall;
    const length = Math.hypot(bx - ax, bz - az);
    if (build.building) build.building.wall(ax, az, bx, bz, TOWN_WALL_HEIGHT, thickness);
    else if (bounds && length > 0.01) layModels(build, wall, length, bounds.halfX * 2 * TOWN_WALL_HEIGHT);
    else boxes.push(...boxWall(build, wall, length));
  }
  const merged = mergeMeshes(boxes);
  if (!merged) return;
  merged.material = stone;
  build.finish(merged, "caster");
}

/** As many pieces as fit, stretched to fill the wall. */
function layModels(build: WorldBuild, { ax, az, bx, bz }: TownWall, length: number, width: number): void {
  const count = Math.max(1, Math.round(length / width));
  const yaw = Math.atan2(-(bz - az) / length, (bx - ax) / length);
  for (let i = 0; i < count; i++) {
    const piece = build.spawn(WALL_MODEL, 0, 0, TOWN_WALL_HEIGHT, 0)?.root;
    if (!piece) return;
    piece.computeWorldMatrix(true);
    const { min, max } = piece.getHierarchyBoundingVectors();
    const stretch = length / count / Math.max(0.01, max.x - min.x);
    const [offX, offZ] = [((min.x + max.x) / 2) * stretch, ((min.z + max.z) / 2) * stretch];
    const along = (i + 0.5) / count;
    piece.scaling.x *= stretch;
    piece.rotation = new Vector3(0, yaw, 0);
    piece.position.x = ax + (bx - ax) * along - (offX * Math.cos(yaw) + offZ * Math.sin(yaw));
    piece.position.z = az + (bz - az) * along - (-offX * Math.sin(yaw) + offZ * Math.cos(yaw));
  }
}

function boxWall({ scene }: WorldBuild, { ax, az, bx, bz, thickness }: TownWall, length: number): Mesh[] {
  const yaw = Math.atan2(bx - ax, bz - az);
  const box = (name: string, depth: number, height: number, along: number, y: number): Mesh => {
    const mesh = CreateBox(name, { width: thickness, height, depth }, scene);
    mesh.position.set(ax + Math.sin(yaw) * along, y, az + Math.cos(yaw) * along);
    mesh.rotation.y = yaw;
    return mesh;
  };
  const boxes = [box("wall", length, 2.6, length / 2, 1.3)];
  for (let along = 1; along < length - 0.5; along += 2) boxes.push(box("merlon", thickness, 0.6, along, 2.9));
  return boxes;
}
