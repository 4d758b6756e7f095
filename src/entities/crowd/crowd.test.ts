import { Buffer } from "@babylonjs/core/Buffers/buffer";
import { FreeCamera } from "@babylonjs/core/Cameras/freeCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { Effect } from "@babylonjs/core/Materials/effect";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { RawTexture } from "@babylonjs/core/Materials/Textures/rawTexture";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Matrix, Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import { Scene } from "@babylonjs/core/scene";
import { expect, test, vi } from "vitest";
import "#world/scene/engine-features";
import { TintedMaterials } from "#entities/gear/tinted-materials";
import { Crowd } from "./crowd";

const sent = vi.spyOn(Buffer.prototype, "updateDirectly");
const scene = new Scene(new NullEngine());
const light = new DirectionalLight("sun", Vector3.Down(), scene);
const steel = new PBRMaterial("steel", scene);
steel.environmentBRDFTexture = null; // this texture never loads in tests
const first = CreateBox("sword", {}, scene);
first.material = steel;

function sword(): Mesh {
  const copy = first.clone();
  copy.material = steel;
  return copy;
}

/** Steel with a texture. */
function painted(name: string): PBRMaterial {
  const material = steel.clone(name);
  const texture = RawTexture.CreateRGBATexture(new Uint8Array(4), 1, 1, scene);
  material.albedoTexture = Object.assign(texture, { name, clone: () => texture, isReadyOrNotBlocking: () => true });
  return material;
}

/** Returns which swords the crowd draws. The first `casters` cast shadows. */
function draw(crowd: Crowd, swords: readonly Mesh[], casters = swords.length): boolean[] {
  const add = (mesh: Mesh, index: number) => crowd.add(mesh, Matrix.Translation(index, 0, 0), -1);
  crowd.begin();
  const near = swords.slice(0, casters).map(add);
  crowd.endCasters();
  const far = swords.slice(casters).map(add);
  crowd.end();
  return [...near, ...far];
}

async function shaderIsThere(crowd: Crowd, probe = [sword()]): Promise<void> {
  await vi.waitUntil(() => draw(crowd, probe) && crowd.meshes.every((mesh) => mesh.isVisible), 20_000);
}

/** The values of an attribute for all instances, as last uploaded to the GPU. */
function sentNumbers(mesh: Mesh, kind: string): number[] {
  const vertexBuffer = mesh.getVertexBuffer(kind)!;
  const { byteOffset, byteStride } = vertexBuffer;
  const [values, , count] = sent.mock.calls[sent.mock.contexts.lastIndexOf(vertexBuffer.getWrapperBuffer())]!;
  const inBuffer = (values as Float32Array).subarray(0, (count! * byteStride) / 4);
  const instances = Array.from({ length: mesh.forcedInstanceCount }, (_, instance) => {
    const at = (instance * byteStride + byteOffset) / 4;
    return [...inBuffer.subarray(at, at + 4)];
  });
  return instances.flat();
}

test("draws all that differ only in their colours at once, and leaves out who fades", async () => {
  const crowd = new Crowd(scene, new ShadowGenerator(64, light));
  await shaderIsThere(crowd);
  const tints = new TintedMaterials();
  const swords = Array.from({ length: 20 }, sword);
  swords[1]!.material = tints.tintedMat(steel, [0.5, 1, 1], [0, 0.2, 0]);
  expect(draw(crowd, swords)).not.toContain(false);
  expect(crowd.meshes).toHaveLength(1);
  expect(crowd.meshes[0]).toMatchObject({ forcedInstanceCount: 20, isVisible: true });
  expect(sentNumbers(crowd.meshes[0]!, "instanceGlow")[5]).toBeCloseTo(0.2);

  swords[3]!.visibility = 0.5;
  swords[4]!.setEnabled(false);
  const drawn = draw(crowd, swords);
  expect(drawn.flatMap((is, index) => (is ? [] : index))).toEqual([3, 4]);
  expect(crowd.meshes[0]!.forcedInstanceCount).toBe(18);

  draw(crowd, []);
  expect(crowd.meshes[0]!.isVisible).toBe(false);
});

test("gives each instance its own colours, and how misty a ghost is", async () => {
  const crowd = new Crowd(scene, new ShadowGenerator(64, light));
  const mist = steel.clone("mist");
  mist.needDepthPrePass = true;
  const swords = [0.5, 0.6, 0.7].map((visibility) => Object.assign(sword(), { material: mist, visibility }));
  await shaderIsThere(crowd, swords);
  const [, hit, glowing] = swords;
  Object.assign(hit!, { renderOverlay: true, overlayColor: Color3.Red(), overlayAlpha: 0.25 });
  crowd.edges.set(glowing!, Color3.Blue());
  draw(crowd, swords);
  const [mesh] = crowd.meshes;
  const numbers = (kind: string) => sentNumbers(mesh!, kind);
  expect(numbers("instanceFlash")).toEqual([0, 0, 0, 0, 1, 0, 0, 0.25, 0, 0, 0, 0]);
  expect(numbers("instanceEdge")).toEqual([0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1]);
  const seen = [3, 7, 11].map((at) => numbers("instanceGlow")[at]! * mesh!.visibility);
  expect(seen.map((share) => share.toFixed(3))).toEqual(["0.500", "0.600", "0.700"]);
});

