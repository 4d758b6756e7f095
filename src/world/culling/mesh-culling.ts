/**
 * A map has thousands of trees and stones that never move. The engine would test each in every frame; here a grid gives
 * those near the frustum, and they are chosen only when the camera has moved.
 */
import type { Camera } from "@babylonjs/core/Cameras/camera";
import type { Plane } from "@babylonjs/core/Maths/math.plane";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { InstancedMesh } from "@babylonjs/core/Meshes/instancedMesh";
import type { ISmartArrayLike } from "@babylonjs/core/Misc/smartArray";
import type { Scene } from "@babylonjs/core/scene";
import { outsideFrustum } from "./frustum";
import { SpatialHashGrid } from "./spatial-hash-grid";
import { StillView } from "./still-view";

/**
 * Metres. Meshes wider than `maxRadius` are never gridded; `step`: camera movement until the cells are chosen again.
 */
const CULL_GRID = { cell: 16, smallRadius: 5, maxRadius: 14, step: 8 };

export interface MeshCullingHandle {
  /** `still`: meshes in the grid. */
  info(): { still: number; candidates: number; all: number };
  dispose(): void;
}

export function installMeshCulling(
  scene: Scene,
  /** Metres: the camera's far plane. */
  range: () => number,
  filter: (mesh: AbstractMesh) => boolean,
): MeshCullingHandle {
  return new MeshCulling(scene, range, filter);
}

/** Meshes of similar size. */
interface CullGrid {
  /** Largest bounding radius. */
  readonly limit: number;
  readonly grid: SpatialHashGrid<AbstractMesh>;
  /** Largest bounding radius so far: how far a mesh can stick out of its cell. */
  widest: number;
}

interface Cell {
  meshes: readonly AbstractMesh[];
  x: number;
  z: number;
  /** How far the meshes can reach beyond the cell, in metres. */
  pad: number;
}

/** Reused in every frame, so that none allocates. */
class MeshList implements ISmartArrayLike<AbstractMesh> {
  data: AbstractMesh[] = [];
  length = 0;

  addAll(meshes: readonly AbstractMesh[], count = meshes.length): void {
    for (let i = 0; i < count; i++) this.data[this.length++] = meshes[i]!;
  }

  remove(mesh: AbstractMesh): void {
    const index = this.data.indexOf(mesh);
    if (index < 0 || index >= this.length) return;
    this.length--;
    this.data[index] = this.data[this.length]!;
    this.trim();
  }

  /** Entries beyond `length` would keep disposed meshes in memory. */
  trim(): void {
    if (this.data.length > this.length) this.data.length = this.length;
  }
}

class MeshCulling implements MeshCullingHandle {
  private readonly grids: readonly CullGrid[] = [CULL_GRID.smallRadius, CULL_GRID.maxRadius].map((limit) => ({
    limit,
    grid: new SpatialHashGrid(CULL_GRID.cell),
    widest: 0,
  }));
  /** Meshes that are not in the grid. */
  private readonly loose = new MeshList();
  /** Candidates within range, in all directions. */
  private readonly coarse = new MeshList();
  /** Meshes in view that keep their place and looks. */
  private readonly still: StillView;
  /** The other meshes of `loose`; `fine` has those of them that are shown. */
  private readonly changing = new MeshList();
  private readonly fine = new MeshList();
  /** Heights between which all gridded meshes lie. */
  private bottom = Number.POSITIVE_INFINITY;
  private top = Number.NEGATIVE_INFINITY;

  /** Not sorted yet: the engine reports a mesh before it is complete. */
  private readonly fresh = new MeshList();
  private readonly known = new Set<AbstractMesh>();
  /** The coarse candidates have to be collected again. */
  private stale = true;
  private lastX = Number.POSITIVE_INFINITY;
  private lastZ = Number.POSITIVE_INFINITY;
  private lastRange = -1;
  /** The engine is evaluating active meshes; all other callers get the coarse candidates. */
  private evaluating = false;

  /** Within range of the camera. */
  private readonly cells: Cell[] = [];
  /** `widest` of the grid whose cells are being added. */
  private widest = 0;
  private readonly hooks: readonly (() => void)[];

  constructor(
    private readonly scene: Scene,
    private readonly range: () => number,
    private readonly filter: (mesh: AbstractMesh) => boolean,
  ) {
    this.still = new StillView(scene);
    const begin = scene.onBeforeActiveMeshesEvaluationObservable.add(() => {
      this.evaluating = true;
    });
    const end = scene.onAfterActiveMeshesEvaluationObservable.add(() => {
      this.evaluating = false;
    });
    const added = scene.onNewMeshAddedObservable.add((mesh) => this.meet(mesh));
    const removed = scene.onMeshRemovedObservable.add((mesh) => this.forget(mesh));
    for (const mesh of scene.meshes) this.meet(mesh);
    this.hooks = [begin, end, added, removed].map((hook) => () => hook.remove());
    scene.getActiveMeshCandidates = () => this.candidates();
  }

