import { when } from "../room/events";
import { runningEvents } from "../simulation/happy-hours";

let told = "";

when("joined", (player) => player.send("events", { serverNow: Date.now(), active: runningEvents() }));

when("second", (room, now) => {
  const active = runningEvents(now);
  const ids = active.map(({ id }) => id).join();
  if (ids === told) return;
  told = ids;
  for (const player of room.world.online.values()) player.send("events", { serverNow: now, active });
});
