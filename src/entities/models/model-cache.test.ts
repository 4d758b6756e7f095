import { Animation } from "@babylonjs/core/Animations/animation";
import { AnimationGroup } from "@babylonjs/core/Animations/animationGroup";
import { AssetContainer } from "@babylonjs/core/assetContainer";
import { Bone } from "@babylonjs/core/Bones/bone";
import { Skeleton } from "@babylonjs/core/Bones/skeleton";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Matrix, Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { Scene } from "@babylonjs/core/scene";
import { beforeEach, expect, test, vi } from "vitest";
import { finish } from "#shared/steps";
import { ModelCache } from "./model-cache";

const files = new Map<string, () => AssetContainer>();
const asked: string[] = [];

vi.mock("@babylonjs/core/Loading/sceneLoader", async (original) => ({
  ...(await original<object>()),
  LoadAssetContainerAsync: async (path: string) => {
    asked.push(path);
    const make = files.get(path);
    if (!make) throw new Error("404");
    return make();
  },
}));

let scene: Scene;
let models: ModelCache;

/**
 * A model file with a box of this size, which starts at the height `bottom`, and with hips and clips that move them.
 */
function file(parts: {
  size?: [number, number, number];
  bottom?: number;
  hips?: number;
  clips?: string[];
  meshes?: string[];
}): void {
  const { size = [1, 1, 1], bottom = 0, hips, clips = [], meshes = ["body"] } = parts;
  const container = new AssetContainer(scene);
  const root = new TransformNode("__root__", scene);
  for (const name of meshes) {
    const box = CreateBox(name, { width: size[0], height: size[1], depth: size[2] }, scene);
    box.position.y = bottom + size[1] / 2;
    box.parent = root;
  }
  const pelvis = new TransformNode("pelvis", scene);
  pelvis.position.y = hips ?? 0;
  pelvis.parent = root;
  for (const name of clips) {
    const track = new Animation("way", "position", 60, Animation.ANIMATIONTYPE_VECTOR3);
    track.setKeys([
      { frame: 0, value: new Vector3(0, 0, 0) },
      { frame: 60, value: new Vector3(0, 0.5, 0) },
    ]);
    const group = new AnimationGroup(name, scene);
    group.addTargetedAnimation(track, pelvis);
  }
  container.moveAllFromScene();
  files.set(next, () => container);
}
let next = "";
const at = (path: string): typeof file => {
  next = path;
  return file;
};

beforeEach(() => {
  scene = new Scene(new NullEngine());
  models = new ModelCache(scene);
  files.clear();
  asked.length = 0;
  vi.spyOn(console, "warn").mockImplementation(() => {});
});

test("loading goes on to its end when every file is missing, and asks for none twice", async () => {
  const progress = vi.fn();
  await models.loadAll(["mwLvl1", "mwLvl1", "horse"], ["tent", "barrel"], progress);
  expect(progress).toHaveBeenCalledTimes(4);
  expect(progress).toHaveBeenLastCalledWith(4, 4);
  const count = asked.length;
  expect(await models.ensureCharacter("horse")).toBe(false);
  expect(await models.ensureCharacter("crystal")).toBe(false);
  expect(asked).toHaveLength(count);
  expect(models.character("horse", 2)).toBeNull();
});

test("a file that does not come is asked for again, each time later, and warned of once", async () => {
  vi.useFakeTimers();
  const warn = vi.spyOn(console, "warn").mockClear();
  const missing = vi.fn();
  const shield = models.untilLoaded(
    () => models.loadGear("items/shield.glb"),
    () => true,
    missing,
  );
  let isWanted = true;
  const horse = models.untilLoaded(
    () => models.ensureCharacter("horse"),
    () => isWanted,
  );
  await vi.advanceTimersByTimeAsync(75_000);
  const times = () => asked.filter((path) => path.endsWith("shield.glb")).length;
  expect(times()).toBe(4); // after 0, 10, 30 and 70 s
  expect(missing).toHaveBeenCalledOnce();
  expect(warn).toHaveBeenCalledTimes(2);
  isWanted = false;
  at("/assets/items/shield.glb")({});
  await vi.advanceTimersByTimeAsync(80_000);
  expect([await shield, await horse]).toEqual([true, false]);
  expect(times()).toBe(5);
  vi.useRealTimers();
});

test("a file that arrives when its land has gone is no fault", async () => {
  const warn = vi.spyOn(console, "warn").mockClear();
  const arriving = models.ensureCharacter("horse");
  scene.dispose();
  expect(await arriving).toBe(false);
  expect(warn).not.toHaveBeenCalled();
});

test("a body without its clips is as good as missing", async () => {
  at("/assets/meshy-warrior/warrior_lvl20.glb")({});
  expect(await models.ensureCharacter("mwLvl20")).toBe(false);
  expect(models.hasCharacter("mwLvl20")).toBe(false);
});

