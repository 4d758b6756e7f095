/** Hidden spots and ore veins that the player can use, and the hints about them. */
import { keyBindings } from "#control/input/key-bindings";
import type { RunningSession, WorldSession } from "./session-state";

/** Reach in metres if the map doesn't set one. */
const DEFAULT_RANGE = 3;
/** Ms between two hints of a kind. The first hint also waits this long after the page has loaded. */
const HINT_PAUSE = { spot: 15_000, vein: 20_000 };

/** Searches a hidden spot or digs at a vein; null when none is near. */
export function groundAction({ parts, world, position, send }: WorldSession): (() => void) | null {
  if (!parts || !world || !position || parts.travelCast.casting) return null;
  const { systems } = world.map;
  const { x, z } = position;
  const now = performance.now();
  const spotId = parts.hiddenSpot.nearest(x, z, systems?.config.hidden_search_range ?? DEFAULT_RANGE);
  const veinId = world.veins.nearest(x, z, systems?.config.mining_range ?? DEFAULT_RANGE, now);
  // If the spot was searched a short time ago, the key digs at a vein beside it instead.
  if (spotId !== null && (veinId === null || parts.hiddenSpot.ready(now))) return () => send("searchStart", { spotId });
  return veinId === null ? null : () => send("mineStart", { veinId });
}

/** @frame The returned function. */
export function worldHints(session: RunningSession): (now: number) => void {
  const { hiddenSpot, hud, travelCast } = session.parts;
  const { map, veins } = session.world;
  const { systems } = map;
  const last = { spot: 0, vein: 0 };
  return (now) => {
    const { position } = session;
    if (!position || travelCast.casting) return;
    const { x, z } = position;
    if (now - last.spot > HINT_PAUSE.spot && hiddenSpot.ready(now)) {
      if (hiddenSpot.nearest(x, z, systems?.config.hidden_search_range ?? DEFAULT_RANGE) !== null) {
        last.spot = now;
        hud.notice(`Burada bir şey parlıyor… aramak için ${keyBindings().label("interact")}`, "info");
      }
    }
    if (now - last.vein <= HINT_PAUSE.vein) return;
    if (veins.nearest(x, z, systems?.config.mining_range ?? DEFAULT_RANGE, now) === null) return;
    last.vein = now;
    hud.notice(`Maden damarı: kazmak için ${keyBindings().label("interact")} (çantanda Kazma olmalı)`, "info");
  };
}
