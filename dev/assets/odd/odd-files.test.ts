import "#testing/models-from-disk"; // before whatever loads models
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { VertexBuffer } from "@babylonjs/core/Buffers/buffer";
import { GetFloatData } from "@babylonjs/core/Buffers/bufferUtils";
import type { DataBuffer } from "@babylonjs/core/Buffers/dataBuffer";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import type { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { Matrix, Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { Scene } from "@babylonjs/core/scene";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { BodySkin } from "#entities/models/body-skin";
import { ModelCache } from "#entities/models/model-cache";
import { MODEL_FILES } from "#entities/models/model-catalogue";
import { faultsIn } from "../inventory/faults";
import { surplusIn } from "../inventory/surplus";
import { FAULTY, makeOddFiles } from "./odd-files";

const folder = mkdtempSync(join(tmpdir(), "odd-"));
beforeAll(() => makeOddFiles("assets", folder));
afterAll(() => rmSync(folder, { recursive: true }));

/** Keeps what is sent to the GPU, because models have no copy of it. */
const onGpu = new WeakMap<DataBuffer, Float32Array>();
const { createVertexBuffer } = NullEngine.prototype;
vi.spyOn(NullEngine.prototype, "createVertexBuffer").mockImplementation(function (this: NullEngine, data) {
  const buffer = createVertexBuffer.call(this, data);
  onGpu.set(buffer, (data as Float32Array).slice());
  return buffer;
});

function numbersOf(buffer: VertexBuffer, count: number): ArrayLike<number> {
  const { type, byteOffset, byteStride, normalized } = buffer;
  return GetFloatData(
    onGpu.get(buffer.getBuffer()!)!,
    buffer.getSize(),
    type,
    byteOffset,
    byteStride,
    normalized,
    count,
  );
}

class Box {
  readonly low = [9e9, 9e9, 9e9];
  readonly high = [-9e9, -9e9, -9e9];
  add(...point: number[]): void {
    point.forEach((value, k) => {
      this.low[k] = Math.min(this.low[k]!, value);
      this.high[k] = Math.max(this.high[k]!, value);
    });
  }
}

/** Extents of a model in space and on its texture, worked out as the shaders do it. */
function drawn(root: TransformNode): { triangles: number; solid: boolean; places: number[]; picture: number[] } {
  const places = new Box();
  const picture = new Box();
  let triangles = 0;
  let solid = true;
  for (const mesh of root.getChildMeshes<Mesh>(false)) {
    const count = mesh.getTotalVertices();
    if (count === 0) continue;
    triangles += mesh.getTotalIndices() / 3;
    if (mesh.material!.needAlphaBlendingForMesh(mesh)) solid = false;
    const read = (kind: string) => numbersOf(mesh.getVertexBuffer(kind)!, count);
    for (const kind of mesh.getVerticesDataKinds())
      expect(Array.from(read(kind)).every(Number.isFinite), `${mesh.name}: ${kind}`).toBe(true);
    const world = mesh.computeWorldMatrix(true);
    mesh.skeleton?.prepare(true);
    const bones = mesh.skeleton?.getTransformMatrices(mesh);
    const [at, uv] = [read("position"), read("uv")];
    const [carriers, shares] = bones ? [read("matricesIndices"), read("matricesWeights")] : [[], []];
    const turn = (mesh.material as PBRMaterial).albedoTexture?.getTextureMatrix() ?? Matrix.Identity();
    for (let v = 0; v < count; v++) {
      const point = new Vector3(at[v * 3], at[v * 3 + 1], at[v * 3 + 2]);
      const moved = bones ? Vector3.Zero() : point;
      for (let k = 4 * v; bones && k < 4 * v + 4; k++) {
        const bone = Matrix.FromArray(bones, 16 * carriers[k]!);
        moved.addInPlace(Vector3.TransformCoordinates(point, bone).scaleInPlace(shares[k]!));
      }
      places.add(...Vector3.TransformCoordinates(moved, world).asArray());
      picture.add(
        ...Vector3.TransformCoordinates(new Vector3(uv[v * 2], uv[v * 2 + 1], 1), turn)
          .asArray()
          .slice(0, 2),
      );
    }
  }
  return {
    triangles,
    solid,
    places: [...places.low, ...places.high],
    picture: [...picture.low, ...picture.high].filter((v) => Math.abs(v) < 9e8),
  };
}

async function look(assets: string, key: string): Promise<ReturnType<typeof drawn>> {
  vi.stubEnv("ASSETS_DIR", assets);
  const models = new ModelCache(new Scene(new NullEngine()));
  if (MODEL_FILES.has(key)) {
    await models.ensureCharacter(key);
    const { root, meshes, anims } = models.character(key, 2)!;
    const body = new BodySkin(root, meshes, anims.values());
    body.hold([]);
    (anims.get("Death_A") ?? anims.get("Death"))?.hold(0.5);
    body.update(true, true, true);
    return drawn(root);
  }
  if (key.startsWith("ph/")) {
    await models.loadAll([], [key], () => {});
    return drawn(models.prop(key, 0, 0, 2)!);
  }
  await models.loadGear(key);
  return drawn(models.instantiateGear(key)!);
}

test.each([
  ["without indices", ["cHound", "ph/tree_oak", "lp-weapon-pack/sword_1.glb"]],
  ["without normals", ["mwLvl1", "ph/crate_a"]],
  ["with parts that share their vertices", ["maLvl1"]],
  ["with a place in a larger picture", ["mgLvl1", "ph/tree_fir_a"]],
  ["in bands of triangles", ["cLizard", "ph/crate_b"]],
  ["with edges and a camera", ["ph/lantern", "trevo-fantasy-weapons/knights_longsword.glb"]],
  ["with colours on its points", ["cScorpion"]],
  ["in centimetres", ["mxGoblin", "cSnake", "ph/barrel"]],
  ["with two skins", ["mwLvl10", "npcMerchant"]],
  ["with files beside it", ["torvex-adventurers-extra/weapons/shield_round.gltf"]],
])("a model %s looks like any other", async (_, keys) => {
  for (const key of keys) {
    const [plain, odd] = [await look("assets", key), await look(folder, key)];
    for (const fact of ["triangles", "solid"] as const) expect(odd[fact], `${key}: ${fact}`).toBe(plain[fact]);
    for (const corners of ["places", "picture"] as const)
      for (const [k, value] of plain[corners].entries())
        expect(odd[corners][k], `${key}: ${corners}`).toBeCloseTo(value, 2);
  }
});

test("a body of bones alone counts as missing, which others stand in for", async () => {
  vi.stubEnv("ASSETS_DIR", folder);
  expect(await new ModelCache(new Scene(new NullEngine())).ensureCharacter("pet_baykus")).toBe(false);
});

test("the check names every file that can't be shown, and no other", async () => {
  const found: string[] = [];
  for (const check of [faultsIn, surplusIn])
    for await (const fault of check(folder)) found.push(fault.slice(0, fault.indexOf(": ")));
  expect(found.sort()).toEqual([...FAULTY].sort());
});
