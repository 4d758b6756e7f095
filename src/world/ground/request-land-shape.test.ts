// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { TimeSlices } from "#platform/page/time-slices";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { themeVariant } from "#world/scene/map-themes";
import { requestLandShape } from "./request-land-shape";

const map = {
  size: 100,
  theme: { props: "ova", terrain: { hill: 2, edge: 8, seed: 3, rough: 0.5 } },
  zones: [{ kind: "town", x1: -20, z1: -20, x2: 20, z2: 20 }],
  npc: { x: 5, z: 5 },
  ...{ teleporter: { x: 0, z: 9 }, merchant: { x: 8, z: 0 }, crafter: { x: -8, z: 0 } },
  ...{ points: [], gates: [], spawns: [], npcs: [] },
} as unknown as MapInfo;
const plan = { map, look: themeVariant("ova", true), quality: "low" } as const;

afterEach(() => vi.unstubAllGlobals());

test.each([
  ["has none", undefined],
  [
    "does not get its file",
    class extends EventTarget {
      onerror = () => {};
      terminate(): void {}
      postMessage(): void {
        setTimeout(() => this.onerror());
      }
    },
  ],
])("the page shapes the land itself when its worker %s", async (_, Worker) => {
  vi.stubGlobal("Worker", Worker);
  const { layout, heights, ground, grass } = await requestLandShape(plan, new TimeSlices());
  expect(layout.props.length).toBeGreaterThan(20);
  expect(heights!.h.some((height) => height > 4)).toBe(true);
  expect(grass.length).toBeGreaterThan(3);
  expect([...ground.layers.keys()]).toEqual(expect.arrayContaining(["groundPatches0", "groundRoads", "groundTown"]));
});
