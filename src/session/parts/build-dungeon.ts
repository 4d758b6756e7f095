/** Builds the entrances of dungeons, and the doors, lives and stages inside. */

import type { LoadedWorld } from "#session/load-map";
import type { WorldSession } from "#session/session-state";
import { firstFreeSlot } from "#shared/items/bag";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Point } from "#shared/protocol/words";
import type { DungeonRun } from "#shared/protocol/world/dungeon";
import { DEATH_LIMIT_TEXT } from "#shared/quests/dungeon-texts";
import { DungeonController } from "#windows/dungeon/dungeon-controller";
import { placeableSlots } from "#windows/inventory/bag-rows";
import type { InterfaceParts } from "./build-interface";
import type { ViewParts } from "./build-views";

export interface DungeonParts {
  dungeon: DungeonController;
}

export function buildDungeon(
  session: WorldSession,
  world: LoadedWorld,
  { hud, entities, ui }: ViewParts & InterfaceParts,
): DungeonParts {
  const { map, grid, doors } = world;
  const dungeon = new DungeonController({
    host: hud.root,
    gate: map.dungeonGate ?? null,
    inside: map.dungeon?.name ?? null,
    overLevel: map.dungeon?.overLevel ?? null,
    npcRange: map.rules.npcRange,
    otherNpcs: otherNpcs(map),
    send: session.send,
    pos: session.pos,
    self: () => session.self,
    isBagFull: () => session.self !== null && firstFreeSlot(session.self.inventory, placeableSlots(session.self)) < 0,
    notice: (text, kind) => hud.notice(text, kind),
    chat: (text) => ui.chat.addSystem(text),
    banner: (text) => ui.banner.push(text, "medium", "title"),
    party: () => ({ size: session.partySize, leader: session.self?.name === session.partyLeader }),
    pickAt: (x, y) => entities.pickAtScreen(x, y),
  });

  let opened = 0;
  const openDoors = ({ doorsOpen }: DungeonRun) => {
    for (; opened < doorsOpen && opened < doors.length; opened++) grid.remove(doors[opened]!);
    world.dungeon?.setDoors(doorsOpen);
  };
  session.messages.route({
    dungeonPrompt: (prompt) => void dungeon.onPrompt(prompt),
    dungeonPromptEnd: () => dungeon.onPromptEnd(),
    dungeon(run, arrivedAt) {
      dungeon.onView(run, arrivedAt);
      hud.deathOverride = run.outAt > 0 ? DEATH_LIMIT_TEXT : null;
      openDoors(run);
    },
  });
  return { dungeon };
}

function otherNpcs({
  npc,
  teleporter,
  merchant,
  crafter,
  market,
  storage,
  scholar,
  questNpc,
  stable,
}: MapInfo): Point[] {
  const places = [npc, teleporter, merchant, crafter, market, storage, scholar, questNpc, stable];
  return places.filter((place) => place !== undefined);
}
