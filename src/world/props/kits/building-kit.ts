/**
 * The town: houses, towers, walls and market stalls, built board by board. Everything of one material becomes one
 * mesh, so that a whole town costs seven draw calls.
 */
import type { Material } from "@babylonjs/core/Materials/material";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";
import { TOWN_SURFACES, type TownMaterial } from "#world/materials/town-materials";
import { GeometryBuffer } from "./geometry-buffer";
import type { KitPoint, KitPose, KitUv } from "./kit-pose";

export type BuildingPose = Pick<KitPose, "x" | "y" | "z" | "yaw">;
type Pair = readonly [along: number, height: number];

const EAVE_OVERHANG = 0.45;
const ROOF_THICKNESS = 0.04;
const STONE_FOOTING = 0.7;
const SIDES = [-1, 1] as const;

export class BuildingKit {
  readonly buffers = new Map<TownMaterial, GeometryBuffer>();

  /** With its footing and battlements. */
  wall(ax: number, az: number, bx: number, bz: number, height: number, thickness: number): void {
    const length = Math.hypot(bx - ax, bz - az);
    if (length < 0.05) return;
    const pose = { x: (ax + bx) / 2, z: (az + bz) / 2, yaw: Math.atan2(-(bz - az) / length, (bx - ax) / length) };
    const shift = (ax * 0.37 + az * 0.61) % 3;
    const stone = this.buffer("stone");
    stone.box(pose, 0, 0, length, thickness, 0, height, { shift });
    stone.box(pose, 0, 0, length + 0.1, thickness + 0.25, 0, 0.5, { shift });
    for (let e = 0.6; e < length - 0.4; e += 2) {
      stone.box(pose, -length / 2 + e + 0.45, 0, 0.9, thickness, height, height + 0.6, { shift: shift + e });
    }
  }

  /** A disc when `inner` is 0. */
  ring(
    material: TownMaterial,
    pose: BuildingPose,
    inner: number,
    outer: number,
    y0: number,
    height: number,
    segments = 32,
  ): void {
    const buffer = this.buffer(material);
    const top = y0 + height;
    eachSegment(segments, (from, to) => {
      const inside: KitPoint[] = inner > 0.001 ? [around(to, inner, top), around(from, inner, top)] : [[0, top, 0]];
      const corners = [around(from, outer, top), around(to, outer, top), ...inside];
      buffer.face(pose, corners, [0, 1, 0], ([x, , z]) => [x, z]);
    });
    if (height <= 0.001) return;
    this.cylinder(material, pose, outer, y0, top, segments);
    if (inner > 0.001) this.cylinder(material, pose, inner, y0, top, segments, -1);
  }

  house(
    pose: BuildingPose,
    width: number,
    depth: number,
    wallHeight: number,
    roofHeight: number,
    roof: TownMaterial,
    stoneWalls = false,
  ): void {
    const stone = this.buffer("stone");
    const wood = this.buffer("wood");
    const footing = stoneWalls ? wallHeight : STONE_FOOTING;
    stone.box(pose, 0, 0, width, depth, 0, footing, { top: false });
    for (const x of SIDES) {
      for (const z of SIDES) {
        const foot = stoneWalls ? wallHeight - 0.5 : footing;
        wood.box(pose, x * (width / 2 - 0.09), z * (depth / 2 - 0.09), 0.24, 0.24, foot, wallHeight, { top: false });
      }
    }
    if (!stoneWalls) this.timberedWalls(pose, width, depth, footing, wallHeight);
    this.roof(pose, width, depth, wallHeight, roofHeight, roof, stoneWalls ? "stone" : "planks");
    this.door(pose, depth / 2, Math.min(2, wallHeight - 0.3));

    const sill = Math.min(wallHeight - 0.66, 1.6);
    if (width > 4) {
      for (const x of SIDES) this.window(pose, x * Math.min(width / 2 - 0.9, 0.3 * width), sill, 1, depth);
    }
    for (const x of width > 5 ? [-0.25 * width, 0.25 * width] : [0]) this.window(pose, x, sill, -1, depth);

    const behind = Math.min(0.2 * depth, 1.2);
    const ridge = wallHeight + roofHeight;
    const foot = wallHeight + roofHeight * (1 - behind / (depth / 2)) - 0.6;
    stone.box(pose, 0.28 * width, -behind, 0.66, 0.66, foot, ridge + 0.55);
    stone.box(pose, 0.28 * width, -behind, 0.8, 0.8, ridge + 0.45, ridge + 0.6, { bottom: true });
  }

