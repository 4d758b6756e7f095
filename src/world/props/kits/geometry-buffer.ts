/** Faces that share a material, collected into one vertex buffer. */
import { VertexData } from "@babylonjs/core/Meshes/mesh.vertexData";
import { liftOntoTerrain } from "#world/ground/ground-height";
import { type KitPoint, type KitPose, type KitUv, poseDirection, posePoint } from "./kit-pose";
import { cross, dot, subtract } from "./vectors";

export interface BoxOptions {
  /** True when absent. */
  top?: boolean;
  bottom?: boolean;
  /** Direction to the side that is left out. */
  open?: { x: number; z: number };
  /** Metres by which the texture is shifted, so that equal boxes don't look alike. */
  shift?: number;
}

export class GeometryBuffer {
  readonly positions: number[] = [];
  readonly normals: number[] = [];
  readonly uvs: number[] = [];
  readonly indices: number[] = [];

  /** Metres a repeat of the texture. */
  constructor(readonly tile: number) {}

  /** A flat face, seen from where its normal points, whichever way round its vertices are given. */
  face(pose: KitPose, vertices: readonly KitPoint[], normal: KitPoint, uv: KitUv): void {
    this.curvedFace(
      pose,
      vertices,
      vertices.map(() => normal),
      normal,
      vertices.map(uv),
    );
  }

  /** One normal a vertex; `facing` says from where the face is seen. */
  curvedFace(
    pose: KitPose,
    vertices: readonly KitPoint[],
    normals: readonly KitPoint[],
    facing: KitPoint,
    uvs: readonly (readonly [u: number, v: number])[],
  ): void {
    const first = this.positions.length / 3;
    vertices.forEach((vertex, i) => {
      this.positions.push(...posePoint(pose, vertex));
      this.normals.push(...poseDirection(pose, normals[i]!));
      this.uvs.push(uvs[i]![0] / this.tile, uvs[i]![1] / this.tile);
    });
    const [a, b, c] = vertices as readonly [KitPoint, KitPoint, KitPoint];
    const turned = dot(cross(subtract(b, a), subtract(c, a)), facing) > 0;
    for (let i = 2; i < vertices.length; i++) {
      this.indices.push(first, first + (turned ? i : i - 1), first + (turned ? i - 1 : i));
    }
  }

  box(
    pose: KitPose,
    cx: number,
    cz: number,
    width: number,
    depth: number,
    y0: number,
    y1: number,
    { top = true, bottom = false, shift = 0, open }: BoxOptions = {},
  ): void {
    const [x0, x1, z0, z1] = [cx - width / 2, cx + width / 2, cz - depth / 2, cz + depth / 2];
    for (const side of [1, -1]) {
      const z = side > 0 ? z1 : z0;
      const alongX: KitPoint[] = [
        [x0, y0, z],
        [x1, y0, z],
        [x1, y1, z],
        [x0, y1, z],
      ];
      if (open?.z !== side) this.face(pose, alongX, [0, 0, side], ([x, y]) => [side * x + shift, -y]);
      const x = side > 0 ? x1 : x0;
      const alongZ: KitPoint[] = [
        [x, y0, z0],
        [x, y0, z1],
        [x, y1, z1],
        [x, y1, z0],
      ];
      if (open?.x !== side) this.face(pose, alongZ, [side, 0, 0], ([, y, z]) => [-side * z + shift, -y]);
    }
    const lid = (y: number): KitPoint[] => [
      [x0, y, z0],
      [x1, y, z0],
      [x1, y, z1],
      [x0, y, z1],
    ];
    if (top) this.face(pose, lid(y1), [0, 1, 0], ([x, , z]) => [x + shift, z]);
    if (bottom) this.face(pose, lid(y0), [0, -1, 0], ([x, , z]) => [x, z]);
  }

  /** Lifts each vertex onto the terrain. The typed arrays take half the memory of the lists. */
  toVertexData(): VertexData {
    liftOntoTerrain(this.positions);
    const data = new VertexData();
    data.positions = new Float32Array(this.positions);
    data.normals = new Float32Array(this.normals);
    data.uvs = new Float32Array(this.uvs);
    data.indices = this.indices;
    return data;
  }
}
