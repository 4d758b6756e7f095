/** Reads a model file into triangles in space, posed by a clip if one is given, and the pictures that lie on them. */

import {
  type Animation,
  type Document,
  Logger,
  type Material,
  type mat4,
  type Node,
  NodeIO,
  type Texture,
  Verbosity,
} from "@gltf-transform/core";
import { EXTTextureWebP, KHRMeshQuantization, KHRTextureTransform } from "@gltf-transform/extensions";
import sharp from "sharp";

export interface Picture {
  width: number;
  height: number;
  /** Four bytes a texel. */
  data: Uint8Array;
}

export interface Surface {
  positions: Float32Array;
  normals: Float32Array;
  uvs: Float32Array;
  indices: ArrayLike<number>;
  colour: Picture | null;
  tint: readonly number[];
  relief: Picture | null;
  /** Occlusion, roughness, metal. */
  finish: Picture | null;
  metal: number;
  glow: Picture | null;
  cutOff: number;
}

export interface ClipMoment {
  document: Document;
  name: string;
  /** Share of the clip, 0 to 1. */
  at: number;
}

/** With the extensions that the game reads: a model that requires another one fails with its name. */
export const modelFiles = new NodeIO()
  .registerExtensions([EXTTextureWebP, KHRMeshQuantization, KHRTextureTransform])
  .setLogger(new Logger(Verbosity.ERROR)); // its warnings don't say which file they mean

export async function surfacesOf(document: Document, moment?: ClipMoment): Promise<Surface[]> {
  if (moment) pose(document, moment);
  const pictures = new Map<Texture, Promise<Picture>>();
  const picture = (texture: Texture | null): Promise<Picture> | null => {
    if (!texture) return null;
    const known = pictures.get(texture) ?? decode(texture.getImage()!);
    pictures.set(texture, known);
    return known;
  };
  const surfaces: Surface[] = [];
  for (const node of document.getRoot().listNodes()) {
    for (const primitive of node.getMesh()?.listPrimitives() ?? []) {
      const { positions, normals } = placed(node, primitive);
      const material = primitive.getMaterial() ?? document.createMaterial();
      const uvs = primitive.getAttribute("TEXCOORD_0");
      surfaces.push({
        positions,
        normals,
        uvs: uvs ? floats(uvs) : new Float32Array((positions.length / 3) * 2),
        indices: primitive.getIndices()!.getArray()!,
        colour: await picture(material.getBaseColorTexture()),
        tint: material.getBaseColorFactor(),
        relief: await picture(material.getNormalTexture()),
        finish: await picture(material.getMetallicRoughnessTexture()),
        metal: material.getMetallicFactor(),
        glow: material.getEmissiveFactor().some(Boolean) ? await picture(material.getEmissiveTexture()) : null,
        cutOff: cutOffOf(material),
      });
    }
  }
  return surfaces;
}

const cutOffOf = (material: Material): number => (material.getAlphaMode() === "MASK" ? material.getAlphaCutoff() : 0);

async function decode(image: Uint8Array): Promise<Picture> {
  const { data, info } = await sharp(image).ensureAlpha().raw().toBuffer({ resolveWithObject: true });
  return { data, width: info.width, height: info.height };
}

type Accessor = NonNullable<ReturnType<ReturnType<Document["getRoot"]>["listAccessors"]>[number]>;
type Primitive = ReturnType<ReturnType<Document["getRoot"]>["listMeshes"]>[number] extends {
  listPrimitives(): (infer P)[];
}
  ? P
  : never;

function floats(accessor: Accessor): Float32Array {
  const size = accessor.getElementSize();
  const list = new Float32Array(accessor.getCount() * size);
  const element: number[] = [];
  for (let i = 0; i < accessor.getCount(); i++) list.set(accessor.getElement(i, element), i * size);
  return list;
}

