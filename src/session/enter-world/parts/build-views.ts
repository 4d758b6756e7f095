/** The heads-up display, and everything that lives in the world. */
import { uiRoot } from "../../../boot/page/page";
import type { MapInfo } from "../../../shared/protocol/catalogue/map-info";
import { GameHud } from "../../../ui/hud/game-hud";
import type { LoadedWorld } from "../load-map";

export interface ViewParts {
  hud: GameHud;
}

export function buildViews({ map }: LoadedWorld): ViewParts {
  const hud = new GameHud(uiRoot);
  hud.lowHpPercent = map.rules.feel?.lowHpPercent ?? 25;
  const place = respawnPlace(map);
  if (place) hud.respawnWhere = place;
  return { hud };
}

function respawnPlace(map: MapInfo): string | null {
  if (map.dungeon) return "bölüm girişinde";
  if (map.arena) return "meydanın girişinde";
  return map.guildWar ? "loncanın üssünde" : null;
}
