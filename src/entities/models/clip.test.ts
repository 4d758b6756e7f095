import { Animation } from "@babylonjs/core/Animations/animation";
import { AnimationPropertiesOverride } from "@babylonjs/core/Animations/animationPropertiesOverride";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { Scene } from "@babylonjs/core/scene";
import { beforeEach, expect, test } from "vitest";
import { mulberry32 } from "#shared/random/rng";
import { Clip, playingClips } from "./clip";

let scene: Scene;
let hips: TransformNode;
let turns: Animation;
let clip: Clip;

beforeEach(() => {
  scene = new Scene(new NullEngine());
  scene.useConstantAnimationDeltaTime = true;
  hips = new TransformNode("pelvis", scene);
  hips.rotationQuaternion = new Quaternion();
  const random = mulberry32(5);
  const turn = () => Quaternion.RotationYawPitchRoll(random() * 6, random() * 6, random() * 6);
  turns = new Animation("turn", "rotationQuaternion", 60, Animation.ANIMATIONTYPE_QUATERNION);
  turns.setKeys([0, 7, 19.5, 40, 61].map((frame) => ({ frame, value: turn() })));
  const moves = new Animation("move", "position", 60, Animation.ANIMATIONTYPE_VECTOR3);
  moves.setKeys([0, 30, 61].map((frame) => ({ frame, value: new Vector3(frame, random(), 0) })));
  const tracks = [turns, moves].map((animation) => ({ bone: "pelvis", animation }));
  clip = new Clip({ name: "Walk", from: 0, to: 61, tracks }, new Map([["pelvis", hips]]), scene);
});

test("poses the body as its tracks say, also between their keys", () => {
  for (let frame = 0; frame <= 61; frame += 0.7) {
    clip.hold(frame / 61);
    const expected = turns.evaluate(frame) as Quaternion;
    expect(Math.abs(Quaternion.Dot(hips.rotationQuaternion!, expected))).toBeGreaterThan(0.9995);
    expect(hips.position.x).toBeCloseTo(frame, 3);
  }
});

function blendPoses(): void {
  scene.animationPropertiesOverride = new AnimationPropertiesOverride();
  scene.animationPropertiesOverride.enableBlending = true;
  scene.animationPropertiesOverride.blendingSpeed = 0.25;
}

test("moves as fast as its pace says", () => {
  clip.play(true, 2);
  for (let frame = 0; frame < 10; frame++) scene.animate();
  expect(hips.position.x).toBeCloseTo(2 * 10 * 0.96, 1); // 16 ms are 0.96 frames
});

test("fades the short way round, whichever sign the bone's rotation has", () => {
  blendPoses();
  const start = turns.evaluate(0) as Quaternion;
  hips.rotationQuaternion!.copyFrom(start.multiply(Quaternion.RotationAxis(Vector3.UpReadOnly, 0.4)).scale(-1));
  clip.play(true, 0);
  for (let frame = 0; frame < 5; frame++) {
    scene.animate();
    expect(Math.abs(Quaternion.Dot(hips.rotationQuaternion!, start))).toBeGreaterThan(Math.cos(0.201));
  }
});

test("fades out of the pose before where the scene blends clips, and starts over at its end", () => {
  blendPoses();
  hips.position.x = -100;
  clip.play(true);
  const places = Array.from({ length: 70 }, () => {
    scene.animate();
    return hips.position.x;
  });
  expect(places[0]).toBe(-100);
  expect(places[2]).toBeGreaterThan(-60);
  expect(places[2]).toBeLessThan(0);
  expect(places[10]).toBeCloseTo(11 * 0.96, 1);
  expect(places[66]).toBeCloseTo((67 * 0.96) % 61, 1);
});

test("a body that goes before the next frame is kept by none of its clips", () => {
  clip.play(true);
  expect(playingClips(scene)).toBe(1);
  clip.dispose();
  expect(playingClips(scene)).toBe(0);
});
