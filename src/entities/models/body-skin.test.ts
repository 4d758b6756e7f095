import { Bone } from "@babylonjs/core/Bones/bone";
import { Skeleton } from "@babylonjs/core/Bones/skeleton";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Matrix, Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { mulberry32 } from "#shared/random/rng";
import { BodySkin } from "./body-skin";

test("bends a body and carries its weapon as the engine does, bone by bone", () => {
  const scene = new Scene(new NullEngine());
  const random = mulberry32(7);
  const turn = () => Quaternion.RotationYawPitchRoll(random() * 6, random() * 6, random() * 6);
  const node = (name: string, parent: TransformNode | null, x: number, size = 1) => {
    const made = new TransformNode(name, scene);
    made.parent = parent;
    made.position.set(x, 1, -x);
    made.scaling.setAll(size);
    made.rotationQuaternion = turn();
    return made;
  };
  const root = node("char", null, 3, 1.2);
  const armature = node("armature", root, 0.5, 0.9);
  const joints = [node("pelvis", armature, 0.2), node("arm", null, 0.4), node("hand", null, 0.3, 1.1)];
  const skeleton = new Skeleton("rig", "rig", scene);
  let parent: Bone | null = null;
  for (const [index, joint] of joints.entries()) {
    if (index > 0) joint.parent = joints[index - 1]!;
    const rest = Matrix.Compose(Vector3.One(), turn(), new Vector3(index, 1, 0));
    parent = new Bone(joint.name, skeleton, parent, rest);
    parent.linkTransformNode(joint);
  }
  const body = CreateBox("body", {}, scene);
  body.parent = armature;
  body.skeleton = skeleton;
  const sword = CreateBox("sword", {}, scene);
  sword.parent = node("grip", joints[2]!, 0.1, 2);

  const skin = new BodySkin(root, [body], []);
  skin.hold([sword]);
  for (let pose = 0; pose < 5; pose++) {
    skin.update(true, true, true);
    for (const joint of joints) joint.rotationQuaternion!.copyFrom(turn());
    skin.update(true, true, true); // only the bones have moved
    if (pose > 1) root.position.x += 1;
    skin.update(false, true, true); // only the root has moved
    const bent = [...skeleton.getTransformMatrices(body)];
    const places = [body, sword].map((mesh) => [...mesh.getWorldMatrix().m]);

    Skeleton.prototype.prepare.call(skeleton, true);
    const expected = [...skeleton.getTransformMatrices(body)];
    for (const [index, value] of expected.entries()) expect(bent[index]).toBeCloseTo(value, 4);
    skin.update(true, false, true); // not `rigid`: the engine positions the meshes itself
    for (const [index, mesh] of [body, sword].entries()) {
      const { m } = mesh.computeWorldMatrix(true);
      for (const [at, value] of [...m].entries()) expect(places[index]![at]).toBeCloseTo(value, 4);
    }
  }
});

test("stands where its body has gone since somebody last asked for the place", () => {
  const scene = new Scene(new NullEngine());
  const avatar = new TransformNode("avatar", scene);
  const root = new TransformNode("char", scene);
  const body = CreateBox("body", {}, scene);
  root.parent = avatar;
  body.parent = root;
  const skin = new BodySkin(root, [body], []);
  skin.hold([]);
  avatar.computeWorldMatrix(true);
  avatar.position.x = 5;
  skin.update(true, true, true);
  expect(body.getWorldMatrix().m[12]).toBe(5);
});
