import { Animation } from "@babylonjs/core/Animations/animation";
import { AnimationGroup } from "@babylonjs/core/Animations/animationGroup";
import type { IAnimationKey } from "@babylonjs/core/Animations/animationKey";
import { AssetContainer } from "@babylonjs/core/assetContainer";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { packClips } from "./packed-clips";

const { ANIMATIONTYPE_QUATERNION, ANIMATIONTYPE_VECTOR3 } = Animation;
const turn = (angle: number) => Quaternion.RotationAxis(Vector3.UpReadOnly, angle);
const ahead = (z: number) => new Vector3(0, 0, z);

test("packed clips move the bones as before, also where they go in steps or curves", () => {
  const scene = new Scene(new NullEngine());
  const bone = new TransformNode("pelvis", scene);
  const group = new AnimationGroup("Walk", scene);
  const add = (property: string, type: number, keys: IAnimationKey[]) => {
    const track = new Animation(property, property, 60, type);
    track.setKeys(keys);
    group.addTargetedAnimation(track, bone);
  };
  add("rotationQuaternion", ANIMATIONTYPE_QUATERNION, [
    { frame: 0, value: turn(0) },
    { frame: 7.5, value: turn(1) },
    { frame: 20, value: turn(-1) },
  ]);
  add("position", ANIMATIONTYPE_VECTOR3, [
    { frame: 0, value: ahead(1) },
    { frame: 20, value: ahead(3) },
  ]);
  add("position", ANIMATIONTYPE_VECTOR3, [
    { frame: 0, value: ahead(1), interpolation: 1 },
    { frame: 20, value: ahead(3), interpolation: 1 },
  ]);
  add("scaling", ANIMATIONTYPE_VECTOR3, [
    { frame: 0, value: ahead(1), inTangent: ahead(0), outTangent: ahead(1) },
    { frame: 20, value: ahead(3), inTangent: ahead(0), outTangent: ahead(0) },
  ]);
  const poses = () =>
    group.targetedAnimations.map(({ animation }) =>
      [0, 5, 12, 20].map((frame) => (animation.evaluate(frame) as Vector3 | Quaternion).asArray()),
    );
  const before = poses();
  const container = new AssetContainer(scene);
  container.moveAllFromScene();
  packClips(container);

  for (const [track, frames] of poses().entries())
    for (const [at, numbers] of frames.entries())
      for (const [i, number] of numbers.entries()) expect(number).toBeCloseTo(before[track]![at]![i]!, 5);
});
