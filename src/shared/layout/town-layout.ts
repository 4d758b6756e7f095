/** The houses, walls and tents of a town, at fixed places around its middle. */

import { modelColliders, type PlacedKind, type PlacedModel } from "#shared/collision/model-shapes";
import type { Point, Rect } from "#shared/protocol/words";
import type { RoadSegment } from "#shared/terrain/town-roads";
import type { BiomeTheme } from "./biome-themes";
import type { MapLayout } from "./map-layout";
import { normRect, rectCentre, rectCorners } from "./zones";

const WALL_THICKNESS = 0.9;
/** Half of the opening in the middle of each wall. */
const GATE_HALF = 4;
const GATE_POST_SIZE = 1.3;
const CAMPFIRE_RADIUS = 0.8;
const FLAG_RADIUS = 0.3;

type Placed = readonly [model: string, x: number, z: number, height: number, yaw: number];

export function layoutTown(zone: Rect, kind: BiomeTheme["town"], smith: Point, layout: MapLayout): void {
  const town = normRect(zone);
  if (kind === "camp") layoutCamp(town, smith, layout);
  else layoutVillage(town, smith, layout);
}

function layoutCamp(town: Rect, smith: Point, layout: MapLayout): void {
  const { x1, z1, x2, z2 } = town;
  const { x: cx, z: cz } = rectCentre(town);
  const d = Math.max(4, Math.min(x2 - x1, z2 - z1) / 2 - 6);
  const tent = (x: number, z: number, height: number): Placed => ["tent", x, z, height, Math.atan2(cx - x, cz - z)];
  const pieces: Placed[] = [
    tent(cx - d, cz + d, 3.2),
    tent(cx + d, cz + d, 3.2),
    tent(cx - d, cz - d, 3.2),
    tent(cx + d, cz - d, 3.6),
    ["flag_red", x1 + 1.5, z1 + 1.5, 3.2, 0],
    ["flag_red", x1 + 1.5, z2 - 1.5, 3.2, 0],
    ["flag_red", x2 - 1.5, z1 + 1.5, 3.2, 0],
    ["flag_red", x2 - 1.5, z2 - 1.5, 3.2, 0],
    ["weaponrack", smith.x - 2.2, smith.z + 1.2, 1.5, 0.4],
    ["barrel", smith.x + 1.8, smith.z + 1.4, 1.1, 0],
    ["crate_A_big", smith.x - 3.2, smith.z - 0.6, 1, 0.3],
    ["barrel", cx + d - 3.5, cz - d + 3.2, 1.1, 0],
    ["barrel", cx + d - 2.3, cz - d + 3.9, 1.1, 0.5],
    ["crate_A_big", cx + d - 4.4, cz - d + 1.6, 1, 0.8],
  ];
  for (const piece of pieces) {
    const prop = placedModel(piece, "deco");
    layout.props.push(prop);
    if (prop.model === "flag_red") layout.colliders.push({ kind: "circle", x: prop.x, z: prop.z, r: FLAG_RADIUS });
    else layout.colliders.push(...modelColliders(prop));
  }
  const fire = placedModel(["campfire", cx + 5, cz + 4, 1, 0], "fire");
  layout.props.push(fire);
  layout.colliders.push({ kind: "circle", x: fire.x, z: fire.z, r: CAMPFIRE_RADIUS });
}

function layoutVillage(town: Rect, smith: Point, layout: MapLayout): void {
  const { x1, z1, x2, z2 } = town;
  const { x: cx, z: cz } = rectCentre(town);
  const build = (kind: PlacedKind, pieces: Placed[]) => {
    for (const piece of pieces) {
      const prop = placedModel(piece, kind);
      layout.props.push(prop);
      layout.colliders.push(...modelColliders(prop));
    }
  };

  buildWalls(town, layout);
  build(
    "tower",
    rectCorners(town).map(({ x, z }) => ["hl/Tower", x, z, 7.5, 0]),
  );

  const post = GATE_HALF + 0.6;
  for (const [x, z] of [
    [cx - post, z2],
    [cx + post, z2],
    [cx - post, z1],
    [cx + post, z1],
    [x1, cz - post],
    [x1, cz + post],
    [x2, cz - post],
    [x2, cz + post],
  ] as const) {
    const half = GATE_POST_SIZE / 2;
    layout.gatePosts.push({ x, z, size: GATE_POST_SIZE });
    layout.colliders.push({ kind: "box", x1: x - half, z1: z - half, x2: x + half, z2: z + half });
  }

  const house = (x: number, z: number, model: string, height: number): Placed => [
    model,
    x,
    z,
    height,
    Math.atan2(cx - x, cz - z),
  ];
  build("building", [
    house(cx - 10, cz + 10, "hl/Barracks", 4.6),
    house(cx + 11, cz + 11, "hl/Hut", 3.4),
    house(cx - 12, cz - 11, "hl/Hut", 3.4),
    house(cx + 11, cz - 11, "hl/TownCenter", 6),
    house(cx - 13, cz - 6, "hl/WatchTower", 7.5),
    house(cx + 13, cz + 5, "hl/Barracks", 4.2),
  ]);
  build("deco", [
    ["ov/Well", cx + 6, cz - 6, 2.4, 0],
    ["weaponrack", smith.x - 2.2, smith.z + 1.2, 1.5, 0.4],
    ["hl/Barrel", smith.x + 1.8, smith.z + 1.4, 1, 0],
    ["hl/WoodCrate", smith.x - 3.2, smith.z - 0.6, 0.8, 0.3],
    ["hl/Barrel", cx + 8.5, cz - 3, 1, 0],
    ["hl/WoodCrate", cx + 9.5, cz - 4.2, 0.8, 0.8],
    ["ov/MarketStand_2", cx - 7, cz - 7, 2.6, 0.7],
  ]);
}

/** Two pieces a side, with a gate between them. */
function buildWalls(town: Rect, layout: MapLayout): void {
  const { x1, z1, x2, z2 } = town;
  const { x: cx, z: cz } = rectCentre(town);
  const walls: RoadSegment[] = [
    { ax: x1, az: z2, bx: cx - GATE_HALF, bz: z2 },
    { ax: cx + GATE_HALF, az: z2, bx: x2, bz: z2 },
    { ax: x1, az: z1, bx: cx - GATE_HALF, bz: z1 },
    { ax: cx + GATE_HALF, az: z1, bx: x2, bz: z1 },
    { ax: x1, az: z1, bx: x1, bz: cz - GATE_HALF },
    { ax: x1, az: cz + GATE_HALF, bx: x1, bz: z2 },
    { ax: x2, az: z1, bx: x2, bz: cz - GATE_HALF },
    { ax: x2, az: cz + GATE_HALF, bx: x2, bz: z2 },
  ];
  for (const wall of walls) {
    const alongX = wall.az === wall.bz;
    if ((alongX ? wall.bx - wall.ax : wall.bz - wall.az) < 0.5) continue;
    const growX = alongX ? 0 : WALL_THICKNESS / 2;
    const growZ = alongX ? WALL_THICKNESS / 2 : 0;
    layout.walls.push({ ...wall, thickness: WALL_THICKNESS });
    layout.colliders.push({
      kind: "box",
      x1: wall.ax - growX,
      z1: wall.az - growZ,
      x2: wall.bx + growX,
      z2: wall.bz + growZ,
    });
  }
}

function placedModel([model, x, z, height, yaw]: Placed, kind: PlacedKind): PlacedModel {
  return { model, x, z, height, yaw, kind };
}