test("leaves out what no shader has room for beside the instances", () => {
  const crowd = new Crowd(scene, new ShadowGenerator(64, light));
  const scan = Object.assign(sword(), { material: painted("scan") });
  scan.makeGeometryUnique();
  const bones = ["matricesIndices", "matricesWeights", "matricesIndicesExtra", "matricesWeightsExtra"];
  for (const kind of [...bones, "color", "tangent", "uv2"])
    scan.setVerticesData(kind, new Float32Array(4 * scan.getTotalVertices()));
  draw(crowd, [scan]);
  const kept = crowd.meshes[0]!.getVerticesDataKinds().filter((kind) => scan.isVerticesDataPresent(kind));
  expect(kept.sort()).toEqual([...bones, "color", "normal", "position", "uv"].sort());
});

test("keeps the instances of each mesh apart when the buffer has to grow", async () => {
  const crowd = new Crowd(scene, new ShadowGenerator(64, light));
  const kinds = ["iron", "bronze", "gold"].map((name) => Object.assign(sword(), { material: steel.clone(name) }));
  await shaderIsThere(crowd, kinds);
  const everybody = Array.from({ length: 9000 }, (_, index) => kinds[index % 3]!);
  sent.mockClear();
  draw(crowd, everybody);
  for (const [kind, mesh] of crowd.meshes.entries()) {
    const places = sentNumbers(mesh, "world3").filter((_, index) => index % 4 === 0);
    expect(places).toEqual(Array.from({ length: 3000 }, (_, instance) => instance * 3 + kind));
  }
  draw(crowd, everybody);
  expect(sent).toHaveBeenCalledTimes(1);
});

test("throws the shadows of all who are near, also of those whose uniforms are bound already", async () => {
  const shadows = new ShadowGenerator(64, light);
  const crowd = new Crowd(scene, shadows);
  const kinds = ["oak", "elm", "yew"].map((name) => Object.assign(sword(), { material: steel.clone(name) }));
  await shaderIsThere(crowd, kinds);
  const drawn = vi.spyOn(scene.getEngine(), "drawElementsType");
  const counts = (casters = 7) => {
    drawn.mockClear();
    draw(crowd, [...kinds, ...kinds, kinds[0]!], casters);
    scene.incrementRenderId();
    shadows.getShadowMap()!.render();
    return drawn.mock.calls.map(([, , , instances]) => instances);
  };
  await vi.waitUntil(() => counts().length > 0, 20_000);
  expect(counts()).toEqual([3, 2, 2]);
  expect(counts(5)).toEqual([2, 2, 1]);
  expect(counts(1)).toEqual([1]);
  expect(crowd.meshes.map((mesh) => mesh.forcedInstanceCount)).toEqual([3, 2, 2]);
});

test("lets everybody wear their own textures, also those whose uniforms are bound already", async () => {
  const crowd = new Crowd(scene, new ShadowGenerator(64, light));
  const kinds = ["red", "green", "blue"].map((name) => Object.assign(sword(), { material: painted(name) }));
  await shaderIsThere(crowd, kinds);
  scene.activeCamera ??= new FreeCamera("eye", new Vector3(0, 0, -5), scene);
  for (const mesh of scene.meshes) mesh.isVisible = [crowd.solid, ...crowd.meshes].includes(mesh as Mesh);
  let bound = "";
  const worn: string[] = [];
  vi.spyOn(Effect.prototype, "setTexture").mockImplementation((sampler, texture) => {
    if (sampler === "albedoSampler") bound = (texture as RawTexture).name;
  });
  vi.spyOn(scene.getEngine(), "drawElementsType").mockImplementation(() => worn.push(bound));
  const boundWhole = vi.spyOn(scene, "isCachedMaterialInvalid"); // called only when all uniforms are bound
  const frame = () => {
    worn.length = 0;
    boundWhole.mockClear();
    draw(crowd, kinds);
    scene.render();
    return [...worn];
  };
  await vi.waitUntil(() => frame().length >= 3, 20_000);
  expect(frame()).toEqual(["red", "green", "blue"]);
  expect(boundWhole).toHaveBeenCalledTimes(1);
});
