import type { Camp } from "../content/maps/game-map";
import { MONSTERS } from "../content/monsters";
import { when } from "../room/events";
import type { WorldRoom } from "../room/world-room";
import { eventFactor } from "./happy-hours";
import { Monster, placeAround } from "./monster";

const RETURNS_AFTER_MS = { normal: 14_000, stone: 90_000, boss: 300_000 };
const ELITE_SHARE = 0.06;

type Ground = Pick<WorldRoom, "map" | "channel">;

/** When each boss of the world stands up again. Kept beyond the rooms: an empty map must not bring it back sooner. */
export class BossRests {
  private readonly returns = new Map<string, number>();

  of(ground: Ground, type: string): number {
    return this.returns.get(keyOf(ground, type)) ?? 0;
  }

  set(ground: Ground, type: string, at: number): void {
    this.returns.set(keyOf(ground, type), at);
  }
}

export function populateCamps(room: WorldRoom): void {
  const rests = room.world.part(BossRests);
  for (const camp of room.map.camps)
    for (let count = 0; count < camp.count; count++) {
      const left = rests.of(room, camp.monsterId) - Date.now();
      if (left > 0) room.after(left, () => spawn(room, camp));
      else spawn(room, camp);
    }
}

when("fell", (room, { home, def, type }) => {
  const camp = room.map.camps.find((known) => known === home);
  if (!camp) return;
  const rain = def.kind === "stone" ? eventFactor("metin") : 1;
  const ms = (RETURNS_AFTER_MS[def.kind] * (0.8 + Math.random() * 0.4)) / rain;
  if (def.kind === "boss") room.world.part(BossRests).set(room, type, Date.now() + ms);
  room.after(ms, () => spawn(room, camp));
});

function spawn(room: WorldRoom, camp: Camp): void {
  const def = MONSTERS[camp.monsterId]!;
  const isNormal = def.kind === "normal";
  const place = room.freePlace(isNormal ? placeAround(camp, Math.random() * 2 * Math.PI, def) : camp);
  room.addMonster(new Monster(camp.monsterId, camp, place, isNormal && Math.random() < ELITE_SHARE));
}

function keyOf({ map, channel }: Ground, type: string): string {
  return `${map.id}#${channel}:${type}`;
}
