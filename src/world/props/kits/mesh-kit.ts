/**
 * Builds things out of simple solids: tents, graves, columns, the halls of dungeons. Everything of one material within
 * 48 metres becomes one mesh, so that a whole camp costs a handful of draw calls and what is far off can be left out.
 */
import type { Material } from "@babylonjs/core/Materials/material";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";
import { KIT_MATERIALS, type KitMaterial, kitMaterial } from "#world/materials/kit-materials";
import { type BoxOptions, GeometryBuffer } from "./geometry-buffer";
import type { KitPoint, KitPose, KitUv } from "./kit-pose";
import { cross, normalize, subtract } from "./vectors";

const KIT_CELL = 48;

export interface LatheOptions {
  /** Radians. */
  phase?: number;
  /** Edges instead of a round surface. */
  flat?: boolean;
  capBottom?: boolean;
  /** True when absent. */
  capTop?: boolean;
}

export type Outline = readonly (readonly [x: number, y: number])[];
export type Profile = readonly (readonly [radius: number, height: number])[];

export class MeshKit {
  private readonly buckets = new Map<string, { material: KitMaterial; buffer: GeometryBuffer }>();

  /** Solids and faces so far. */
  parts = 0;

  /** `cell`: metres a side of what becomes one mesh; larger ones save draw calls, but add vertices out of sight. */
  constructor(private readonly cell = KIT_CELL) {}

  /** The winding order of the corners chooses the visible side. */
  quad(
    material: KitMaterial,
    pose: KitPose,
    corners: readonly [KitPoint, KitPoint, KitPoint, KitPoint],
    uv: KitUv,
  ): void {
    const [a, b, , d] = corners;
    this.buffer(material, pose).face(pose, corners, normalize(cross(subtract(b, a), subtract(d, a))), uv);
  }

  tri(material: KitMaterial, pose: KitPose, a: KitPoint, b: KitPoint, c: KitPoint, uv: KitUv): void {
    this.buffer(material, pose).face(pose, [a, b, c], normalize(cross(subtract(b, a), subtract(c, a))), uv);
  }

  box(
    material: KitMaterial,
    pose: KitPose,
    cx: number,
    cz: number,
    width: number,
    depth: number,
    y0: number,
    y1: number,
    options: Omit<BoxOptions, "shift"> = {},
  ): void {
    const shift = (pose.x * 0.37 + pose.z * 0.61) % 3;
    this.buffer(material, pose).box(pose, cx, cz, width, depth, y0, y1, { ...options, shift });
  }

  /** Turns a profile, which runs upward, about the vertical axis. */
  lathe(
    material: KitMaterial,
    pose: KitPose,
    profile: Profile,
    segments = 16,
    { phase = 0, flat = false, capBottom = false, capTop = true }: LatheOptions = {},
  ): void {
    const buffer = this.buffer(material, pose);
    const angle = (step: number): number => phase + (2 * Math.PI * step) / segments;
    const at = (radius: number, y: number, turn: number): KitPoint => [
      Math.cos(turn) * radius,
      y,
      Math.sin(turn) * radius,
    ];

    let climbed = 0;
    for (let i = 1; i < profile.length; i++) {
      const [r0, y0] = profile[i - 1]!;
      const [r1, y1] = profile[i]!;
      const length = Math.hypot(r1 - r0, y1 - y0);
      const outward = (y1 - y0) / (length || 1);
      const upward = (r0 - r1) / (length || 1);
      const around = Math.max(0.05, (r0 + r1) / 2);
      for (let step = 0; step < segments; step++) {
        const [from, to] = [angle(step), angle(step + 1)];
        const facing = at(outward, upward, (from + to) / 2);
        // where a radius is 0, the face is a triangle
        const rim = [
          { turn: from, radius: r0, y: y0, v: climbed },
          ...(r0 < 0.0001 ? [] : [{ turn: to, radius: r0, y: y0, v: climbed }]),
          { turn: to, radius: r1, y: y1, v: climbed + length },
          ...(r1 < 0.0001 ? [] : [{ turn: from, radius: r1, y: y1, v: climbed + length }]),
        ];
        buffer.curvedFace(
          pose,
          rim.map(({ radius, y, turn }) => at(radius, y, turn)),
          rim.map(({ turn }) => (flat ? facing : at(outward, upward, turn))),
          facing,
          rim.map(({ turn, v }) => [turn * around, -v]),
        );
      }
      climbed += length;
    }

    const cap = ([radius, y]: readonly [number, number], up: 1 | -1): void => {
      if (radius < 0.0001) return;
      const rim = Array.from({ length: segments }, (_, step) => at(radius, y, angle(step)));
      buffer.face(pose, rim, [0, up, 0], ([x, , z]) => [x, z]);
    };
    if (capBottom) cap(profile[0]!, -1);
    if (capTop) cap(profile.at(-1)!, 1);
  }