  tower(pose: BuildingPose, radius: number, height: number, roofHeight: number): void {
    this.cylinder("stone", pose, radius, 0, height, 18);
    this.ring("stone", pose, radius - 0.05, radius + 0.12, 0, 0.6, 18);
    this.ring("wood", pose, radius - 0.05, radius + 0.05, height - 0.3, 0.3, 18);
    this.cone("slate", pose, radius + 0.5, height - 0.1, height + roofHeight, 18);
    for (let k = 0; k < 4; k++) {
      const turn = (k / 4) * Math.PI * 2 + 0.4;
      // a round wall of 18 flat sides stands a little inside its radius
      const slit = {
        ...pose,
        x: pose.x + Math.sin(pose.yaw + turn) * (radius + 0.02),
        z: pose.z + Math.cos(pose.yaw + turn) * (radius + 0.02),
        yaw: pose.yaw + turn,
      };
      this.buffer("wood").box(slit, 0, 0, 0.22, 0.08, 0.55 * height, 0.55 * height + 0.9);
    }
  }

  watchtower(pose: BuildingPose, width: number, height: number): void {
    const wood = this.buffer("wood");
    const planks = this.buffer("planks");
    const platform = 0.62 * height;
    const leg = width / 2 - 0.3;
    this.buffer("stone").box(pose, 0, 0, width, width, 0, 1);
    for (const x of SIDES) for (const z of SIDES) wood.box(pose, x * leg, z * leg, 0.3, 0.3, 1, 0.9 * height);
    for (const z of SIDES) {
      wood.box(pose, 0, z * leg, width - 0.3, 0.12, 0.55 * platform, 0.55 * platform + 0.18, { bottom: true });
    }
    planks.box(pose, 0, 0, width + 0.4, width + 0.4, platform - 0.2, platform, { bottom: true });
    for (const side of SIDES) {
      const out = side * (width / 2 + 0.15);
      planks.box(pose, out, 0, 0.08, width + 0.4, platform, platform + 0.9);
      planks.box(pose, 0, out, width + 0.4, 0.08, platform, platform + 0.9);
    }
    this.pyramid("thatch", pose, width + 1.2, 0.88 * height, height);
  }

  well(pose: BuildingPose, radius: number): void {
    const wood = this.buffer("wood");
    const stone = this.buffer("stone");
    const inner = radius - 0.22;
    this.cylinder("stone", pose, radius, 0, 0.85, 16);
    this.cylinder("stone", pose, inner, 0.2, 0.85, 16, -1);
    eachSegment(16, (from, to) => {
      const rim = [
        around(from, inner, 0.85),
        around(to, inner, 0.85),
        around(to, radius, 0.85),
        around(from, radius, 0.85),
      ];
      const up: KitPoint = [0, 1, 0];
      // The texture repeats once per radian around the rim, so that its stones look like wedges.
      const uvs = [from, to, to, from].map((turn, i): Pair => [turn * stone.tile, i < 2 ? 0 : 0.22]);
      stone.curvedFace(pose, rim, [up, up, up, up], up, uvs);
    });
    for (const x of SIDES) wood.box(pose, x * (radius - 0.1), 0, 0.18, 0.18, 0.85, 2.3);
    wood.box(pose, 0, 0, 2 * radius + 0.1, 0.14, 1.85, 1.99, { bottom: true });
    for (const side of SIDES) {
      this.slope(
        "planks",
        pose,
        [
          [-radius - 0.3, 2.2, side * 0.75],
          [radius + 0.3, 2.2, side * 0.75],
          [radius + 0.3, 2.65, 0],
          [-radius - 0.3, 2.65, 0],
        ],
        [0, 0.85, side * 0.53],
        ([x, , z]) => [x, z],
      );
    }
  }

