/**
 * A map has thousands of trees and stones that never move. The engine would look at each in every frame; here it gets
 * only those in squares of ground that the camera or the shadows can reach.
 */
import type { Plane } from "@babylonjs/core/Maths/math.plane";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { InstancedMesh } from "@babylonjs/core/Meshes/instancedMesh";
import type { ISmartArrayLike } from "@babylonjs/core/Misc/smartArray";
import type { Scene } from "@babylonjs/core/scene";
import type { Point } from "../../shared/protocol/words";
import { SpatialHashGrid } from "./spatial-hash-grid";

/** Metres. Things wider than `maxRadius` are always looked at; `step`: the camera's way until the next rough choice. */
const CULL_GRID = { cell: 16, smallRadius: 5, maxRadius: 14, step: 8 };

export interface MeshCullingHandle {
  /** `still`: meshes in the squares. */
  info(): { still: number; candidates: number; all: number };
  dispose(): void;
}

export interface ShadowCircle extends Point {
  r: number;
}

export function installMeshCulling(
  scene: Scene,
  /** Metres: the camera's far plane. */
  range: () => number,
  filter: (mesh: AbstractMesh) => boolean,
  /** Null without shadows; an infinite radius where the reach is unknown. */
  shadowCircle: () => ShadowCircle | null,
): MeshCullingHandle {
  return new MeshCulling(scene, range, filter, shadowCircle);
}

/** Meshes of about one size: the widest tells how far they can stick out of their square. */
interface CullGrid {
  readonly limit: number;
  readonly grid: SpatialHashGrid<AbstractMesh>;
  widest: number;
}

/** A square of ground with what stands on it. */
interface Cell {
  meshes: readonly AbstractMesh[];
  x: number;
  z: number;
  /** How far its meshes can stick out. */
  pad: number;
}

/** Reused for every answer to the engine. */
class MeshList implements ISmartArrayLike<AbstractMesh> {
  data: AbstractMesh[] = [];
  length = 0;

  addAll(meshes: readonly AbstractMesh[], count = meshes.length): void {
    for (let i = 0; i < count; i++) this.data[this.length++] = meshes[i]!;
  }
}

class MeshCulling implements MeshCullingHandle {
  private readonly grids: readonly CullGrid[] = [CULL_GRID.smallRadius, CULL_GRID.maxRadius].map((limit) => ({
    limit,
    grid: new SpatialHashGrid(CULL_GRID.cell),
    widest: 0,
  }));
  private readonly loose = new MeshList();
  private readonly coarse = new MeshList();
  private readonly fine = new MeshList();
  /** Heights between which all gridded meshes lie. */
  private bottom = Number.POSITIVE_INFINITY;
  private top = Number.NEGATIVE_INFINITY;

  private dirty = true;
  private lastX = Number.POSITIVE_INFINITY;
  private lastZ = Number.POSITIVE_INFINITY;
  private lastRange = -1;
  /** The engine is choosing what to draw; everybody else gets the rough list. */
  private evaluating = false;

  /** Those of the rough choice. */
  private readonly cells: Cell[] = [];
  private widest = 0;
  private readonly hooks: readonly (() => void)[];

  constructor(
    private readonly scene: Scene,
    private readonly range: () => number,
    private readonly filter: (mesh: AbstractMesh) => boolean,
    private readonly shadowCircle: () => ShadowCircle | null,
  ) {
    const begin = scene.onBeforeActiveMeshesEvaluationObservable.add(() => {
      this.evaluating = true;
    });
    const end = scene.onAfterActiveMeshesEvaluationObservable.add(() => {
      this.evaluating = false;
    });
    const added = scene.onNewMeshAddedObservable.add(() => {
      this.dirty = true;
    });
    const removed = scene.onMeshRemovedObservable.add((mesh) => {
      for (const { grid } of this.grids) grid.remove(mesh);
      this.dirty = true;
      this.lastX = Number.POSITIVE_INFINITY;
    });
    this.hooks = [begin, end, added, removed].map((hook) => () => hook.remove());
    scene.getActiveMeshCandidates = () => this.candidates();
  }

  info(): { still: number; candidates: number; all: number } {
    return {
      still: this.grids.reduce((sum, { grid }) => sum + grid.size, 0),
      candidates: this.fine.length || this.coarse.length,
      all: this.scene.meshes.length,
    };
  }

