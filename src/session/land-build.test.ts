// @vitest-environment happy-dom
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { expect, test, vi } from "vitest";
import { ServerApi } from "#platform/server/server-api";
import { terrainGrid } from "#world/ground/ground-height";

const page = vi.hoisted(() => {
  document.body.append(Object.assign(document.createElement("canvas"), { id: "game" }));
  return { loadModels: vi.fn() };
});
vi.mock("./load-models", () => ({ PLAYER_BODIES: [], ...page }));
vi.mock("./prefetch", () => ({ prefetchMap() {} }));
vi.mock("#world/ground/request-land-shape", () => ({
  requestLandShape: async () => ({ layout: { colliders: [] }, heights: {} }),
}));
vi.mock("#world/scene/engine", () => ({
  createEngine() {
    const engine = Object.assign(new NullEngine(), { getGlInfo: () => ({ renderer: "" }) });
    return { engine, scene: new Scene(engine) };
  },
}));

import { dropLand, prepareLand } from "./land-build";

test("a land that nobody enters any more lays no hills under the next one, however late its last file comes", async () => {
  vi.spyOn(ServerApi, "map").mockResolvedValue({ theme: { props: "ova" }, zones: [], size: 200 } as never);
  let arrive = (_models: object) => {};
  page.loadModels.mockReturnValue(
    new Promise((resolve) => {
      arrive = resolve;
    }),
  );
  const { land } = prepareLand("ova");
  await vi.waitFor(() => expect(page.loadModels).toHaveBeenCalled());
  dropLand();
  arrive({});
  await expect(land).rejects.toThrow();
  expect(terrainGrid()).toBeNull();
});