  stall(pose: BuildingPose, width: number, depth: number): void {
    const wood = this.buffer("wood");
    for (const x of SIDES) {
      for (const z of SIDES) {
        wood.box(pose, x * (width / 2 - 0.08), z * (depth / 2 - 0.08), 0.12, 0.12, 0, z < 0 ? 2.35 : 2);
      }
    }
    const [half, reach] = [width / 2 + 0.2, depth / 2 + 0.25];
    this.slope(
      "planks",
      pose,
      [
        [-half, 1.95, reach],
        [half, 1.95, reach],
        [half, 2.42, -reach],
        [-half, 2.42, -reach],
      ],
      [0, 0.97, 0.24],
      ([x, , z]) => [x, z],
    );
  }

  hay(pose: BuildingPose, scale: number): void {
    const thatch = this.buffer("thatch");
    thatch.box(pose, -0.45 * scale, 0, 0.85 * scale, 0.6 * scale, 0, 0.55 * scale);
    thatch.box(pose, 0.5 * scale, 0.1, 0.85 * scale, 0.6 * scale, 0, 0.55 * scale);
    thatch.box(pose, 0.02 * scale, 0.05, 0.85 * scale, 0.6 * scale, 0.55 * scale, 1.1 * scale);
  }

  /** A cloth with two tails on a pole. */
  banner(pose: BuildingPose, height: number): void {
    const wood = this.buffer("wood");
    const cloth = this.buffer("cloth");
    wood.box(pose, 0, -0.06, 0.1, 0.1, 0, height + 0.12);
    wood.box(pose, 0, 0, 0.95, 0.07, height - 0.08, height, { bottom: true });
    const top = height - 0.1;
    const length = 0.62 * height;
    const at = (column: number, row: number): KitPoint => {
      const notch = row === 5 ? (1 - Math.abs(column / 4 - 0.5) * 2) * length * 0.19 : 0;
      const ripple = (Math.sin(1.7 * column + 0.9 * row) * 0.035 * row) / 5;
      return [-0.39 + (0.78 * column) / 4, top - (length * row) / 5 + notch, 0.05 + ripple];
    };
    for (let column = 0; column < 4; column++) {
      for (let row = 0; row < 5; row++) {
        const cell = [at(column, row), at(column + 1, row), at(column + 1, row + 1), at(column, row + 1)];
        for (const side of SIDES) {
          const sheet = cell.map(([x, y, z]): KitPoint => [x, y, side > 0 ? z : z - 0.012]);
          cloth.face(pose, sheet, [0, 0, side], ([x, y]) => [x + 0.39, top - y]);
        }
      }
    }
  }

  private buffer(material: TownMaterial): GeometryBuffer {
    let buffer = this.buffers.get(material);
    if (!buffer) {
      buffer = new GeometryBuffer(TOWN_SURFACES[material].tile);
      this.buffers.set(material, buffer);
    }
    return buffer;
  }

  /** `side` -1: seen from inside. */
  private cylinder(
    material: TownMaterial,
    pose: BuildingPose,
    radius: number,
    y0: number,
    y1: number,
    segments: number,
    side: 1 | -1 = 1,
  ): void {
    const buffer = this.buffer(material);
    eachSegment(segments, (from, to) => {
      const corners = [
        around(from, radius, y0),
        around(to, radius, y0),
        around(to, radius, y1),
        around(from, radius, y1),
      ];
      const normal = around((from + to) / 2, side, 0);
      const uvs = [from, to, to, from].map((turn, i): Pair => [turn * radius, i < 2 ? -y0 : -y1]);
      buffer.curvedFace(
        pose,
        corners,
        corners.map(() => normal),
        normal,
        uvs,
      );
    });
  }