function pose(document: Document, { document: source, name, at }: ClipMoment): void {
  const clip = source
    .getRoot()
    .listAnimations()
    .find((animation) => animation.getName() === name);
  if (!clip) throw new Error(`There is no clip "${name}".`);
  const nodes = new Map(
    document
      .getRoot()
      .listNodes()
      .map((node) => [node.getName(), node]),
  );
  const seconds = lengthOf(clip);
  for (const channel of clip.listChannels()) {
    const node = nodes.get(channel.getTargetNode()!.getName());
    const sampler = channel.getSampler()!;
    const times = sampler.getInput()!.getArray()!;
    const output = sampler.getOutput()!;
    const next = Math.max(
      1,
      [...times].findIndex((time) => time >= at * seconds),
    );
    const share = times.length > 1 ? (at * seconds - times[next - 1]!) / (times[next]! - times[next - 1]!) : 0;
    const before = output.getElement(next - 1, []);
    const after = output.getElement(Math.min(next, times.length - 1), []);
    const value = before.map((v, i) => v + (after[i]! - v) * share);
    if (channel.getTargetPath() === "rotation") {
      const length = Math.hypot(...value);
      node?.setRotation(value.map((v) => v / length) as [number, number, number, number]);
    } else if (source === document) node?.setTranslation(value as [number, number, number]);
    else if (node) {
      // scales the path of the hips, because the clip may be another body's
      const scale = Math.hypot(...node.getTranslation()) / Math.hypot(...channel.getTargetNode()!.getTranslation());
      node.setTranslation(value.map((v) => v * scale) as [number, number, number]);
    }
  }
}

export const lengthOf = (clip: Animation): number =>
  Math.max(...clip.listSamplers().map((sampler) => sampler.getInput()!.getMax([])[0]!));

function placed(node: Node, primitive: Primitive): { positions: Float32Array; normals: Float32Array } {
  const positions = floats(primitive.getAttribute("POSITION")!);
  const normals = floats(primitive.getAttribute("NORMAL")!);
  const skin = node.getSkin();
  if (!skin) {
    const world = node.getWorldMatrix();
    for (let v = 0; v < positions.length; v += 3) moveBy([[world, 1]], positions, normals, v);
    return { positions, normals };
  }
  const binds = skin.getInverseBindMatrices()!;
  const bones = skin.listJoints().map((joint, i) => product(joint.getWorldMatrix(), binds.getElement(i, [])));
  const joints = floats(primitive.getAttribute("JOINTS_0")!);
  const weights = floats(primitive.getAttribute("WEIGHTS_0")!);
  for (let v = 0; v < positions.length; v += 3) {
    const first = (v / 3) * 4;
    const carriers = [0, 1, 2, 3].map((k) => [bones[joints[first + k]!]!, weights[first + k]!] as const);
    moveBy(carriers, positions, normals, v);
  }
  return { positions, normals };
}

function moveBy(
  carriers: readonly (readonly [matrix: readonly number[], share: number])[],
  positions: Float32Array,
  normals: Float32Array,
  v: number,
): void {
  const [x, y, z] = [positions[v]!, positions[v + 1]!, positions[v + 2]!];
  const [a, b, c] = [normals[v]!, normals[v + 1]!, normals[v + 2]!];
  for (let k = 0; k < 3; k++) {
    let place = 0;
    let way = 0;
    for (const [m, share] of carriers) {
      place += share * (m[k]! * x + m[4 + k]! * y + m[8 + k]! * z + m[12 + k]!);
      way += share * (m[k]! * a + m[4 + k]! * b + m[8 + k]! * c);
    }
    positions[v + k] = place;
    normals[v + k] = way;
  }
}

function product(a: mat4, b: readonly number[]): number[] {
  return Array.from({ length: 16 }, (_, i) => {
    const [row, column] = [i % 4, i - (i % 4)];
    return (
      a[row]! * b[column]! + a[4 + row]! * b[column + 1]! + a[8 + row]! * b[column + 2]! + a[12 + row]! * b[column + 3]!
    );
  });
}
