/** Builds the heads-up display, and the effects and sounds of players and monsters. */

import { StepTimer } from "#audio/footsteps";
import { distanceGain, nearGain } from "#audio/hearing";
import { MonsterVoices } from "#audio/monster-voices";
import type { EntityView } from "#entities/view/entity-view";
import { uiRoot } from "#platform/page/page";
import { deviceBudget } from "#platform/settings/device-profile";
import { effectiveQuality } from "#platform/settings/settings-store";
import type { LoadedWorld } from "#session/load-map";
import type { WorldSession } from "#session/session-state";
import { groundDistance } from "#shared/ground-distance";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { GameHud } from "#ui/hud/game-hud";
import { DeathEffects } from "#world/particles/death-effects";
import { StoneMists } from "#world/particles/stone-mists";

export interface ViewParts {
  hud: GameHud;
  entities: EntityView;
  /** Plays a sound that carries far. */
  playNear(key: string, x: number, z: number): void;
  /** Metres from the camera target. */
  hearingDistance(x: number, z: number): number;
  voices: MonsterVoices;
  footsteps: StepTimer;
  hooves: StepTimer;
}

/** Ms between two steps, and until the first step. */
const FOOTSTEPS = [400 / 1.5, 120] as const;
const HOOVES = [270, 90] as const;

export function buildViews(session: WorldSession, world: LoadedWorld): ViewParts {
  const { map, scene, textures, settings, sound, camera, entities } = world;
  const hud = new GameHud(uiRoot, world.labels);
  hud.root.hidden = true; // until all is built: buttons would do nothing yet, and each new part would cause a layout
  hud.lowHpPercent = map.rules.feel?.lowHpPercent ?? 25;
  const place = respawnPlace(map);
  if (place) hud.respawnWhere = place;

  entities.selfId = session.selfId;
  const quality = effectiveQuality(settings.state.quality);
  const mists = new StoneMists(scene, textures, quality);
  entities.setStoneMists(mists);
  const deaths = new DeathEffects(scene, textures, deviceBudget().fewerEffects, quality === "low");
  entities.setDeathFx(deaths);
  settings.onQuality((_, effects) => {
    mists.setQuality(effects);
    deaths.setLow(effects === "low");
  });

  const hearingDistance = (x: number, z: number) => {
    const { target } = camera.camera;
    return groundDistance(x - target.x, z - target.z);
  };
  const playNear = (key: string, x: number, z: number) => {
    const gain = nearGain(hearingDistance(x, z));
    if (gain > 0) sound.play(key, gain);
  };
  entities.onHorseSound = (kind, x, z) => {
    const gain = distanceGain(hearingDistance(x, z));
    if (gain === 0) return; // a silent sound would use up one of the few channels
    if (kind === "neigh") sound.play("horse.neigh", gain);
    else sound.play("hoof.soft", gain * 0.6);
  };
  const voices = new MonsterVoices({
    play: (key, gain, rate, group) => sound.play(key, gain, rate, group),
    info: (type) => ownEntry(map.monsters, type) ?? null,
  });
  return {
    hud,
    entities,
    playNear,
    hearingDistance,
    voices,
    footsteps: new StepTimer(...FOOTSTEPS),
    hooves: new StepTimer(...HOOVES),
  };
}

function respawnPlace(map: MapInfo): string | null {
  if (map.dungeon) return "bölüm girişinde";
  if (map.arena) return "meydanın girişinde";
  return map.guildWar ? "loncanın üssünde" : null;
}
