/**
 * Most of what is in view never changes. The engine would ask each tree and each house in every frame where it stands,
 * how fine it has to be and whether the camera sees it. Here the answers hold until the camera has moved a little.
 * @engine Land is missing at the rim of the picture when this no longer fits.
 */
import type { Camera } from "@babylonjs/core/Cameras/camera";
import { Plane } from "@babylonjs/core/Maths/math.plane";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Scene } from "@babylonjs/core/scene";

/**
 * The view is chosen with a margin, so that the choice holds until the camera has moved that far: `metres` on all
 * sides, and `turn`, by which the sides open, as a share of the distance.
 */
const MARGIN = { metres: 0.5, turn: 0.02 };
/** Less than the margin, because a turn moves the corners of the view more than its middle. */
const LARGEST_TURN = 0.7 * MARGIN.turn;

/**
 * Meshes that the first frame may draw; each further frame may draw twice as many. A mesh is slow to draw for the first
 * time, and the loading screen hides these frames.
 */
const FIRST_MESHES = 20;

interface Seen {
  mesh: AbstractMesh;
  /** The mesh that is drawn in its place at this distance. */
  drawn: AbstractMesh;
}

/** Private fields of the engine, which it uses to choose the meshes of a frame. */
interface Instance {
  _currentLOD: AbstractMesh;
}
interface Evaluation {
  _activeMeshes: { push(mesh: AbstractMesh): void };
  _activeMesh(mesh: AbstractMesh, drawn: AbstractMesh): void;
}

export class StillView {
  /** Planes of the view with its margin. */
  readonly planes = Array.from({ length: 6 }, () => new Plane(0, 0, 0, 0));
  /** At the last choice: where the camera was, and which way its planes looked. */
  private readonly eye = new Vector3();
  private readonly normals = this.planes.map(() => new Vector3());
  private readonly seen: Seen[] = [];
  private count = 0;
  private most = FIRST_MESHES / 2;

  constructor(private readonly scene: Scene) {}

  get size(): number {
    return this.seen.length;
  }

  /** @frame Something else may have come into view. */
  hasMoved({ globalPosition }: Camera): boolean {
    const { eye, normals } = this;
    if (Vector3.DistanceSquared(globalPosition, eye) > MARGIN.metres ** 2) return true;
    const now = this.scene.frustumPlanes;
    for (let i = 0; i < normals.length; i++) {
      if (Vector3.DistanceSquared(now[i]!.normal, normals[i]!) > LARGEST_TURN ** 2) return true;
    }
    return false;
  }

  /** Begins a new choice. Then add all that stands still. */
  choose({ globalPosition }: Camera): void {
    const { planes, eye, normals } = this;
    const now = this.scene.frustumPlanes;
    const ahead = now[0]!.normal; // the near plane's normal
    this.count = 0;
    eye.copyFrom(globalPosition);
    for (const [i, { normal, d }] of now.entries()) {
      const plane = planes[i]!;
      const turn = i < 2 ? 0 : MARGIN.turn; // near and far have no side to open
      normals[i]!.copyFrom(normal);
      plane.normal.copyFrom(normal);
      ahead.scaleAndAddToRef(turn, plane.normal);
      plane.d = d - turn * Vector3.Dot(ahead, eye) + MARGIN.metres;
    }
  }

  add(mesh: AbstractMesh, camera: Camera): void {
    if (!mesh.isVisible || !mesh.isEnabled() || !mesh.isInFrustum(this.planes)) return;
    const drawn = mesh.getLOD(camera);
    if (!drawn) return;
    const { seen } = this;
    const next = seen[this.count];
    if (next) {
      next.mesh = mesh;
      next.drawn = drawn;
    } else seen.push({ mesh, drawn });
    this.count++;
  }

  /** Call it after all are added: the rest of the last choice would stay in memory. */
  trim(): void {
    this.seen.length = this.count;
  }

  /** @frame Does what the engine does with the meshes that it finds in view. */
  show(camera: Camera): void {
    const { scene, seen } = this;
    const renderId = scene.getRenderId();
    const evaluation = scene as unknown as Evaluation;
    this.most *= 2;
    const count = Math.min(seen.length, this.most);
    for (let i = 0; i < count; i++) {
      const { mesh, drawn } = seen[i]!;
      if (mesh.isAnInstance) (mesh as unknown as Instance)._currentLOD = drawn; // shadows may have set another one
      mesh._preActivate();
      evaluation._activeMeshes.push(mesh);
      camera._activeMeshes.push(mesh);
      if (drawn !== mesh) drawn._activate(renderId, false);
      if (mesh._activate(renderId, false)) {
        const shown = mesh._internalAbstractMeshDataInfo._actAsRegularMesh ? mesh : drawn;
        if (!mesh.isAnInstance) shown._internalAbstractMeshDataInfo._onlyForInstances = false;
        shown._internalAbstractMeshDataInfo._isActive = true;
        evaluation._activeMesh(mesh, shown);
      }
      mesh._postActivate();
    }
  }
}