  /** The texture's rows run up from the eave, as on the roofs of houses. */
  private cone(
    material: TownMaterial,
    pose: BuildingPose,
    radius: number,
    y0: number,
    apex: number,
    segments: number,
  ): void {
    const rise = apex - y0;
    const slant = Math.hypot(radius, rise);
    const step = (2 * Math.PI * radius) / segments;
    eachSegment(segments, (from, to, index) => {
      const middle = (from + to) / 2;
      const [nx, , nz] = around(middle, rise / slant, 0);
      const normal: KitPoint = [nx, radius / slant, nz];
      this.buffer(material).curvedFace(
        pose,
        [around(from, radius, y0), around(to, radius, y0), [0, apex, 0]],
        [normal, normal, normal],
        normal,
        [
          [index * step, 0],
          [(index + 1) * step, 0],
          [(index + 0.5) * step, slant],
        ],
      );
    });
    this.buffer("planks").face(
      pose,
      Array.from({ length: segments }, (_, k) => around((k / segments) * Math.PI * 2, radius, y0)),
      [0, -1, 0],
      ([x, , z]) => [x, z],
    );
  }

  private pyramid(material: TownMaterial, pose: BuildingPose, width: number, y0: number, apex: number): void {
    const half = width / 2;
    const slant = Math.hypot(half, apex - y0);
    for (let k = 0; k < 4; k++) {
      const side = { ...pose, yaw: pose.yaw + (k * Math.PI) / 2 };
      this.slope(
        material,
        side,
        [
          [-half, y0, half],
          [half, y0, half],
          [0, apex, 0],
        ],
        [0, half / slant, (apex - y0) / slant],
        ([x, y]) => [x, y === apex ? slant : 0],
      );
    }
  }

  /** Part of a roof, with boards below. */
  private slope(
    material: TownMaterial,
    pose: BuildingPose,
    corners: readonly KitPoint[],
    normal: KitPoint,
    uv: KitUv,
  ): void {
    this.buffer(material).face(pose, corners, normal, uv);
    this.buffer("planks").face(
      pose,
      corners.map(([x, y, z]): KitPoint => [x, y - ROOF_THICKNESS, z]),
      [-normal[0], -normal[1], -normal[2]],
      ([x, , z]) => [x, z],
    );
  }

  private timberedWalls(pose: BuildingPose, width: number, depth: number, footing: number, wallHeight: number): void {
    const wood = this.buffer("wood");
    const middle = (footing + wallHeight) / 2;
    this.buffer("plaster").box(pose, 0, 0, width - 0.04, depth - 0.04, footing, wallHeight, { top: false });
    wood.box(pose, 0, 0, width + 0.06, depth + 0.06, wallHeight - 0.22, wallHeight, { top: false, bottom: true });
    wood.box(pose, 0, 0, width + 0.05, depth + 0.05, footing, footing + 0.18, { bottom: true });
    const across = Math.min(1.1, 0.18 * width);
    const along = Math.min(1.1, 0.22 * depth);
    for (const side of SIDES) {
      wood.box(pose, 0, side * (depth / 2 + 0.01), width, 0.08, middle, middle + 0.16, { bottom: true });
      for (const end of SIDES) {
        const corner = width / 2 - 0.15;
        const edge = depth / 2 - 0.15;
        this.brace(
          pose,
          "z",
          side,
          depth / 2 + 0.015,
          [end * corner, footing + 0.18],
          [end * (corner - across), middle],
        );
        this.brace(
          pose,
          "x",
          side,
          width / 2 + 0.015,
          [end * edge, footing + 0.18],
          [end * (edge - along), wallHeight - 0.22],
        );
      }
    }
  }

  private roof(
    pose: BuildingPose,
    width: number,
    depth: number,
    wallHeight: number,
    rise: number,
    material: TownMaterial,
    gable: TownMaterial,
  ): void {
    const reach = depth / 2 + EAVE_OVERHANG;
    const half = width / 2 + EAVE_OVERHANG;
    const eave = wallHeight - (EAVE_OVERHANG * rise) / (depth / 2);
    const ridge = wallHeight + rise;
    const slant = Math.hypot(reach, ridge - eave);
    for (const side of SIDES) {
      this.slope(
        material,
        pose,
        [
          [-half, eave, side * reach],
          [half, eave, side * reach],
          [half, ridge, 0],
          [-half, ridge, 0],
        ],
        [0, reach / slant, (side * (ridge - eave)) / slant],
        ([x, y]) => [side * x, y === ridge ? slant : 0],
      );
      const end = (side * width) / 2;
      this.buffer(gable).face(
        pose,
        [
          [end, wallHeight, -depth / 2],
          [end, wallHeight, depth / 2],
          [end, ridge - 0.05, 0],
        ],
        [side, 0, 0],
        ([, y, z]) => [z, y],
      );
    }
    this.buffer("wood").box(pose, 0, 0, width + 1, 0.22, ridge - 0.08, ridge + 0.12, { bottom: true });
  }

