import { Animation } from "@babylonjs/core/Animations/animation";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { Clip } from "./clip";
import { groundSpeed } from "./ground-speed";

test("a foot that goes back 0.6 m in half a second on the ground walks at 1.2 m/s", () => {
  const scene = new Scene(new NullEngine());
  const root = new TransformNode("root", scene);
  const foot = new TransformNode("foot_l", scene);
  foot.parent = root;
  foot.position.set(0, 5, 0);
  const place = foot.position;
  const track = new Animation("step", "position", 60, Animation.ANIMATIONTYPE_VECTOR3);
  track.setKeys([
    { frame: 0, value: new Vector3(0, 0, 0.3) },
    { frame: 30, value: new Vector3(0, 0, -0.3) },
    { frame: 45, value: new Vector3(0, 0.4, 0) },
    { frame: 60, value: new Vector3(0, 0, 0.3) },
  ]);
  const data = { name: "Walk", from: 0, to: 60, tracks: [{ bone: "foot_l", animation: track }] };
  const walk = new Clip(data, new Map([["foot_l", foot]]), scene);
  expect(groundSpeed(walk, root)).toBeCloseTo(1.2);
  expect(foot.position.y).toBe(5);
  expect(foot.position).toBe(place); // others keep hold of it
});
