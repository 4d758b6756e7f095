/** Where a map's NPCs stand, and which way they face. */
import type { NpcOptions } from "#entities/view/npc-views";
import { rectCentre } from "#shared/layout/zones";
import type { MapInfo, NpcPlace } from "#shared/protocol/catalogue/map-info";
import type { Point } from "#shared/protocol/words";

export interface NpcPost extends Point {
  facing: number;
  options: NpcOptions;
}

type Look = "south" | "north" | "town" | "centre";

interface NpcRow {
  place: Point | undefined;
  look: Look;
  options: NpcOptions;
  /** Left out in dungeons, even if the map has a place for it. */
  outdoors?: boolean;
}

export function npcPosts(map: MapInfo): NpcPost[] {
  const town = map.zones.find(({ kind }) => kind === "town");
  const centre = town ? rectCentre(town) : { x: 0, z: 0 };
  return npcRows(map).flatMap(({ place, look, options, outdoors }) => {
    if (!place || (outdoors && map.dungeon)) return [];
    return [{ x: place.x, z: place.z, facing: facingOf(look, place, centre), options }];
  });
}

function npcRows(map: MapInfo): NpcRow[] {
  const { npc, stable, teleporter, merchant, crafter, dungeonGate, market, storage, scholar, questNpc } = map;
  return [
    { place: npc, look: "south", options: { model: "npcSmith" }, outdoors: true },
    {
      place: stable,
      look: "town",
      options: { id: "stable", label: nameOf(stable), model: "npcMerchant", tint: [0.8, 0.9, 0.68] },
    },
    {
      place: teleporter,
      look: "north",
      options: { id: "teleporter", label: "Işınlayıcı", model: "npcTeleporter" },
      outdoors: true,
    },
    {
      place: merchant,
      look: "south",
      options: { id: "merchant", label: "Satıcı", model: "npcMerchant" },
      outdoors: true,
    },
    {
      place: crafter,
      look: "centre",
      options: { id: "crafter", label: "Minik", model: "npcVendor", scale: [1.3, 1.3, 1.3], tint: [1, 0.84, 0.66] },
      outdoors: true,
    },
    {
      place: dungeonGate,
      look: "town",
      options: { id: "dungeon", label: dungeonGate?.npcName, model: "npcGuard", tint: [0.78, 0.76, 0.86] },
    },
    { place: market, look: "south", options: { id: "market", label: "Pazarcı", model: "npcVendor" } },
    {
      place: storage,
      look: "town",
      options: { id: "storage", label: "Depocu", model: "npcMerchant", tint: [0.72, 0.8, 0.98] },
      outdoors: true,
    },
    {
      place: scholar,
      look: "town",
      options: { id: "scholar", label: "Bilgin", model: "npcTeleporter", tint: [0.72, 1, 0.8] },
      outdoors: true,
    },
    { place: questNpc, look: "centre", options: { id: "quest", label: nameOf(questNpc), model: "npcGuard" } },
  ];
}

const nameOf = (place: NpcPlace | undefined): string | undefined => place?.name;

function facingOf(look: Look, { x, z }: Point, town: Point): number {
  if (look === "south") return -Math.PI / 2;
  if (look === "north") return Math.PI / 2;
  return look === "town" ? Math.atan2(town.z - z, town.x - x) : Math.atan2(-z, -x);
}
