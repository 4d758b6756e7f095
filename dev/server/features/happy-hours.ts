import { when } from "../room/events";
import type { Player } from "../room/player";
import { runningEvents } from "../simulation/happy-hours";

let told = "";

when("joined", show);
when("returned", show);

when("second", (room, now) => {
  const active = runningEvents(now);
  const ids = active.map(({ id }) => id).join();
  if (ids === told) return;
  told = ids;
  for (const player of room.world.online.values()) player.send("events", { serverNow: now, active });
});

function show(player: Player): void {
  player.send("events", { serverNow: Date.now(), active: runningEvents() });
}
