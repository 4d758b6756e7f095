/** Looks into a model as the game will: is everything there that it asks for, and where it looks for it? */

import type { Accessor, Document } from "@gltf-transform/core";
import { validateBytes } from "gltf-validator";
import { KNUCKLES } from "../bodies/human";
import type { Vec3 } from "../kit/vector";
import { openModel } from "../software-renderer/model-surface";
import { boxOf } from "../software-renderer/render";
import type { ModelNeeds } from "./wanted";

/** The engine derives tangents from the texture coordinates, as the painter did: a warning that saves much room. */
const TANGENTS = "MESH_PRIMITIVE_GENERATED_TANGENT_SPACE";
/** The node from which the game finds a rider's seat: how it stands and lies at rest. */
const SEAT = { node: "Bip003-Spine1", at: [-0.0291, 1.226, -0.0467], turn: [Math.SQRT1_2, 0, Math.SQRT1_2, 0] };

export async function validityFaults(bytes: Uint8Array): Promise<string[]> {
  const { issues } = await validateBytes(bytes);
  return issues.messages
    .filter(({ severity, code }) => severity < 2 && code !== TANGENTS)
    .map(({ code, message }) => `${code} ${message}`);
}

export async function modelFaults(bytes: Uint8Array, needs: ModelNeeds): Promise<string[]> {
  const document = await openModel(bytes);
  const root = document.getRoot();
  const names = (list: readonly { getName(): string }[]) => new Set(list.map((one) => one.getName()));
  const missing = (kind: string, wanted: readonly string[] = [], there: ReadonlySet<string>) =>
    wanted.filter((name) => !there.has(name)).map((name) => `no ${kind} ${name}`);
  const faults = [
    ...missing("clip", needs.clips, names(root.listAnimations())),
    ...missing("node", needs.nodes, names(root.listNodes())),
    ...missing("material", needs.materials, names(root.listMaterials())),
  ];
  const expect = (holds: boolean, fault: string) => {
    if (!holds) faults.push(fault);
  };
  const nodeNames = root.listNodes().map((node) => node.getName());
  expect(new Set(nodeNames).size === nodeNames.length, "two nodes have the same name");
  for (const mesh of root.listMeshes())
    expect(mesh.listPrimitives().length === 1, `${mesh.getName()} has more than one part`);
  if (root.listSkins().length)
    expect(!nodeNames.some((name) => /sword|knife|dagger|blade|axe/i.test(name)), "a mesh would count as a weapon");
  if (needs.glows)
    expect(
      root.listMaterials().some((material) => material.getEmissiveTexture()),
      "nothing on it glows",
    );

  const { low, high } = restBox(document);
  if (needs.height) {
    expect(Math.abs(high[1] - needs.height) < 0.004, `${high[1].toFixed(3)} m tall`);
    expect(Math.abs(low[1]) < 0.02, `its lowest point is at ${low[1].toFixed(3)} m`);
  }
  for (const [k, extent] of (needs.extents ?? []).entries())
    expect(Math.abs(high[k]! - low[k]! - extent) < 0.01, `${(high[k]! - low[k]!).toFixed(3)} m along ${"xyz"[k]}`);
  if (needs.stands) expect(Math.abs(low[1]) < 0.16, `its lowest point is at ${low[1].toFixed(3)} m`);
  for (const side of needs.fists ?? [])
    expect(closingPoints(document, side) > 40, `hand ${side} has no fingers that could close`);
  if (needs.seat) {
    const node = root.listNodes().find((one) => one.getName() === SEAT.node);
    const off = (now: readonly number[] = [], wanted: readonly number[]) =>
      Math.hypot(...wanted.map((value, k) => value - (now[k] ?? 0)));
    expect(off(node?.getWorldTranslation(), SEAT.at) < 0.005, "the rider's seat is not where it should be");
    expect(off(node?.getWorldRotation(), SEAT.turn) < 0.01, "the rider's seat is turned");
  }
  return faults;
}

/** Skins are measured as they are stored, like the game does. */
function restBox(document: Document): { low: Vec3; high: Vec3 } {
  const root = document.getRoot();
  const surfaces = root.listNodes().flatMap((node) => {
    const skinned = node.getSkin() !== null;
    return (node.getMesh()?.listPrimitives() ?? []).map((primitive) => {
      const from = primitive.getAttribute("POSITION")!;
      const matrix = skinned ? null : node.getWorldMatrix();
      const positions = new Float32Array(from.getCount() * 3);
      const point: number[] = [];
      for (let v = 0; v < from.getCount(); v++) {
        from.getElement(v, point);
        for (let k = 0; k < 3; k++)
          positions[v * 3 + k] = matrix
            ? matrix[k]! * point[0]! + matrix[4 + k]! * point[1]! + matrix[8 + k]! * point[2]! + matrix[12 + k]!
            : point[k]!;
      }
      return { positions };
    });
  });
  return boxOf(surfaces);
}

/** Points beyond the knuckles that the hand's bone carries: the game winds them round a handle. */
function closingPoints(document: Document, side: "r" | "l"): number {
  const skin = document.getRoot().listSkins()[0];
  const primitive = document.getRoot().listMeshes()[0]?.listPrimitives()[0];
  if (!skin || !primitive) return 0;
  const hand = skin.listJoints().findIndex((node) => node.getName() === `hand_${side}`);
  const bind = skin.getInverseBindMatrices()!.getElement(hand, []);
  const read = (name: string): Accessor => primitive.getAttribute(name)!;
  const [positions, joints, weights] = [read("POSITION"), read("JOINTS_0"), read("WEIGHTS_0")];
  let found = 0;
  for (let v = 0; v < positions.getCount(); v++) {
    const shares = weights.getElement(v, []);
    const share = joints.getElement(v, []).reduce((sum, joint, k) => sum + (joint === hand ? shares[k]! : 0), 0);
    const [x = 0, y = 0, z = 0] = positions.getElement(v, []);
    const along = Math.abs(bind[0]! * x + bind[4]! * y + bind[8]! * z + bind[12]!);
    if (share >= 0.5 && along > KNUCKLES) found++;
  }
  return found;
}
