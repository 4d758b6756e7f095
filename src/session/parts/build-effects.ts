/** Builds the light and particle effects of game events. */

import { gameEvents } from "#control/game-events";
import { LootSparkle } from "#entities/loot/loot-sparkle";
import { stoneMistColor } from "#entities/monsters/death-style";
import { monsterLook } from "#entities/monsters/monster-looks";
import { BossFx } from "#fx/boss/boss-fx";
import { FightEffects } from "#fx/fight-effects";
import type { WorldPoint } from "#fx/locate";
import { skipWhileHidden } from "#fx/skip-while-hidden";
import { warmUpBossFx } from "#fx/warm-up";
import { effectiveQuality } from "#platform/settings/settings-store";
import type { LoadedWorld } from "#session/load-map";
import type { WorldSession } from "#session/session-state";
import type { EntityId } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import { BuffAuras } from "#world/objects/buff-auras";
import type { Rgb } from "#world/scene/rgb";
import type { ViewParts } from "./build-views";

export interface EffectParts {
  auras: BuffAuras;
  bossFx: BossFx;
  fightFx: FightEffects;
}

/** From this upgrade level on, the effect is larger. */
const GREAT_UPGRADE = 7;
const UNKNOWN_STONE: Rgb = [0.8, 0.85, 0.9];

export function buildEffects(session: WorldSession, world: LoadedWorld, views: ViewParts): EffectParts {
  const { scene, textures, settings, map, camera } = world;
  const { entities, playNear, hearingDistance } = views;
  const quality = effectiveQuality(settings.state.quality);
  const auras = new BuffAuras(scene, textures, quality);
  const bossFx = new BossFx(scene, textures, quality, (x, z) => playNear("boss.enrage", x, z));
  bossFx.bodyRadius = (type) => map.monsters[type]?.hitRadius ?? 1;
  const fightFx = new FightEffects({
    scene,
    textures,
    quality,
    map,
    selfId: session.selfId,
    room: session.room,
    bodies: entities,
    focus: camera.camera.target,
    hearingDistance,
  });
  session.afterFirstFrame.push(() => warmUpBossFx(bossFx), ...fightFx.warmUp());
  const sparkle = new LootSparkle(scene, textures, quality);
  entities.setLootQuality(quality);
  gameEvents.on("lootDrop", ({ id, x, z, rarity }) => sparkle.add(id, x, z, rarity));
  gameEvents.on("lootGone", ({ id }) => sparkle.remove(id));
  celebrate(session, world, fightFx);
  settings.onQuality((_, effects) => {
    auras.setQuality(effects);
    bossFx.setQuality(effects);
    fightFx.setQuality(effects);
    sparkle.setQuality(effects);
    entities.setLootQuality(effects);
  });
  return { auras, bossFx, fightFx };
}

/** Each game event starts a short effect in `scheduler` and a longer one in `events`. */
function celebrate(session: WorldSession, { map }: LoadedWorld, { scheduler, events }: FightEffects): void {
  const own: WorldPoint = { x: 0, y: 0, z: 0 };
  /** Where the own character is drawn. Reuses its result. */
  const ownPoint = (): WorldPoint | null => {
    const at = session.position ?? session.me();
    return at && placeOnGround(own, at.x, at.z);
  };
  const stoneColor = (id: EntityId): Rgb => {
    const type = session.room.state.monsters.get(id)?.type;
    const stone = type === undefined ? undefined : map.monsters[type];
    return stone ? stoneMistColor(stone.mistColor, monsterLook(stone.model).color) : UNKNOWN_STONE;
  };
  const teleport = () => {
    const at = ownPoint();
    if (at) scheduler.playAt("teleport", at.x, at.z, session.facing);
  };

  const on: typeof gameEvents.on = (event, show) => gameEvents.on(event, skipWhileHidden(show));
  on("levelUp", () => {
    const at = ownPoint();
    if (!at) return;
    scheduler.playAt("levelUp", at.x, at.z, session.facing);
    events.levelUp(ownPoint);
  });
  on("upgrade", ({ ok, plus }) => {
    const at = ownPoint();
    if (!at) return;
    const great = ok && plus >= GREAT_UPGRADE;
    scheduler.playAt(ok ? "upgradeOk" : "upgradeFail", at.x, at.z, session.facing, 1, great ? 1 : 0);
    if (ok) events.upgradeOk(at, great);
    else events.upgradeFail(at);
  });
  on("bossSpawn", ({ x, z }) => {
    scheduler.playAt("bossSpawn", x, z);
    events.bossSpawn(placeOnGround({ x, y: 0, z }, x, z));
  });
  on("stoneBreak", ({ id, x, z }) => {
    scheduler.playAt("stoneBreak", x, z);
    events.stoneBreak(placeOnGround({ x, y: 0, z }, x, z), stoneColor(id));
  });
  on("teleportOut", teleport);
  on("teleportIn", teleport);
}

function placeOnGround(out: WorldPoint, x: number, z: number): WorldPoint {
  out.x = x;
  out.y = groundHeight(x, z);
  out.z = z;
  return out;
}
