// @vitest-environment happy-dom
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { Scene } from "@babylonjs/core/scene";
import { beforeEach, expect, test } from "vitest";
import type { CharacterInstance, ModelCache } from "#entities/models/model-cache";
import { Avatar } from "./avatar";
import { CLASS_AVATARS } from "./avatar-options";

const SKELETON: readonly (readonly [bone: string, parent: string])[] = [
  ["pelvis", "char"],
  ["spine_01", "pelvis"],
  ["upperarm_r", "spine_01"],
  ["thigh_l", "pelvis"],
  ["thigh_r", "pelvis"],
  ["calf_l", "thigh_l"],
];

let scene: Scene;
let rider: Avatar;

function instance(name: string, bones: readonly (readonly [string, string])[]): CharacterInstance {
  const nodes = new Map([[name, new TransformNode(name, scene)]]);
  for (const [bone, parent] of bones) {
    const node = new TransformNode(bone, scene);
    node.parent = nodes.get(parent)!;
    node.rotationQuaternion = new Quaternion();
    nodes.set(bone, node);
  }
  const root = nodes.get(name)!;
  return { root, anims: new Map(), pose: { changes: 0 }, meshes: [], dispose: () => root.dispose() };
}

/** A horse with a seat bone as in the real models, so that the rider's offsets fit. */
function horse(): CharacterInstance {
  const made = instance("horse", [["Bip003-Spine1", "horse"]]);
  const [seat] = made.root.getChildTransformNodes(false);
  seat!.position = new Vector3(0.0649, 1.226, -0.0467);
  seat!.rotationQuaternion = Quaternion.RotationAxis(new Vector3(1, 0, 1).normalize(), Math.PI);
  return made;
}

const bone = (name: string): Quaternion =>
  rider.root.getChildTransformNodes(false, (node) => node.name === name)[0]!.rotationQuaternion!;

beforeEach(() => {
  scene = new Scene(new NullEngine());
  const models = { character: () => instance("char", SKELETON) } as unknown as ModelCache;
  const shadows = new ShadowGenerator(64, new DirectionalLight("sun", Vector3.Down(), scene));
  rider = new Avatar(scene, models, shadows, document.body, CLASS_AVATARS.warrior, "player", "warrior");
});

test("rides as high as the horse and stands on the ground again", () => {
  rider.setMount(horse(), "horse", 1000);
  rider.applyRide(1016);
  expect(rider.height).toBeCloseTo(1.7 + 1.15);
  const { x, y, z } = rider.rig!.position;
  expect([x, y, z].map((value) => Number(value.toFixed(2)))).toEqual([0, 1.07, 0.27]);
  rider.setMount(null, undefined, 1100);
  expect(rider.height).toBe(1.7);
  expect(rider.rig!.position.asArray()).toEqual([0, 0, 0]);
  expect(scene.getNodeByName("horse")).toBeNull();
});

test("legs that no clip writes anew are bent once, not in every frame", () => {
  rider.setMount(horse(), "horse", 1000);
  rider.applyRide(1016);
  const first = bone("thigh_l").clone();
  expect(first.toEulerAngles().x).toBeCloseTo(0.95, 1);
  for (let now = 1032; now < 1500; now += 16) rider.applyRide(now);
  expect(Quaternion.Dot(first, bone("thigh_l"))).toBeGreaterThan(0.999);
});

test("a called horse slides into place with its rider, who sits on it from the first frame", () => {
  rider.place(5, 5, 0);
  const called = horse();
  rider.setMount(called, "horse", 1000);
  rider.riding.slideFrom(5, 7, 1000);
  rider.applyRide(1001);
  called.root.computeWorldMatrix(true);
  expect(called.root.getAbsolutePosition().z).toBeCloseTo(7, 1);
  rider.rig!.computeWorldMatrix(true);
  expect(rider.rig!.getAbsolutePosition().z).toBeCloseTo(7, 1);
  rider.applyRide(1320);
  expect(called.root.position.length()).toBe(0);
});

test("no hit throws a rider into a standing pose, and no strike interrupts a skill", () => {
  rider.setMount(horse(), "horse", 1000);
  expect(rider.hit(1000)).toBe(false);
  expect(rider.attack(1000, 800, 1)).toBe(true);
  expect(rider.swingMs(1200)).toBe(600);
  rider.setAnim("dead", 1300);
  expect(rider.attack(1300, 800, 1)).toBe(false);
});
