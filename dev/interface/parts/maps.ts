import type { MonsterState, PlayerState } from "#shared/protocol/room-state";
import { ChannelPanel } from "#windows/channels/channel-panel";
import { GateWindow } from "#windows/dungeon/gate-window";
import { WorldBossList } from "#windows/maps/world-boss-list";
import { WorldMap } from "#windows/maps/world-map";
import { teleportRows } from "#windows/teleporter/teleport-rows";
import { TeleportWindow } from "#windows/teleporter/teleport-window";
import { mapInfo } from "../../server/content/map-info";
import { MAPS } from "../../server/content/maps/maps";
import { buildDisplay } from "../display";
import type { Stage } from "../stage";

const MINUTE = 60_000;

const WAYS: Record<string, (stage: Stage) => void> = {
  big: (stage) => showMap(stage).toggleBig(),
  channels(stage) {
    showMap(stage);
    document.querySelector<HTMLElement>(".channel-badge")?.click();
  },
  teleporter({ hud, map, self, log }) {
    const window = new TeleportWindow(
      hud,
      (id) => log("travel", id),
      (kind) => log("arena", kind),
    );
    window.open(teleportRows(map.maps, map.id, 60, self.gold), []);
  },
  gate({ hud, self, log }) {
    const gates = [...MAPS.keys()].flatMap((id) => mapInfo(id).dungeonGate ?? []);
    const window = new GateWindow(hud, gates.at(-1)!, () => log("enter"));
    window.write(99, self.gold, { size: 3, leader: false });
    window.open();
  },
};

export const ways = Object.keys(WAYS);

export function show(stage: Stage, way: string): void {
  buildDisplay(stage);
  WAYS[way]?.(stage);
}

/** The round one in its corner. */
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
