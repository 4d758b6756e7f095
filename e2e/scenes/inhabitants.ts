/**
 * Life in a land without a server: people, horses, and wherever the camera looks, a player and three monsters of the
 * area.
 */
import type { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import type { Scene } from "@babylonjs/core/scene";
import { buildPaddock } from "#entities/horses/paddock";
import type { ModelCache } from "#entities/models/model-cache";
import { EntityView } from "#entities/view/entity-view";
import { npcPosts } from "#session/parts/place-npcs";
import { layoutPaddock } from "#shared/layout/paddock";
import { rectCentre } from "#shared/layout/zones";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { DropState, MonsterState, PlayerState } from "#shared/protocol/room-state";
import { finish } from "#shared/steps";
import { monsterEntry, playerEntry } from "./room-entries";

export interface Inhabitants {
  /** `ahead`: the way the player looks, in radians from +x towards +z. */
  gather(x: number, z: number, ahead: number): void;
  frame(camera: ArcRotateCamera): void;
}

const FRAME_MS = 16;

export function inhabit(
  scene: Scene,
  models: ModelCache,
  shadows: ShadowGenerator,
  map: MapInfo,
  pbr: boolean,
): Inhabitants {
  const labels = document.createElement("div");
  const view = new EntityView(scene, models, shadows, map, labels);
  view.selfId = "p0";
  for (const { x, z, facing, options } of npcPosts(map)) view.addNpc(x, z, facing, options);
  const players = new Map<string, PlayerState>();
  const monsters = new Map<string, MonsterState>();
  const state = { players, monsters, drops: new Map<string, DropState>() };
  const town = map.zones.find(({ kind }) => kind === "town");
  if (map.stable && !map.dungeon) {
    finish(buildPaddock(scene, view.stable, layoutPaddock(map.stable, town && rectCentre(town)), shadows, pbr));
  }
  let now = 1000;

  return {
    gather(x, z, facing) {
      players.clear();
      monsters.clear();
      players.set("p1", playerEntry(map, "warrior", 50, { x, z, facing }));
      if (town && x > town.x1 && x < town.x2 && z > town.z1 && z < town.z2) return;
      const distance = (at: { x: number; z: number }) => Math.hypot(at.x - x, at.z - z);
      const near = map.spawns.toSorted((a, b) => distance(a) - distance(b)).map(({ monsterId }) => monsterId);
      for (const [index, monsterId] of (map.dungeon?.monsters ?? near).slice(0, 3).entries()) {
        const [way, far] = [facing + (index - 1) * 0.6, 6 + index];
        const place = { x: x + Math.cos(way) * far, z: z + Math.sin(way) * far, facing: way + Math.PI };
        monsters.set(`m${index}`, monsterEntry(monsterId, place));
      }
    },
    frame(camera) {
      now += FRAME_MS;
      view.sync(state, now);
      view.update(now, FRAME_MS / 1000, camera, null);
    },
  };
}