test("a humanoid monster gets the clips of its style, the hips moved as far as its own are high", async () => {
  at("/assets/mixamo-monsters/vampire.glb")({ hips: 1.08 });
  at("/assets/mixamo-monsters/monster_anims.glb")({
    hips: 0.9,
    clips: ["caster|Idle", "caster|Death_A", "brute|Idle"],
  });
  await models.ensureCharacter("mxVampire");
  const caster = models.character("mxVampire", 3.4, "caster")!;
  expect([...caster.anims.keys()]).toEqual(["Idle", "Death_A"]);
  expect([...models.character("mxVampire", 3.4)!.anims.keys()]).toEqual(["Idle"]);
  expect(caster.root.scaling.y).toBe(2);
  const [track] = caster.anims.get("Idle")!.tracks;
  expect(track!.animation.getKeys()[1]!.value.y).toBeCloseTo(0.6);
  expect(caster.root.getChildTransformNodes(false)).toContain(track!.node);
});

test("every part of a body bends with its clips, also one that is called like a bone", async () => {
  const bones = new AssetContainer(scene);
  const joint = new TransformNode("pelvis", scene);
  for (const name of ["hat", "pelvis"]) {
    const skeleton = new Skeleton(name, name, scene);
    new Bone("pelvis", skeleton, null, Matrix.Identity()).linkTransformNode(joint);
    CreateBox(name, {}, scene).skeleton = skeleton;
  }
  const track = new Animation("way", "position", 60, Animation.ANIMATIONTYPE_VECTOR3);
  track.setKeys([0, 60].map((frame) => ({ frame, value: new Vector3(frame, 0, 0) })));
  new AnimationGroup("Idle", scene).addTargetedAnimation(track, joint);
  bones.moveAllFromScene();
  files.set("/assets/pets/kedi.glb", () => bones);
  await models.ensureCharacter("pet_kedi");

  const { anims, meshes } = models.character("pet_kedi", 1)!;
  for (const share of [0.5, 1]) {
    anims.get("Idle")!.hold(share);
    for (const { skeleton } of meshes) {
      skeleton!.prepare();
      expect(skeleton!.bones[0]!.getFinalMatrix().m[12]).toBe(60 * share);
    }
  }
});

test("a pet is exactly as tall as asked", async () => {
  at("/assets/pets/kedi.glb")({ size: [1, 4, 1] });
  await models.ensureCharacter("pet_kedi");
  for (let copy = 0; copy < 2; copy++) {
    const { min, max } = models.character("pet_kedi", 0.5)!.root.getHierarchyBoundingVectors();
    expect(max.y - min.y).toBeCloseTo(0.5);
  }
});

test("a prop stands on the ground, turned and scaled", async () => {
  at("/assets/torvex-medieval/tent.gltf")({ size: [4, 2, 2], bottom: -0.5 });
  await models.loadAll([], ["tent"], () => {});
  const tent = models.prop("tent", 5, 4, 6, Math.PI / 2)!;
  const { min, max } = tent.getHierarchyBoundingVectors();
  expect(min.asArray().map(Math.round)).toEqual([2, 0, -2]);
  expect(max.asArray().map(Math.round)).toEqual([8, 6, 10]);
  expect(models.propBounds("tent")).toEqual({ halfX: 1, halfZ: 0.5, height: 2 });
});

test("once the land is built, only what may still be asked for stays, and all that stands", async () => {
  for (const key of ["tent", "barrel"]) at(`/assets/torvex-medieval/${key}.gltf`)({});
  const textures = ["color", "gloss"].map((name) => Object.assign(new Texture(null, scene), { name }));
  const makeTent = files.get("/assets/torvex-medieval/tent.gltf")!;
  files.set("/assets/torvex-medieval/tent.gltf", () => Object.assign(makeTent(), { textures }));
  await models.loadAll([], ["tent", "barrel"], () => {});
  const [mesh] = models.prop("tent", 0, 0, 2)!.getChildMeshes(false);
  mesh!.material = Object.assign(new StandardMaterial("canvas", scene), { diffuseTexture: textures[0] });

  finish(models.keepProps(["barrel"]));
  expect(models.prop("tent", 0, 0, 2)).toBeNull();
  expect(models.prop("barrel", 0, 0, 2)).not.toBeNull();
  expect(mesh!.getTotalVertices()).toBe(24);
  expect(scene.textures.map(({ name }) => name)).toEqual(["color"]);
});

test("a rune stone shows its parts by distance, in the order of their names", async () => {
  at("/assets/vip-runestones/fire_2.glb")({ meshes: ["b", "a", "c"] });
  expect(await models.loadRune("fire", 2)).toBe(true);
  const stone = models.instantiateRune("fire", 2)!;
  expect(stone.base.name).toBe("a");
  expect(stone.levels.map(({ name }) => name)).toEqual(["b", "c"]);
});
