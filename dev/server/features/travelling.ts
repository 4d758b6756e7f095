import { id, record } from "../checks";
import { TELEPORTS } from "../content/map-info";
import { mapOf } from "../content/maps/maps";
import { refused } from "../room/answers";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { distance } from "../simulation/geometry";

/** Distance from the gate that leads back, at which players arrive. */
const ARRIVAL_METRES = 7;
const LENIENCY = 1.5;

on("mapGate", record({ gateId: id }), (player, { gateId }) => {
  const { room, character, state } = player;
  const gate = room.map.gates.find((known) => known.id === gateId);
  if (!gate || state.dead) return refused("Şu an bu geçitten geçemezsin");
  if (distance(gate, state) > (room.info.gateRange ?? 4.5) + LENIENCY) return refused("Geçide yaklaş");
  const { minLevel, name } = mapOf(gate.target);
  if (character.level < minLevel) return refused(`${name} için en az Sv. ${minLevel} olmalısın`);
  enterMap(player, gate.target);
  return undefined;
});

on("teleport", record({ mapId: id }), (player, { mapId }) => {
  const { room, character, state } = player;
  const target = TELEPORTS.find((known) => known.id === mapId);
  if (!target || mapId === room.map.id) return refused("Oraya ışınlanılmaz");
  if (state.dead || !player.isNear(room.info.teleporter)) return refused("Işınlayıcı'nın yanına git");
  if (character.level < target.minLevel) return refused(`${target.name} için en az Sv. ${target.minLevel} olmalısın`);
  if (character.gold < target.cost) return refused("Yeterli altının yok");
  character.gold -= target.cost;
  enterMap(player, mapId, mapOf(mapId).start);
  return undefined;
});

/** Through the gate that leads back, unless another place is given. */
export function enterMap(player: Player, mapId: string, place = arrivalFrom(player.room.map.id, mapId)): void {
  const { channels } = mapOf(mapId);
  const channel = channels === 0 ? 0 : Math.min(channels, Math.max(1, player.character.place.channel));
  player.travel({ mapId, channel, x: place.x, z: place.z });
}

function arrivalFrom(from: string, mapId: string): { x: number; z: number } {
  const { gates, start } = mapOf(mapId);
  const back = gates.find(({ target }) => target === from);
  if (!back) return start;
  return { x: back.x + Math.sin(back.yaw) * ARRIVAL_METRES, z: back.z + Math.cos(back.yaw) * ARRIVAL_METRES };
}
