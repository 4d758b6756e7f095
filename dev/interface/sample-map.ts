import type { MonsterState, PlayerState } from "#shared/protocol/room-state";
import { ChannelPanel } from "#windows/channels/channel-panel";
import { WorldBossList } from "#windows/maps/world-boss-list";
import { WorldMap } from "#windows/maps/world-map";
import type { Stage } from "./stage";

const MINUTE = 60_000;

/** Shows the minimap. */
export function showMap({ hud, map, log }: Stage): WorldMap {
  const monster = (type: string, x: number, z: number, elite = false) => ({
    state: { type, elite, dead: false, hp: 700, maxHp: 1_000 } as MonsterState,
    avatar: { x, z },
  });
  const player = (name: string, x: number, z: number, guild = "") => ({
    state: { name, level: 24, guild, dead: false } as PlayerState,
    avatar: { x, z },
  });
  const bosses = new WorldBossList();
  const now = Date.now();
  const lands = ["Başlangıç Ovası", "Kızılyaprak Ormanı", "Fısıltı Vadisi", "Altınkum Çölü", "Ayazdağ", "Korkaya"];
  const list = lands.map((mapName, index) => ({
    entityId: `boss${index}`,
    name: index % 2 ? "Boşluk Hükümdarı" : "Koca Pençe",
    level: 10 + index * 12,
    mapId: index === 0 ? map.id : `land${index}`,
    mapName,
    channel: 1,
    alive: index % 3 !== 1,
    hpPct: 64,
    respawnAt: now + 12 * MINUTE,
    x: 80,
    z: -70,
  }));
  bosses.apply({ now, list }, now);
  const world = new WorldMap(hud, {
    map,
    monsters: new Map([
      ["boss0", monster("old_claw", 80, -70)],
      ["a", monster("wolf", 50, 60)],
      ["b", monster("wolf", 56, 66, true)],
      ["c", monster("stone_ova", -60, 40)],
    ]),
    players: new Map([
      ["p", player("Tuğrulhanzadeler", 10, 30)],
      ["q", player("Şirinhanımefendi", 16, 34, "Bozkurtoğulları1")],
      ["r", player("Gülbaharhanımkız", -8, 22)],
    ]),
    selfId: "me",
    pos: () => ({ x: 4, z: 2 }),
    facing: () => 0.8,
    route: () => [
      { x: 4, z: 2 },
      { x: 30, z: 0 },
      { x: 56, z: 52 },
    ],
    onTravel: (mark) => log("travel", mark),
    questMarker: () => "available",
    stableMarker: () => null,
    questGoals: () => [{ x: -70, z: -60 }],
    party: () => new Set(["r"]),
    far: () => [],
    guild: () => "Bozkurtoğulları1",
    duelRing: () => null,
    bosses,
    imageTier: "high",
  });
  const channels = new ChannelPanel(hud, world.el, {
    switchTo: (channel) => log("channel", channel),
    refresh: () => log("channels"),
  });
  const loads = ["empty", "normal", "busy", "full"] as const;
  channels.apply({ channel: 1, list: loads.map((status, index) => ({ channel: index + 1, status })) });
  setInterval(() => world.update(performance.now()), 200);
  return world;
}
