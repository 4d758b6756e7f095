/*
 * Keeps the world map of the client up to date with distant players and the state of the bosses.
 * Players in the same room are sent each second. Boss news goes out on joining, every five
 * seconds, and at once when a boss falls.
 */
import type { FarPlayer, WorldBossRow } from "#shared/protocol/world/world-map";
import { MAPS } from "../content/maps/maps";
import { MONSTERS } from "../content/monsters";
import { when } from "../room/events";
import type { Player } from "../room/player";
import type { WorldRoom } from "../room/world-room";
import { BossRests } from "../simulation/camps";
import { distance } from "../simulation/geometry";
import { Parties } from "../store/parties";
import type { World } from "../store/world";

/** The client sees players nearer than this in the room itself. */
const SIGHT = 40;
const BOSS_NEWS_SECONDS = 5;
const PARTY_FLAG = 1;
const GUILD_FLAG = 2;
const DEAD_FLAG = 4;

when("joined", (player) => player.send("bosses", bossNews(player.world)));

when("second", (room, now) => {
  for (const player of room.players.values()) player.send("farPlayers", { p: farFrom(player) });
  // Taken from the clock, not from a counter, so no room has to remember when it last sent the
  // news.
  if (Math.floor(now / 1_000) % BOSS_NEWS_SECONDS === 0) room.tell("bosses", bossNews(room.world));
});

when("fell", (room, { def }) => {
  if (def.kind === "boss") room.tell("bosses", bossNews(room.world));
});

function farFrom(player: Player): FarPlayer[] {
  const party = player.world.part(Parties).of(player.character.id);
  return [...player.room.players.values()]
    .filter((other) => other !== player && distance(other.state, player.state) > SIGHT)
    .map(({ id, state, character }) => {
      // Each fact is one bit and they are joined into a number: a dead party member from another
      // guild gets 1 + 4 = 5.
      const flags =
        (party?.members.includes(character.id) ? PARTY_FLAG : 0) |
        (state.guild !== "" && state.guild === player.state.guild ? GUILD_FLAG : 0) |
        (state.dead ? DEAD_FLAG : 0);
      return [id, state.name, Math.round(state.x), Math.round(state.z), state.level, flags];
    });
}

/** Bosses of all maps and channels. Where nobody is, they stand unharmed. */
function bossNews(world: World): { now: number; list: WorldBossRow[] } {
  const now = Date.now();
  // Collected from the players online, so a room without anyone in it is absent here and its
  // bosses are judged by `respawnAt` alone.
  const rooms = new Set([...world.online.values()].map(({ room }) => room));
  const list: WorldBossRow[] = [];
  for (const map of MAPS.values())
    for (const { monsterId, x, z } of map.camps) {
      const def = MONSTERS[monsterId];
      if (def?.kind !== "boss") continue;
      // Channels start at 1, so a map with 0 channels adds no rows.
      for (let channel = 1; channel <= map.channels; channel++) {
        const room = [...rooms].find((known) => known.map === map && known.channel === channel);
        const alive = room ? livingBoss(room, monsterId) : null;
        const respawnAt = world.part(BossRests).of({ map, channel }, monsterId);
        // A dead boss also carries 100 in `hpPct`, so `alive` has to be read first. Rounding up
        // keeps a boss with 1 of 1000 points at 1 per cent instead of 0.
        list.push({
          mapId: map.id,
          mapName: map.name,
          channel,
          entityId: alive?.id ?? "",
          name: def.name,
          level: def.level,
          alive: room ? alive !== null : respawnAt <= now,
          hpPct: alive ? Math.ceil((alive.state.hp / alive.state.maxHp) * 100) : 100,
          respawnAt,
          x,
          z,
        });
      }
    }
  return { now, list };
}

function livingBoss(room: WorldRoom, type: string) {
  // Dead monsters can still be in the list, hence the test.
  for (const monster of room.monsters.values()) if (monster.type === type && !monster.state.dead) return monster;
  return null;
}
