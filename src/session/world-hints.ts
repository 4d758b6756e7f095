/** Hidden spots and ore veins that the player can use, and the hints about them. */
import { keyBindings } from "#control/input/key-bindings";
import { VEIN_SIZE } from "#world/objects/ore-veins";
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
  const vein = world.veins.nearest(x, z, systems?.config.mining_range ?? DEFAULT_RANGE, now);
  // If the spot was searched a short time ago, the key digs at a vein beside it instead.
  if (spotId !== null && (vein === null || parts.hiddenSpot.ready(now))) return () => send("searchStart", { spotId });
  return vein && (() => send("mineStart", { veinId: vein.id }));
}

const foot = { x: 0, y: 0 };
const top = { x: 0, y: 0 };

/** Digs at the vein at this point of the page. False if there is none in reach: then the player walks there. */
export function digAt({ parts, world, position, send }: WorldSession, x: number, y: number): boolean {
  if (!parts || !world || !position) return false;
  const { entities, travelCast } = parts;
  const range = world.map.systems?.config.mining_range ?? DEFAULT_RANGE;
  const vein = world.veins.nearest(position.x, position.z, range, performance.now());
  if (!vein || !entities.project(vein.x, 0, vein.z, foot)) return false;
  if (!entities.project(vein.x, VEIN_SIZE, vein.z, top)) return false;
  // The rock is about twice as wide as high.
  if (Math.hypot(x - foot.x, y - (foot.y + top.y) / 2) > foot.y - top.y) return false;
  if (!travelCast.casting) send("mineStart", { veinId: vein.id });
  return true;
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
