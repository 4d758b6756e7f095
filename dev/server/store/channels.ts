import type { ChannelLoad, ChannelStatus } from "#shared/protocol/world/channels";
import { mapOf } from "../content/maps/maps";
import type { World } from "./world";

const ROOM_FOR = 60;

/** Empty on a map without channels. */
export function channelsOf(world: World, mapId: string): ChannelStatus[] {
  return Array.from({ length: mapOf(mapId).channels }, (_, index) => {
    const channel = index + 1;
    return { channel, status: load(playersOn(world, mapId, channel)) };
  });
}

function playersOn(world: World, mapId: string, channel: number): number {
  let count = 0;
  for (const { character } of world.online.values()) {
    const { place, dungeon } = character;
    if (!dungeon && place.mapId === mapId && place.channel === channel) count += 1;
  }
  return count;
}

function load(players: number): ChannelLoad {
  if (players === 0) return "empty";
  if (players >= ROOM_FOR) return "full";
  return players >= ROOM_FOR / 2 ? "busy" : "normal";
}
