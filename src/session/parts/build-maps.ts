/** Builds the minimap, the world map, the list of great bosses and the channels. */

import { dateAt } from "#platform/page/date-at";
import type { LoadedWorld } from "#session/load-map";
import type { WorldSession } from "#session/session-state";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { ServerMessages } from "#shared/protocol/messages";
import { ChannelPanel } from "#windows/channels/channel-panel";
import { bossesOnChannel } from "#windows/channels/channel-rows";
import { travelRoute } from "#windows/maps/minimap-marks";
import { WorldBossList } from "#windows/maps/world-boss-list";
import { WorldMap } from "#windows/maps/world-map";
import type { ViewParts } from "./build-views";

export interface MapParts {
  worldMap: WorldMap;
  channels: ChannelPanel;
}

/** Browser windows smaller than this get the smaller map image, pixels. */
const SMALL_WINDOW = 600;

export function buildMaps(
  session: WorldSession,
  { map, settings }: LoadedWorld,
  { hud, entities }: ViewParts,
): MapParts {
  const bosses = new WorldBossList();
  const small = Math.min(innerWidth, innerHeight) < SMALL_WINDOW;
  const worldMap = new WorldMap(hud.root, {
    map,
    monsters: entities.monsters,
    players: entities.players,
    selfId: session.selfId,
    pos: session.pos,
    facing: () => session.facing,
    route() {
      const pilot = session.parts?.autopilot;
      return pilot?.state === "travelling" && session.position ? travelRoute(session.position, pilot.waypoints) : null;
    },
    onTravel: (mark) => session.parts?.travel(mark),
    questMarker: () => entities.npcMarker("quest"),
    stableMarker: () => entities.npcMarker("stable"),
    questGoals: () => session.parts?.questGoals() ?? [],
    party: () => entities.partyIds,
    far: () => session.farPlayers,
    guild: () => session.me()?.guild ?? "",
    duelRing: () => session.parts?.duelRing.info ?? null,
    bosses,
    imageTier: settings.state.quality === "low" || small ? "low" : "high",
  });
  const channels = new ChannelPanel(hud.root, worldMap.el, {
    switchTo: (channel) => session.send("channelSwitch", { channel }),
    refresh: () => session.send("channelList", EMPTY_PAYLOAD),
  });

  let heard: { message: ServerMessages["bosses"]; at: number } | null = null;
  const showBosses = () => {
    if (!heard) return;
    const { now, list } = heard.message;
    bosses.apply({ now, list: bossesOnChannel(list, channels.channel) }, heard.at);
  };
  session.messages.route({
    channels(view) {
      channels.apply(view);
      showBosses();
    },
    bosses(message, arrivedAt) {
      heard = { message, at: dateAt(arrivedAt) };
      showBosses();
    },
    channelCast(message, arrivedAt) {
      const refusal = channels.onCast(message, arrivedAt);
      if (refusal) hud.notice(refusal, "error");
    },
  });
  return { worldMap, channels };
}
