/** Builds the gates and hidden spots of a map, and sets how far everything is drawn. */

import { keyBindings } from "#control/input/key-bindings";
import { readShellInfo } from "#platform/native-bridge";
import { effectiveQuality } from "#platform/settings/settings-store";
import { isOpen } from "#session/add-townsfolk";
import type { LoadedWorld } from "#session/load-map";
import type { WorldSession } from "#session/session-state";
import type { Steps } from "#shared/steps";
import { FpsGuard } from "#world/culling/fps-guard";
import { installMeshCulling } from "#world/culling/mesh-culling";
import { cullParticles } from "#world/culling/particle-culling";
import { cullShadowCasters } from "#world/culling/shadow-caster-culling";
import { ViewDistanceController } from "#world/culling/view-distance";
import { freezeLand } from "#world/materials/frozen-materials";
import { HiddenSpot } from "#world/objects/hidden-spot";
import { MapGates } from "#world/objects/map-gates";
import type { ViewParts } from "./build-views";
import { PictureHold } from "./picture-hold";

export interface ObjectParts {
  hiddenSpot: HiddenSpot;
  /** Null on maps without gates to other maps. */
  gates: MapGates | null;
  pictureHold: PictureHold;
}

/** Metres within which the player can use a gate. */
const GATE_RANGE = 4.5;
/** Objects cast shadows from this many metres beyond the visible shadows, so that none pops up. */
const SHADOW_ALLOWANCE = 15;

export function* buildObjects(session: WorldSession, world: LoadedWorld, views: ViewParts): Steps<ObjectParts> {
  const { map, scene, veins } = world;
  const pictureHold = new PictureHold(scene);
  followQuality(world, pictureHold);
  followViewDistance(session, world, views);
  yield;

  const hiddenSpot = new HiddenSpot(scene);
  session.messages.route({
    veins: (message, arrivedAt) => veins.set(message, arrivedAt),
    hiddenSpot: (message, arrivedAt) => hiddenSpot.set(message, arrivedAt),
  });
  const gates = isOpen(map) && map.gates.length > 0 ? buildGates(session, world, views) : null;
  return { hiddenSpot, gates, pictureHold };
}

function buildGates(
  session: WorldSession,
  { scene, map, models }: LoadedWorld,
  { hud, entities }: ViewParts,
): MapGates {
  return new MapGates({
    scene,
    gates: map.gates,
    range: map.gateRange ?? GATE_RANGE,
    labels: hud.labels,
    low: models.lowDetail,
    send: session.send,
    pos: session.pos,
    level: () => session.self?.level ?? 1,
    notice: (text, kind) => hud.notice(text, kind),
    project: (x, height, z, out) => entities.project(x, height, z, out),
    key: () => keyBindings().label("interact"),
  });
}

function followQuality(world: LoadedWorld, pictureHold: PictureHold): void {
  const { settings, post, handle, scene, entities, paddock } = world;
  const apply = () => {
    const { quality } = settings.state;
    post.setQuality(quality);
    handle.applyQuality(quality);
    entities.setEdgeScale(quality === "low" ? 1 : 0.8);
    entities.setHorseShadows(quality !== "low");
    paddock?.setQuality(effectiveQuality(quality));
    freezeLand(scene);
  };
  apply();
  settings.onQuality(() => {
    apply();
    pictureHold.begin();
  });
}

function followViewDistance(session: WorldSession, world: LoadedWorld, { entities }: ViewParts): void {
  const { scene, engine, camera, handle, settings } = world;
  const distance = new ViewDistanceController({
    scene,
    camera: camera.camera,
    engine,
    baseFog: scene.fogDensity,
    skyDome: handle.sky?.dome.mesh ?? null,
    setEntityRange(range) {
      entities.viewRange = range;
    },
    setLodScale: (factor) => handle.setLodScale?.(factor),
  });
  const far = () => distance.far;
  const target = () => camera.camera.target;
  const reach = handle.shadowReach + SHADOW_ALLOWANCE;
  cullShadowCasters(handle.shadows, scene, target, () => reach);
  const culling = installMeshCulling(scene, far, ({ name }) => name.startsWith("real"));
  if (readShellInfo()?.debug) Object.assign(globalThis, { __zevraGrid: culling });
  cullParticles(scene, far);

  const guard = new FpsGuard(
    engine,
    () => settings.state.viewDistance,
    (step, scale) => {
      distance.apply(step);
      distance.setScale(scale);
    },
  );
  distance.apply(settings.state.viewDistance);
  // Not during the first frames: they are slow on every device, because shaders still compile.
  session.afterFirstFrame.push(() => guard.setEnabled(settings.state.fpsGuard));
  settings.onChange((state, changed) => {
    if (changed.includes("viewDistance")) guard.refresh();
    if (changed.includes("fpsGuard")) guard.setEnabled(state.fpsGuard);
  });
}
