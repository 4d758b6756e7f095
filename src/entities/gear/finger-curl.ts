/**
 * Closes the open hands of the player models around a weapon's handle: the vertices of the fingers are bent around a
 * vertical axis through the knuckles. Bodies share their geometry, so each model is bent only once.
 */
import { VertexBuffer } from "@babylonjs/core/Buffers/buffer";
import { Matrix, Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Geometry } from "@babylonjs/core/Meshes/geometry";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { freeVertices } from "#world/scene/free-cpu-geometry";
import { type Hand, type HandEntry, handOffset } from "./weapon-grips";

const HANDS: readonly Hand[] = ["r", "l"];
/** A vertex belongs to the hand if the hand bone has at least this weight. */
const HAND_WEIGHT = 0.5;

const bent = new WeakSet<Geometry>();

export function hasHandsToFit(body: string): boolean {
  return HANDS.some((hand) => handOffset(body, hand));
}

/** Call it after the hand slots have their final size. */
export function fitHands(body: string, root: TransformNode, meshes: readonly AbstractMesh[]): void {
  const entries = HANDS.flatMap((hand) => {
    const entry = handOffset(body, hand);
    return entry ? [{ hand, entry }] : [];
  });
  const fitted: AbstractMesh[] = [];
  for (const mesh of meshes) {
    const geometry = mesh instanceof Mesh ? mesh.geometry : null;
    if (entries.length === 0 || !geometry || !mesh.skeleton || bent.has(geometry)) continue;
    bent.add(geometry);
    const positions = new Float32Array(mesh.getVerticesData(VertexBuffer.PositionKind)!);
    const known = mesh.getVerticesData(VertexBuffer.NormalKind);
    const normals = known && new Float32Array(known);
    for (const { hand, entry } of entries) bendHand(mesh, root, hand, entry, positions, normals);
    geometry.setVerticesData(VertexBuffer.PositionKind, positions, false);
    if (normals) geometry.setVerticesData(VertexBuffer.NormalKind, normals, false);
    fitted.push(mesh);
  }
  fitted.forEach(freeVertices); // at the end, because parts of a body may share their vertices
}

/**
 * Bends the fingers, in the space of the hand. Heights don't change. For each `radius` of distance from the knuckles, a
 * vertex is rotated by one radian, up to `angle`; the rest of the finger stays straight.
 */
export function curlFingers(
  positions: Float32Array,
  normals: Float32Array | null,
  entry: HandEntry,
  accepts: (vertex: number) => boolean,
): number {
  const turn = (entry.turn * Math.PI) / 180;
  const largest = (entry.angle * Math.PI) / 180;
  const c = Math.cos(turn);
  const s = Math.sin(turn);
  const { back, radius } = entry;
  const [px, , pz] = entry.pos;
  let bent = 0;

  for (let vertex = 0; vertex < positions.length / 3; vertex++) {
    if (!accepts(vertex)) continue;
    const at = vertex * 3;
    const u = positions[at]! - px;
    const w = positions[at + 2]! - pz;
    const along = u * c - w * s;
    if (along <= 0) continue;
    bent++;

    const across = (u * s + w * c) * back;
    const bend = Math.min(along / radius, largest);
    const sin = Math.sin(bend);
    const cos = Math.cos(bend);
    const straight = along - bend * radius;
    const newAlong = across * sin + straight * cos;
    const newAcross = (across * cos - straight * sin) * back;
    positions[at] = px + newAlong * c + newAcross * s;
    positions[at + 2] = pz - newAlong * s + newAcross * c;

    if (!normals) continue;
    const nx = normals[at]!;
    const nz = normals[at + 2]!;
    const normalAlong = nx * c - nz * s;
    const normalAcross = (nx * s + nz * c) * back;
    const turnedAlong = normalAlong * cos + normalAcross * sin;
    const turnedAcross = (normalAcross * cos - normalAlong * sin) * back;
    normals[at] = turnedAlong * c + turnedAcross * s;
    normals[at + 2] = -turnedAlong * s + turnedAcross * c;
  }
  return bent;
}

function bendHand(
  mesh: AbstractMesh,
  root: TransformNode,
  hand: Hand,
  entry: HandEntry,
  positions: Float32Array,
  normals: Float32Array | null,
): void {
  const indices = mesh.getVerticesData(VertexBuffer.MatricesIndicesKind);
  const weights = mesh.getVerticesData(VertexBuffer.MatricesWeightsKind);
  const bone = mesh.skeleton?.bones.find((candidate) => candidate.name === `hand_${hand}`);
  const [slot] = root.getChildTransformNodes(false, (node) => node.name === `handslot.${hand}`);
  if (!indices || !weights || !bone || !slot) return;

  const boneIndex = bone.getIndex();
  const inHand = new Float32Array(positions.length / 3);
  for (let i = 0; i < indices.length; i++) if (indices[i] === boneIndex) inHand[i >> 2]! += weights[i]!;
  const accepts = (vertex: number): boolean => inHand[vertex]! >= HAND_WEIGHT;

  const rotation = slot.rotationQuaternion ?? Quaternion.FromEulerVector(slot.rotation);
  const fromSlot = Matrix.Compose(slot.scaling, rotation, slot.position);
  const toHand = bone.getAbsoluteInverseBindMatrix().multiply(Matrix.Invert(fromSlot));
  const fromHand = Matrix.Invert(toHand);

  transformSelected(positions, normals, toHand, accepts);
  curlFingers(positions, normals, entry, accepts);
  transformSelected(positions, normals, fromHand, accepts);
}

function transformSelected(
  positions: Float32Array,
  normals: Float32Array | null,
  matrix: Matrix,
  accepts: (vertex: number) => boolean,
): void {
  const point = new Vector3();
  for (let vertex = 0; vertex < positions.length / 3; vertex++) {
    if (!accepts(vertex)) continue;
    const at = vertex * 3;
    Vector3.TransformCoordinatesFromFloatsToRef(positions[at]!, positions[at + 1]!, positions[at + 2]!, matrix, point);
    point.toArray(positions, at);
    if (!normals) continue;
    Vector3.TransformNormalFromFloatsToRef(normals[at]!, normals[at + 1]!, normals[at + 2]!, matrix, point);
    point.normalize().toArray(normals, at);
  }
}
