// @vitest-environment happy-dom

import { FreeCamera } from "@babylonjs/core/Cameras/freeCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Scene } from "@babylonjs/core/scene";
import { beforeEach, expect, test, vi } from "vitest";
import "#world/scene/engine-features"; // picking
import { MapGates } from "./map-gates";

vi.mock("@babylonjs/core/Loading/sceneLoader", () => ({
  LoadAssetContainerAsync: () => Promise.reject(new Error("no model here")),
}));

const own = { x: 0, z: 0 };
let level = 20;
let said: string[];
let sent: unknown[];
let scene: Scene;

async function gates(): Promise<MapGates> {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  scene = new Scene(new NullEngine());
  new FreeCamera("eye", Vector3.Zero(), scene);
  const gate = (id: string, x: number, minLevel: number) => ({ id, x, z: 0, yaw: 0, targetName: id, minLevel });
  const built = new MapGates({
    scene,
    gates: [gate("Vadi", 3, 20), gate("Çöl", -4, 30)],
    range: 4.5,
    labels: document.body,
    low: false,
    send: (type, payload) => sent.push([type, payload]),
    pos: () => own,
    level: () => level,
    notice: (text) => said.push(text),
    project: () => true,
    key: () => "E",
  });
  await vi.waitFor(() => expect(document.querySelectorAll(".gate-tag")).toHaveLength(2));
  return built;
}

beforeEach(() => {
  document.body.replaceChildren();
  [said, sent, level, own.x] = [[], [], 20, 0];
});

test("the nearer of two gates is passed", async () => {
  expect((await gates()).interact()).toBe(true);
  expect(sent).toEqual([["mapGate", { gateId: "Vadi" }]]);
});

test("who is too weak hears it without asking the server", async () => {
  own.x = -3;
  (await gates()).interact();
  expect(said).toEqual(["Bu geçit için en az Sv. 30 olmalısın"]);
  expect(sent).toEqual([]);
});

test("a gate says what it wants: a level, or a key once one is close", async () => {
  const map = await gates();
  const hints = (): (string | null)[] => {
    scene.render();
    const shown = document.querySelectorAll<HTMLElement>(".gate-hint");
    return Array.from(shown, ({ hidden, textContent }) => (hidden ? "" : textContent));
  };
  expect(hints()).toEqual(["[E] Geç", "Sv. 30 gerekli"]);
  own.x = 20;
  level = 30;
  expect(hints()).toEqual(["", ""]);
  expect(map.interact()).toBe(false);
});

test("a click on what stands before a gate is not for the gate", async () => {
  const map = await gates();
  const canvas = document.createElement("canvas");
  vi.spyOn(scene.getEngine(), "getRenderingCanvas").mockReturnValue(canvas);
  const eye = new FreeCamera("eye", new Vector3(3, 3, -8), scene);
  eye.setTarget(new Vector3(3, 3, 0));
  scene.activeCamera = eye;
  scene.render();
  const [x, y] = [scene.getEngine().getRenderWidth() / 2, scene.getEngine().getRenderHeight() / 2];
  expect([map.worldClick(x, y, 6), sent.length]).toEqual([false, 0]);
  expect([map.worldClick(x, y, Number.POSITIVE_INFINITY), sent.length]).toEqual([true, 1]);
});
