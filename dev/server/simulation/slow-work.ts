import { when } from "../room/events";
import type { Player } from "../room/player";

interface Work {
  /** Called at the beginning, and again when a client returns that was away. */
  show(ms: number): void;
  finish(): void;
  cancel(reason: string): void;
}

const running = new WeakMap<Player, Work & { endsAt: number }>();

export function isBusy(player: Player): boolean {
  return running.has(player);
}

/** Something that takes a while and ends at once when the player walks, is hit or dies. One at a time. */
export function beginWork(player: Player, ms: number, about: Work): void {
  running.get(player)?.cancel("");
  const work = { ...about, endsAt: Date.now() + ms };
  running.set(player, work);
  work.show(ms);
  player.room.after(ms, () => {
    if (running.get(player) !== work || player.leaving) return;
    running.delete(player);
    work.finish();
  });
}

/** Like `beginWork`, with a bar on the client that `what` or `label` names. */
export function beginTravelCast(
  player: Player,
  cast: { ms: number; what?: "town" | "memory" | "mine" | "craft" | "search"; label?: string },
  finish: () => void,
  cancelled?: () => void,
): void {
  beginWork(player, cast.ms, {
    show: (ms) => player.send("travelCast", { kind: "start", ...cast, ms }),
    finish() {
      player.send("travelCast", { kind: "end" });
      finish();
    },
    cancel(reason) {
      player.send("travelCast", { kind: "cancel", reason });
      cancelled?.();
    },
  });
}

function stop(player: Player, reason: string): void {
  const work = running.get(player);
  if (!work) return;
  running.delete(player);
  if (!player.leaving) work.cancel(reason);
}

when("returned", (player) => {
  player.send("travelCast", { kind: "end" });
  player.send("channelCast", { kind: "end" });
  const work = running.get(player);
  work?.show(Math.max(1, work.endsAt - Date.now()));
});
when("moved", (player) => stop(player, "Hareket ettin, yarıda kaldı"));
when("hurt", (player) => stop(player, "Darbe aldın, yarıda kaldı"));
when("died", (player) => stop(player, ""));
when("left", (player) => stop(player, ""));