  /** `height`: lower for low walls, where the door would stick out of the roof. */
  private door(pose: BuildingPose, wall: number, height: number): void {
    const wood = this.buffer("wood");
    wood.face(
      pose,
      [
        [-0.55, 0.02, wall + 0.03],
        [0.55, 0.02, wall + 0.03],
        [0.55, height, wall + 0.03],
        [-0.55, height, wall + 0.03],
      ],
      [0, 0, 1],
      ([x, y]) => [1.6 * x, -y],
    );
    wood.box(pose, 0, wall + 0.06, 1.4, 0.12, height, height + 0.18, { bottom: true });
    for (const x of [-0.62, 0.62]) wood.box(pose, x, wall + 0.05, 0.14, 0.1, 0, height);
  }

  /** Closed shutters in a frame. */
  private window(pose: BuildingPose, x: number, middle: number, side: 1 | -1, depth: number): void {
    const wood = this.buffer("wood");
    const wall = side * (depth / 2 + 0.03);
    const frame = side * (depth / 2 + 0.06);
    this.buffer("planks").face(
      pose,
      [
        [x - 0.4, middle - 0.45, wall],
        [x + 0.4, middle - 0.45, wall],
        [x + 0.4, middle + 0.4, wall],
        [x - 0.4, middle + 0.4, wall],
      ],
      [0, 0, side],
      ([u, v]) => [1.5 * u, -1.5 * v],
    );
    wood.box(pose, x, frame, 0.05, 0.06, middle - 0.45, middle + 0.4, { top: false });
    for (const edge of [-0.45, 0.45]) {
      wood.box(pose, x + edge, frame, 0.1, 0.08, middle - 0.5, middle + 0.47, { top: false });
    }
    wood.box(pose, x, frame, 1, 0.08, middle + 0.4, middle + 0.5, { bottom: true });
    wood.box(pose, x, side * (depth / 2 + 0.1), 1.08, 0.16, middle - 0.56, middle - 0.47, { bottom: true });
  }

  /** A slanted board in the plane of a wall, which lies across the axis. */
  private brace(pose: BuildingPose, axis: "x" | "z", side: 1 | -1, wall: number, from: Pair, to: Pair): void {
    const width = 0.16;
    const [run, rise] = [to[0] - from[0], to[1] - from[1]];
    const length = Math.hypot(run, rise);
    const [a, h] = [(-rise / length) * (width / 2), (run / length) * (width / 2)];
    const at = (along: number, y: number): KitPoint =>
      axis === "x" ? [side * wall, y, along] : [along, y, side * wall];
    const normal: KitPoint = axis === "x" ? [side, 0, 0] : [0, 0, side];
    this.buffer("wood").curvedFace(
      pose,
      [at(from[0] + a, from[1] + h), at(to[0] + a, to[1] + h), at(to[0] - a, to[1] - h), at(from[0] - a, from[1] - h)],
      [normal, normal, normal, normal],
      normal,
      [
        [0, 0],
        [0, length],
        [width, length],
        [width, 0],
      ],
    );
  }
}

/** Empties the kit. */
export function buildTownMeshes(scene: Scene, kit: BuildingKit, material: (key: TownMaterial) => Material): Mesh[] {
  const meshes = Array.from(kit.buffers, ([key, buffer]) => {
    const mesh = new Mesh(`town_${key}`, scene);
    buffer.toVertexData().applyToMesh(mesh);
    mesh.material = material(key);
    return mesh;
  });
  kit.buffers.clear();
  return meshes;
}

function around(angle: number, radius: number, y: number): KitPoint {
  return [Math.cos(angle) * radius, y, Math.sin(angle) * radius];
}

function eachSegment(segments: number, build: (from: number, to: number, index: number) => void): void {
  for (let k = 0; k < segments; k++) {
    build((k / segments) * Math.PI * 2, ((k + 1) / segments) * Math.PI * 2, k);
  }
}