  dispose(): void {
    for (const remove of this.hooks) remove();
    this.scene.setDefaultCandidateProviders();
  }

  private candidates(): ISmartArrayLike<AbstractMesh> {
    const { scene } = this;
    const camera = scene.activeCamera;
    if (!camera) return { data: scene.meshes, length: scene.meshes.length };
    const { x, z } = camera.globalPosition;
    const range = this.range();
    const moved = (x - this.lastX) ** 2 + (z - this.lastZ) ** 2 > CULL_GRID.step ** 2;
    if (this.dirty || moved || range !== this.lastRange) this.chooseRoughly(x, z, range);

    if (!this.evaluating || !scene.frustumPlanes?.length) return this.coarse;
    const circle = this.shadowCircle();
    if (circle && circle.r === Number.POSITIVE_INFINITY) return this.coarse;
    this.fine.length = 0;
    this.fine.addAll(this.loose.data, this.loose.length);
    for (const cell of this.cells) {
      if (this.inPicture(cell, scene.frustumPlanes) || (circle && circleTouchesCell(circle, cell)))
        this.fine.addAll(cell.meshes);
    }
    return this.fine;
  }

  private inPicture({ x, z, pad }: Cell, planes: readonly Plane[]): boolean {
    const side = CULL_GRID.cell + pad;
    return !boxOutsideFrustum(planes, x - pad, this.bottom, z - pad, x + side, this.top, z + side);
  }

  private chooseRoughly(x: number, z: number, range: number): void {
    if (this.dirty) this.sortIn();
    this.coarse.length = 0;
    this.coarse.addAll(this.loose.data, this.loose.length);
    this.cells.length = 0;
    for (const { grid, widest } of this.grids) {
      this.widest = widest;
      grid.visit(x, z, range + CULL_GRID.step + widest, this.addCell);
    }
    this.lastX = x;
    this.lastZ = z;
    this.lastRange = range;
  }

  private sortIn(): void {
    this.dirty = false;
    this.loose.length = 0;
    for (const mesh of this.scene.meshes) {
      if (this.grids.some(({ grid }) => grid.has(mesh)) || this.intoGrid(mesh)) continue;
      this.loose.data[this.loose.length++] = mesh;
    }
  }

  private intoGrid(mesh: AbstractMesh): boolean {
    const still =
      mesh instanceof InstancedMesh &&
      mesh.isWorldMatrixFrozen &&
      !mesh.skeleton &&
      !mesh.parent &&
      !mesh.infiniteDistance &&
      !mesh.alwaysSelectAsActiveMesh;
    if (!still || !this.filter(mesh)) return false;
    const { centerWorld, radiusWorld } = mesh.getBoundingInfo().boundingSphere;
    const home = this.grids.find(({ limit }) => radiusWorld <= limit);
    if (!home) return false;
    home.grid.add(mesh, centerWorld.x, centerWorld.z);
    home.widest = Math.max(home.widest, radiusWorld);
    this.bottom = Math.min(this.bottom, centerWorld.y - radiusWorld);
    this.top = Math.max(this.top, centerWorld.y + radiusWorld);
    return true;
  }

  private readonly addCell = (meshes: readonly AbstractMesh[], column: number, row: number): void => {
    this.coarse.addAll(meshes);
    this.cells.push({ meshes, x: column * CULL_GRID.cell, z: row * CULL_GRID.cell, pad: this.widest });
  };
}

/** Wholly behind one of the planes. */
function boxOutsideFrustum(
  planes: readonly Plane[],
  minX: number,
  minY: number,
  minZ: number,
  maxX: number,
  maxY: number,
  maxZ: number,
): boolean {
  for (const { normal, d } of planes) {
    const x = normal.x >= 0 ? maxX : minX;
    const y = normal.y >= 0 ? maxY : minY;
    const z = normal.z >= 0 ? maxZ : minZ;
    if (normal.x * x + normal.y * y + normal.z * z + d < 0) return true;
  }
  return false;
}

function circleTouchesCell(circle: ShadowCircle, { x, z, pad }: Cell): boolean {
  const side = CULL_GRID.cell + pad;
  const dx = circle.x - Math.min(Math.max(circle.x, x - pad), x + side);
  const dz = circle.z - Math.min(Math.max(circle.z, z - pad), z + side);
  return dx * dx + dz * dz <= circle.r * circle.r;
}