  /** A board with this outline, which has to run counter-clockwise, with no part of it hidden from its middle. */
  extrude(material: KitMaterial, pose: KitPose, outline: Outline, thickness: number): void {
    const buffer = this.buffer(material, pose);
    const half = thickness / 2;
    const middleX = outline.reduce((sum, [x]) => sum + x, 0) / outline.length;
    const middleY = outline.reduce((sum, [, y]) => sum + y, 0) / outline.length;
    outline.forEach(([px, py], i) => {
      const [qx, qy] = outline[(i + 1) % outline.length]!;
      for (const side of [1, -1]) {
        const z = side * half;
        const wedge: KitPoint[] = [
          [middleX, middleY, z],
          [px, py, z],
          [qx, qy, z],
        ];
        buffer.face(pose, wedge, [0, 0, side], ([x, y]) => [x, -y]);
      }
      const rim: KitPoint[] = [
        [px, py, half],
        [px, py, -half],
        [qx, qy, -half],
        [qx, qy, half],
      ];
      const outward = normalize([qy - py, px - qx, 0]);
      buffer.face(pose, rim, outward, ([x, y, z]) => [z, Math.hypot(x - px, y - py)]);
    });
  }

  /** Between two places of the world, a little thinner at its end. */
  rod(material: KitMaterial, from: KitPoint, to: KitPoint, radius: number, segments = 5): void {
    const [dx, dy, dz] = subtract(to, from);
    const length = Math.hypot(dx, dy, dz);
    if (length < 0.0001) return;
    const pose: KitPose = {
      x: from[0],
      y: from[1],
      z: from[2],
      yaw: Math.atan2(dx, dz),
      pitch: Math.acos(Math.min(Math.max(dy / length, -1), 1)),
    };
    const profile: Profile = [
      [radius, 0],
      [0.85 * radius, length],
    ];
    this.lathe(material, pose, profile, segments, { capTop: false });
  }

  /** Empties the kit. `casters`: those that throw shadows. */
  build(scene: Scene, pbr: boolean, normals: boolean): { meshes: Mesh[]; casters: Mesh[] } {
    const materials = new Map<KitMaterial, Material>();
    const meshes: Mesh[] = [];
    for (const [name, { material: key, buffer }] of this.buckets) {
      const mesh = new Mesh(`kit_${name}`, scene);
      buffer.toVertexData().applyToMesh(mesh);
      let material = materials.get(key);
      if (!material) {
        material = kitMaterial(scene, key, pbr, normals);
        materials.set(key, material);
      }
      mesh.material = material;
      meshes.push(mesh);
    }
    this.buckets.clear();
    return { meshes, casters: meshes.filter(({ material }) => material!.alpha === 1) };
  }

  private buffer(material: KitMaterial, { x, z }: KitPose): GeometryBuffer {
    this.parts++;
    const cell = (value: number): number => Math.floor(value / this.cell + 0.5);
    const name = `${material}|${cell(x)},${cell(z)}`;
    let bucket = this.buckets.get(name);
    if (!bucket) {
      bucket = { material, buffer: new GeometryBuffer(KIT_MATERIALS[material].tile) };
      this.buckets.set(name, bucket);
    }
    return bucket.buffer;
  }
}