  info(): { still: number; candidates: number; all: number } {
    return {
      still: this.grids.reduce((sum, { grid }) => sum + grid.size, 0),
      candidates: this.still.size + this.fine.length || this.coarse.length,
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
    if (this.fresh.length > 0) this.sortIn();
    const moved = (x - this.lastX) ** 2 + (z - this.lastZ) ** 2 > CULL_GRID.step ** 2;
    if (moved || range !== this.lastRange) this.chooseCells(x, z, range);
    const isNew = this.stale;
    if (isNew) this.collectCoarse();

    if (!this.evaluating || !scene.frustumPlanes?.length) return this.coarse;
    if (isNew || this.still.hasMoved(camera)) this.chooseStill(camera);
    this.still.show(camera);
    this.showChanging();
    return this.fine;
  }

  private chooseStill(camera: Camera): void {
    const { still, loose, changing, cells } = this;
    const { planes } = still;
    still.choose(camera);
    changing.length = 0;
    for (let i = 0; i < loose.length; i++) {
      const mesh = loose.data[i]!;
      if (this.isLasting(mesh)) still.add(mesh, camera);
      else changing.data[changing.length++] = mesh;
    }
    changing.trim();
    for (let i = 0; i < cells.length; i++) {
      const cell = cells[i]!;
      if (!this.inFrustum(cell, planes)) continue;
      for (let k = 0; k < cell.meshes.length; k++) {
        const mesh = cell.meshes[k]!;
        if (isInView(mesh, planes)) still.add(mesh, camera);
      }
    }
    still.trim();
  }

  /** Whether the mesh never changes its place or looks. For ground, plants and houses, the frozen material tells it. */
  private isLasting(mesh: AbstractMesh): boolean {
    return standsStill(mesh) && (this.filter(mesh) || mesh.material?.isFrozen === true);
  }

  /** Skips hidden meshes: figures that a crowd draws, and hundreds pooled for effects. */
  private showChanging(): void {
    const { fine, changing } = this;
    const planes = this.scene.frustumPlanes;
    fine.length = 0;
    for (let i = 0; i < changing.length; i++) {
      const mesh = changing.data[i]!;
      if (!mesh.isVisible || !mesh.isEnabled()) continue;
      // All other meshes may still be moved by the engine before it tests them itself.
      const stays = mesh.isWorldMatrixFrozen && !mesh.alwaysSelectAsActiveMesh && !mesh.infiniteDistance;
      if (!stays || isInView(mesh, planes)) fine.data[fine.length++] = mesh;
    }
    fine.trim();
  }

  private inFrustum({ x, z, pad }: Cell, planes: readonly Plane[]): boolean {
    const side = CULL_GRID.cell + pad;
    return !boxOutsideFrustum(planes, x - pad, this.bottom, z - pad, x + side, this.top, z + side);
  }

  private chooseCells(x: number, z: number, range: number): void {
    this.cells.length = 0;
    for (const { grid, widest } of this.grids) {
      this.widest = widest;
      grid.visit(x, z, range + CULL_GRID.step + widest, this.addCell);
    }
    this.lastX = x;
    this.lastZ = z;
    this.lastRange = range;
    this.stale = true;
  }

  private collectCoarse(): void {
    this.stale = false;
    this.coarse.length = 0;
    this.coarse.addAll(this.loose.data, this.loose.length);
    for (const { meshes } of this.cells) this.coarse.addAll(meshes);
    this.coarse.trim();
  }

  /** Effects and monsters come and go all the time, so only new meshes are sorted. */
  private sortIn(): void {
    this.stale = true;
    for (let i = 0; i < this.fresh.length; i++) {
      const mesh = this.fresh.data[i]!;
      if (mesh.getTotalVertices() === 0 && mesh.getChildren().length > 0) continue; // the root of a model file
      if (mesh.layerMask === 0) continue; // not for cameras: it only throws a shadow, or something else draws it
      if (this.addToGrid(mesh)) this.lastX = Number.POSITIVE_INFINITY;
      else this.loose.data[this.loose.length++] = mesh;
    }
    this.fresh.length = 0;
    this.fresh.trim();
  }

  /** The engine reports new meshes late: they may be known by then, or disposed. */
  private meet(mesh: AbstractMesh): void {
    if (mesh.isDisposed() || this.known.has(mesh)) return;
    this.known.add(mesh);
    this.fresh.data[this.fresh.length++] = mesh;
  }

  private forget(mesh: AbstractMesh): void {
    if (!this.known.delete(mesh)) return;
    this.stale = true;
    for (const { grid } of this.grids) if (grid.remove(mesh)) this.lastX = Number.POSITIVE_INFINITY;
    this.loose.remove(mesh);
    this.fresh.remove(mesh);
  }

  private addToGrid(mesh: AbstractMesh): boolean {
    if (!(mesh instanceof InstancedMesh) || !standsStill(mesh) || !this.filter(mesh)) return false;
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
    this.cells.push({ meshes, x: column * CULL_GRID.cell, z: row * CULL_GRID.cell, pad: this.widest });
  };
}

function standsStill(mesh: AbstractMesh): boolean {
  const { isWorldMatrixFrozen, skeleton, parent, infiniteDistance, alwaysSelectAsActiveMesh } = mesh;
  return isWorldMatrixFrozen && !skeleton && !parent && !infiniteDistance && !alwaysSelectAsActiveMesh;
}

/** Testing the bounding sphere costs far less than the engine's own evaluation of a mesh. */
function isInView(mesh: AbstractMesh, planes: readonly Plane[]): boolean {
  const { centerWorld, radiusWorld } = mesh.getBoundingInfo().boundingSphere;
  return !outsideFrustum(planes, centerWorld.x, centerWorld.y, centerWorld.z, radiusWorld);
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
  for (let i = 0; i < planes.length; i++) {
    const { normal, d } = planes[i]!;
    const x = normal.x >= 0 ? maxX : minX;
    const y = normal.y >= 0 ? maxY : minY;
    const z = normal.z >= 0 ? maxZ : minZ;
    if (normal.x * x + normal.y * y + normal.z * z + d < 0) return true;
  }
  return false;
}
