import { GateWindow } from "#windows/dungeon/gate-window";
import { teleportRows } from "#windows/teleporter/teleport-rows";
import { TeleportWindow } from "#windows/teleporter/teleport-window";
import { mapInfo } from "../../server/content/map-info";
import { MAPS } from "../../server/content/maps/maps";
import { buildDisplay, type Display } from "../display";
import type { Stage } from "../stage";

const WAYS: Record<string, (stage: Stage, display: Display) => void> = {
  big: (_, { world }) => world.toggleBig(),
  channels() {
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
  const display = buildDisplay(stage);
  WAYS[way]?.(stage, display);
}
