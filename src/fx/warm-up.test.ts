import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { expect, test, vi } from "vitest";
import { FxScheduler } from "./scheduler/fx-scheduler";
import { EventFx } from "./sprites/event-fx";
import { MageFx } from "./sprites/mage-fx";
import { warmUpFx } from "./warm-up";

test.each(["warrior", "assassin", "mage"] as const)("the warm-up for a %s shows and ends by itself", (cls) => {
  const now = vi.spyOn(performance, "now").mockReturnValue(0);
  const scene = new Scene(new NullEngine());
  const spells = new MageFx(scene, "high");
  const events = new EventFx(scene, "high");
  const stage = { create() {}, start: vi.fn(), draw() {}, stop() {}, flash() {}, tick() {} };
  const scheduler = new FxScheduler(stage, { locate: () => false, focus() {}, skillSize: () => 4 });
  const shown = () => scene.meshes.filter((mesh) => mesh.isEnabled()).length;

  for (const step of warmUpFx(cls, { spells, events, scheduler }, null)) step();
  expect(shown()).toBeGreaterThan(20);
  expect(stage.start).toHaveBeenCalled();
  // what lands starts something new
  for (let ms = 100; ms < 5000; ms += 100) {
    now.mockReturnValue(ms);
    for (const library of [spells, events]) library.update(ms);
  }
  expect(shown()).toBe(0);
  expect(events.accents).toBe(0);
});
