/** Where the player has to go for a quest. */
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { QuestDef, QuestNpcRole, QuestStep } from "#shared/protocol/catalogue/quests";
import type { SelfView } from "#shared/protocol/self-view";
import type { Point } from "#shared/protocol/words";
import { questStatus, questTargetNpc } from "#shared/quests/quests";
import { stepGiverName } from "./quest-model";

export const NO_DESTINATION_TEXT = "Bu görev adımının gidilecek belli bir yeri yok";

export interface QuestGoal extends Point {
  kind: "npc" | "ground";
  label: string;
}

/** A text says why there is no such place. */
export function questTarget(chain: QuestDef, view: SelfView, map: MapInfo, pos: Readonly<Point>): QuestGoal | string {
  const { status, step } = questStatus(chain, view);
  if (!step || (status !== "active" && status !== "ready")) return NO_DESTINATION_TEXT;
  if (chain.map !== map.id) {
    const teleporter = map.dungeon ? undefined : map.teleporter; // dungeons name a place for him, but he isn't there
    return npcGoal(teleporter, `${chain.mapName}: Işınlayıcı`);
  }
  if (status === "ready" || step.objective === "talk") {
    return npcGoal(npcPlace(map, questTargetNpc(step)), stepGiverName(chain, step));
  }
  return nearestSpawn(step, map, pos);
}

function npcGoal(place: Readonly<Point> | undefined, label: string): QuestGoal | string {
  return place ? { kind: "npc", x: place.x, z: place.z, label } : NO_DESTINATION_TEXT;
}

function npcPlace(map: MapInfo, role: QuestNpcRole): Readonly<Point> | undefined {
  if (role === "quest") return map.questNpc;
  if (role === "stable" || role === "npc" || role === "merchant" || role === "crafter") return map[role];
  return map.teleporter;
}

function nearestSpawn(step: QuestStep, map: MapInfo, pos: Readonly<Point>): QuestGoal | string {
  const isWanted = wantedMonsters(step, map);
  let nearest: QuestGoal | null = null;
  let shortest = Number.POSITIVE_INFINITY;
  for (const { monsterId, x, z } of map.spawns) {
    const way = Math.hypot(x - pos.x, z - pos.z);
    if (way >= shortest || !isWanted(monsterId)) continue;
    shortest = way;
    nearest = { kind: "ground", x, z, label: ownEntry(map.monsters, monsterId)?.name ?? step.label };
  }
  return nearest ?? NO_DESTINATION_TEXT;
}

function wantedMonsters({ objective, target, sources }: QuestStep, map: MapInfo): (monsterId: string) => boolean {
  if (objective === "collect") return (id) => sources?.includes(id) === true;
  if (objective === "kill" && target === "*") return (id) => ownEntry(map.monsters, id)?.kind === "normal";
  const isHunt = objective === "kill" || objective === "boss" || objective === "stone";
  return (id) => isHunt && id === target;
}
