/** Guards at the gates of a town, and around a camp a thin line of light where the town begins. */

import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Quaternion } from "@babylonjs/core/Maths/math.vector";
import { CreateGround } from "@babylonjs/core/Meshes/Builders/groundBuilder";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import { groundDistance } from "#shared/ground-distance";
import type { GuardPost } from "#shared/layout/map-layout";
import { normRect, rectCentre } from "#shared/layout/zones";
import type { Rect } from "#shared/protocol/words";
import type { RoadSegment } from "#shared/terrain/town-roads";
import { groundHeight } from "#world/ground/ground-height";
import { mergeMeshes } from "#world/props/merge-meshes";
import type { ModelSource } from "#world/props/model-source";
import { cameraTarget } from "#world/scene/camera-target";

/** Metres. */
const GUARD_HEIGHT = 1.75;
const GUARD_HIDE_RANGE = 90;
const TOWN_EDGE_WIDTH = 0.22;
const TOWN_EDGE_LIFT = 0.05;
/**
 * The line on the ground around a town, in metres: rough length of its pieces, and the shortest stretch that is drawn.
 */
const TOWN_EDGE = { piece: 4, shortest: 0.5 };

interface Guard {
  root: TransformNode;
  phase: number;
  baseScale: number;
}

export class TownGuards {
  private readonly guards: Guard[] = [];

  /** `town`: only for camps, else null. `opening`: metres in the middle of each side. */
  constructor(scene: Scene, models: ModelSource, posts: readonly GuardPost[], town: Rect | null, opening: number) {
    for (const post of posts) this.place(models, post);
    if (town) buildLine(scene, town, opening);
    this.frame(scene);
    const [first] = this.guards; // its shader depends on its scaling, which is only now final
    for (const node of first ? [first.root, ...first.root.getChildTransformNodes(false)] : [])
      node.computeWorldMatrix(true);
    scene.onBeforeRenderObservable.add(() => this.frame(scene));
  }

  private place(models: ModelSource, { x, z, yaw }: GuardPost): void {
    const [first] = this.guards;
    const root = first ? standAlike(first.root) : models.character("npcGuard", GUARD_HEIGHT)?.root;
    if (!root) return;
    root.position.set(x, groundHeight(x, z), z);
    root.rotation.y = yaw;
    for (const mesh of root.getChildMeshes(false)) mesh.receiveShadows = false;
    this.guards.push({ root, phase: (x * 1.3 + z * 0.7) % 6.28, baseScale: root.scaling.y });
  }

  private frame(scene: Scene): void {
    const eye = cameraTarget(scene);
    const seconds = performance.now() / 1000;
    for (let k = 0; k < this.guards.length; k++) {
      const { root, phase, baseScale } = this.guards[k]!;
      const distance = eye ? groundDistance(root.position.x - eye.x, root.position.z - eye.z) : 0;
      const near = distance <= GUARD_HIDE_RANGE;
      if (root.isEnabled(false) !== near) root.setEnabled(near);
      if (near) root.scaling.y = baseScale * (1 + 0.006 * Math.sin(seconds * 1.6 + phase));
    }
  }
}

/** Another guard, made of instances of the first one's meshes, which move with the first one's bones. */
function standAlike(body: TransformNode): TransformNode {
  const root = new TransformNode(body.name, body.getScene());
  root.scaling.copyFrom(body.scaling);
  for (const node of [body, ...body.getChildTransformNodes(false)]) node.computeWorldMatrix(true);
  const toRoot = body.getWorldMatrix().clone().invert();
  for (const mesh of body.getChildMeshes(false)) {
    if (!(mesh instanceof Mesh) || mesh.getTotalVertices() === 0) continue;
    const { skeleton } = mesh;
    mesh.skeleton = null; // with bones, the engine would compute every moved vertex to measure the instance
    const part = mesh.createInstance(mesh.name);
    mesh.skeleton = skeleton;
    part.parent = root;
    part.rotationQuaternion = new Quaternion();
    mesh.getWorldMatrix().multiply(toRoot).decompose(part.scaling, part.rotationQuaternion, part.position);
  }
  return root;
}

function buildLine(scene: Scene, town: Rect, opening: number): void {
  const pieces = townEdge(town, opening).flatMap(({ ax, az, bx, bz }): Mesh[] => {
    const length = Math.abs(bx - ax) + Math.abs(bz - az);
    const count = Math.max(1, Math.round(length / TOWN_EDGE.piece));
    const [width, height] = az === bz ? [length / count, TOWN_EDGE_WIDTH] : [TOWN_EDGE_WIDTH, length / count];
    return Array.from({ length: count }, (_, k) => {
      const piece = CreateGround("town-edge", { width, height }, scene);
      const along = (k + 0.5) / count;
      const [x, z] = [ax + (bx - ax) * along, az + (bz - az) * along];
      piece.position.set(x, groundHeight(x, z) + TOWN_EDGE_LIFT, z);
      return piece;
    });
  });
  const line = mergeMeshes(pieces);
  if (!line) return;
  const material = new StandardMaterial("town-edge", scene);
  material.disableLighting = true;
  material.diffuseColor = material.specularColor = Color3.Black();
  material.emissiveColor = new Color3(0.95, 0.78, 0.38);
  material.alpha = 0.42;
  line.name = "town-edge";
  line.material = material;
  line.isPickable = false;
  line.freezeWorldMatrix();
}

/** The four sides with a gap in the middle of each. */
function townEdge(town: Rect, opening: number): RoadSegment[] {
  const { x1, z1, x2, z2 } = normRect(town);
  const { x: cx, z: cz } = rectCentre(town);
  const half = opening / 2;
  return [
    ...[z2, z1].flatMap((z) => [
      { ax: x1, az: z, bx: cx - half, bz: z },
      { ax: cx + half, az: z, bx: x2, bz: z },
    ]),
    ...[x1, x2].flatMap((x) => [
      { ax: x, az: z1, bx: x, bz: cz - half },
      { ax: x, az: cz + half, bx: x, bz: z2 },
    ]),
  ].filter(({ ax, az, bx, bz }) => bx - ax + bz - az >= TOWN_EDGE.shortest);
}
