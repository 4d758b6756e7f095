import { when } from "../room/events";
import type { Player } from "../room/player";
import { whenChanged } from "../room/when-changed";
import { runningEvents } from "../simulation/happy-hours";

when("joined", show);
when("returned", show);
whenChanged(
  (_, now) =>
    runningEvents(now)
      .map(({ id }) => id)
      .join(),
  show,
);

function show(player: Player): void {
  player.send("events", { serverNow: Date.now(), active: runningEvents() });
}
