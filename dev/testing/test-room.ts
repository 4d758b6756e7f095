/** For tests: draws a room with the real models, but without a GPU. */
import "./models-from-disk"; // before all modules that load models
import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Scene } from "@babylonjs/core/scene";
import { vi } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { DropState, MonsterState, PlayerState } from "#shared/protocol/room-state";
import "#world/scene/engine-features";
import { ModelCache } from "#entities/models/model-cache";
import { PRELOAD_MODELS } from "#entities/models/model-catalogue";
import { EntityView } from "#entities/view/entity-view";

export interface TestRoom {
  scene: Scene;
  view: EntityView;
  players: Map<string, PlayerState>;
  monsters: Map<string, MonsterState>;
  drops: Map<string, DropState>;
  /** Draws frames for `seconds`, each `frameMs` (100) apart, while models go on loading. */
  pass(seconds: number, frameMs?: number): Promise<void>;
}

/** `bodies`: keys of the models that are loaded before the first frame. */
export async function openTestRoom(map: MapInfo, bodies = [...PRELOAD_MODELS, "horse"]): Promise<TestRoom> {
  const pen: object = new Proxy({}, { get: () => () => pen, set: () => true });
  vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue(pen as never);
  const engine = new NullEngine();
  const scene = new Scene(engine);
  scene.useConstantAnimationDeltaTime = true;
  const camera = new ArcRotateCamera("camera", 0, 1, 20, Vector3.Zero(), scene);
  const shadows = new ShadowGenerator(64, new DirectionalLight("sun", Vector3.Down(), scene));
  const models = new ModelCache(scene);
  await models.loadAll(bodies, [], () => {});
  const view = new EntityView(scene, models, shadows, map, document.body);
  view.selfId = "me";
  const room = {
    players: new Map<string, PlayerState>(),
    monsters: new Map<string, MonsterState>(),
    drops: new Map<string, DropState>(),
  };
  let now = performance.now();
  return {
    scene,
    view,
    ...room,
    async pass(seconds, frameMs = 100) {
      for (const end = now + seconds * 1000; now < end; now += frameMs) {
        view.sync(room, now);
        view.update(now, frameMs / 1000, camera, null);
        engine.beginFrame();
        scene.render();
        engine.endFrame();
        view.placeLabels();
        await new Promise((done) => setTimeout(done));
      }
    },
  };
}
