import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { DuelRing } from "./duel-ring";

test("the line lies where the server judges who has left the duel", () => {
  const scene = new Scene(new NullEngine());
  new DuelRing(scene).show(0, 0, 12);
  const { extendSizeWorld } = scene.getMeshByName("duelRing")!.getBoundingInfo().boundingBox;
  expect(extendSizeWorld.x).toBeCloseTo(12, 0);
});
