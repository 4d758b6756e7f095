/** Looks into a model as the game will: is everything there that it asks for, and where it looks for it? */

import { readFileSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { Accessor, Document } from "@gltf-transform/core";
import { validateBytes } from "gltf-validator";
import { BUILTIN_WEAPON_PATTERN } from "#entities/avatar/held-items";
import { CLIP_FALLBACKS, findClip, withoutArmature } from "#entities/models/clip-names";
import { CLIP_FILES } from "#entities/models/model-catalogue";
import { KNUCKLES } from "../bodies/human";
import type { Vec3 } from "../kit/vector";
import { modelFiles, surfacesOf } from "../software-renderer/model-surface";
import { boxOf } from "../software-renderer/render";
import { readPicture } from "./read-picture";
import type { ModelNeeds } from "./wanted";

/** Older models may have their colours only in this extension, which the game doesn't read. */
const OLD_COLOURS = "KHR_materials_pbrSpecularGlossiness";
/** Names that are listed where everything is missing. */
const NAMED = 3;
/** Metres by which a body may be too tall, or stand in the ground. */
const UNNOTICED = 0.05;
/** The node from which the game finds a rider's seat: how it stands and lies at rest. */
const SEAT = { node: "Bip003-Spine1", at: [-0.0291, 1.226, -0.0467], turn: [Math.SQRT1_2, 0, Math.SQRT1_2, 0] };

/** Lists each kind of fault once: some models repeat it at every vertex. */
export async function validityFaults(path: string): Promise<string[]> {
  const { issues } = await validateBytes(new Uint8Array(readFileSync(path)), {
    maxIssues: 0,
    // The game finds the root of a skeleton by itself, and some programs name another one.
    ignoredIssues: ["SKIN_SKELETON_INVALID"],
    externalResourceFunction: async (uri) =>
      new Uint8Array(await readFile(join(dirname(path), decodeURIComponent(uri)))),
  });
  const kinds = new Map<string, string[]>();
  for (const { code, severity, message } of issues.messages)
    if (severity === 0) kinds.set(code, [...(kinds.get(code) ?? []), message]);
  return Array.from(
    kinds,
    ([code, [first, ...others]]) => `${code} ${first}${others.length ? `, ${others.length} more` : ""}`,
  );
}

export async function modelFaults(path: string, needs: ModelNeeds): Promise<string[]> {
  const text = await modelFiles.readAsJSON(path);
  const document = await modelFiles.readJSON(text);
  const root = document.getRoot();
  const names = (list: readonly { getName(): string }[]) => new Set(list.map((one) => one.getName()));
  const clips = names(root.listAnimations());
  const clipNames = new Set([...clips].flatMap((clip) => [clip, withoutArmature(clip)]));
  const acts = new Map(needs.fights ? Object.entries(CLIP_FALLBACKS) : []);
  const nodes = names(root.listNodes());
  const materials = names(root.listMaterials());
  const faults = [
    ...missing("clips for", [...acts.keys()], (act) => Boolean(findClip(acts.get(act)!, clips))),
    ...missing("clips", needs.clips, (clip) => clipNames.has(clip)),
    ...missing("nodes", needs.nodes, (node) => nodes.has(node)),
    ...missing("materials", needs.materials, (material) => materials.has(material)),
  ];
  const expect = (holds: boolean, fault: string) => {
    if (!holds) faults.push(fault);
  };
  const isColourless = text.json.materials?.some(
    ({ extensions = {}, pbrMetallicRoughness = {} }) =>
      OLD_COLOURS in extensions && !pbrMetallicRoughness.baseColorTexture,
  );
  expect(!isColourless, `has its colours only in ${OLD_COLOURS}`);
  const nodeNames = root.listNodes().map((node) => node.getName());
  const moved = root.listAnimations().flatMap((clip) => clip.listChannels().map((channel) => channel.getTargetNode()));
  const bones = new Set(
    [...root.listSkins().flatMap((skin) => skin.listJoints()), ...moved].map((bone) => bone?.getName()),
  );
  const shared = nodeNames.find((name, k) => bones.has(name) && nodeNames.indexOf(name) !== k);
  expect(shared === undefined, `clips can't tell two nodes named "${shared}" apart`);
  const isBare = [...CLIP_FILES.values()].some((file) => path.endsWith(file));
  expect(isBare || root.listMeshes().length > 0, "has nothing that could be seen");
  for (const mesh of needs.levels ? root.listMeshes() : [])
    expect(mesh.listPrimitives().length === 1, `${mesh.getName()} has more than one part`);
  const bodies = root.listNodes().filter((node) => node.getSkin());
  if (bodies.length)
    expect(!bodies.every((node) => BUILTIN_WEAPON_PATTERN.test(node.getName())), "all of it would count as a weapon");
  const reading = root.listTextures().map((texture) =>
    readPicture(texture.getImage()!).catch(({ message }: Error) => {
      faults.push(`its picture ${texture.getURI() || texture.getName()} cannot be read: ${message}`);
    }),
  );
  await Promise.all(reading);
  if (needs.glows)
    expect(
      root.listMaterials().some((material) => material.getEmissiveTexture()),
      "nothing on it glows",
    );

  for (const side of needs.fists?.filter((one) => nodes.has(handOf(one))) ?? [])
    expect(closingPoints(document, side) > 40, `hand ${side} has no fingers that could close`);
  if (needs.seat) {
    const node = root.listNodes().find((one) => one.getName() === SEAT.node);
    const off = (now: readonly number[] = [], wanted: readonly number[]) =>
      Math.hypot(...wanted.map((value, k) => value - (now[k] ?? 0)));
    expect(off(node?.getWorldTranslation(), SEAT.at) < 0.005, "the rider's seat is not where it should be");
    expect(off(node?.getWorldRotation(), SEAT.turn) < 0.01, "the rider's seat is turned");
  }
  const boxes = await restBoxes(document);
  const { low, high } = boxes.find((box) => Math.abs(box.high[1] - (needs.height ?? 0)) < UNNOTICED) ?? boxes[0]!;
  if (needs.height) {
    expect(
      Math.abs(high[1] - needs.height) < UNNOTICED,
      `is ${high[1].toFixed(2)} m tall instead of ${needs.height.toFixed(2)}`,
    );
    expect(Math.abs(low[1]) < UNNOTICED, `its lowest point is at ${low[1].toFixed(2)} m`);
  }
  for (const [k, extent] of (needs.extents ?? []).entries())
    expect(
      Math.abs(high[k]! - low[k]! - extent) < 0.01,
      `is ${(high[k]! - low[k]!).toFixed(3)} m along ${"xyz"[k]} instead of ${extent}`,
    );
  if (needs.stands) expect(Math.abs(low[1]) < 0.16, `its lowest point is at ${low[1].toFixed(3)} m`);
  return faults;
}

/** All in one line: a model that uses other names lacks dozens. */
function missing(kind: string, wanted: readonly string[] = [], isThere: (name: string) => boolean): string[] {
  const absent = wanted.filter((name) => !isThere(name));
  if (absent.length === 0) return [];
  const isAll = absent.length === wanted.length && absent.length > NAMED;
  return [isAll ? `none of the ${kind} ${absent.slice(0, NAMED).join(", ")} …` : `no ${kind} ${absent.join(", ")}`];
}

/**
 * The model's extents as its bones pose it, and as its vertices are stored: some bodies rest in a pose, others are
 * stored in another size. Changes the model.
 */
async function restBoxes(document: Document): Promise<{ low: Vec3; high: Vec3 }[]> {
  const parts = document
    .getRoot()
    .listMeshes()
    .flatMap((mesh) => mesh.listPrimitives());
  for (const part of parts) {
    const points = part.getAttribute("POSITION");
    part.setMaterial(null).setAttribute("NORMAL", points).setAttribute("TEXCOORD_0", null).setIndices(points);
  }
  const posed = boxOf(await surfacesOf(document));
  for (const node of document.getRoot().listNodes())
    if (node.getSkin()) node.setSkin(null).setMatrix([1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1]);
  return [posed, boxOf(await surfacesOf(document))];
}

const handOf = (side: "r" | "l") => `hand_${side}`;

/** Counts the vertices of the hand beyond the knuckles: the game bends them round a handle. */
function closingPoints(document: Document, side: "r" | "l"): number {
  let found = 0;
  for (const node of document.getRoot().listNodes()) {
    const skin = node.getSkin();
    const hand = skin?.listJoints().findIndex((joint) => joint.getName() === handOf(side)) ?? -1;
    if (hand < 0) continue;
    const bind = skin!.getInverseBindMatrices()!.getElement(hand, []);
    for (const part of node.getMesh()?.listPrimitives() ?? []) {
      const read = (name: string): Accessor => part.getAttribute(name)!;
      const [positions, joints, weights] = [read("POSITION"), read("JOINTS_0"), read("WEIGHTS_0")];
      for (let v = 0; v < positions.getCount(); v++) {
        const shares = weights.getElement(v, []);
        const share = joints.getElement(v, []).reduce((sum, joint, k) => sum + (joint === hand ? shares[k]! : 0), 0);
        const [x = 0, y = 0, z = 0] = positions.getElement(v, []);
        const along = Math.abs(bind[0]! * x + bind[4]! * y + bind[8]! * z + bind[12]!);
        if (share >= 0.5 && along > KNUCKLES) found++;
      }
    }
  }
  return found;
}
