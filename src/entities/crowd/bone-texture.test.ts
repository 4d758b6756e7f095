import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { expect, test, vi } from "vitest";
import { BoneTexture } from "./bone-texture";

test("everybody's row has his own bones as they are now, whoever comes, goes or stands still", () => {
  const engine = new NullEngine();
  const bones = new BoneTexture(new Scene(engine));
  const sent = vi.spyOn(engine, "updateTextureData").mockImplementation(() => {});
  const body = (value: number) => ({ matrices: new Float32Array(16).fill(value), changes: 1 });
  const move = (pose: ReturnType<typeof body>, value: number) => {
    pose.matrices.fill(value);
    pose.changes++;
  };
  const frame = (...bodies: ReturnType<typeof body>[]): number[] => {
    bones.begin();
    const rows = bodies.map((pose) => bones.add(pose));
    bones.end();
    const [, values, , , width] = sent.mock.lastCall!;
    return rows.map((row) => (values as Float32Array)[row * width * 4]!);
  };
  const [ada, bora, can] = [body(1), body(2), body(3)];
  expect(frame(ada, bora, can)).toEqual([1, 2, 3]);
  move(bora, 5);
  expect(frame(ada, bora, can)).toEqual([1, 5, 3]);
  expect(frame(bora, can)).toEqual([5, 3]);
  move(can, 7);
  expect(frame(ada, can)).toEqual([1, 7]);
  expect(frame(ada, can, bora)).toEqual([1, 7, 5]);
  const times = sent.mock.calls.length;
  frame(ada, can, bora);
  expect(sent).toHaveBeenCalledTimes(times);
});
