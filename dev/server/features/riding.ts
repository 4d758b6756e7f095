import { HORSE_LOCKED_TEXT } from "#shared/character/mounts";
import type { DismountReason } from "#shared/protocol/combat-messages";
import { nothing } from "../checks";
import { refused } from "../room/answers";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { isInArena } from "../simulation/foes";
import { isDueling } from "./dueling";

const WHISTLE_MS = 1_500;
const ARRIVAL_MS = 700;
/** Blows that throw a rider off. */
const THROWN_PERCENT = 25;

/** Who whistles for the horse; the number tells one whistle from the next. */
const calls = new WeakMap<Player, number>();
let lastCall = 0;

on("mount", nothing, (player) => {
  const { state, character, room } = player;
  if (state.mounted || calls.has(player)) {
    dismount(player);
    return undefined;
  }
  if (!character.mount.owned) return refused(HORSE_LOCKED_TEXT);
  if (state.dead || state.stunned) return refused("Ölüyken ya da sersemlemişken ata binemezsin");
  if (isInArena(player)) return refused("Arenada ata binilmez");
  if (isDueling(player)) return refused("Düelloda ata binilmez");
  lastCall += 1;
  const call = lastCall;
  calls.set(player, call);
  const playerId = player.id;
  room.tell("mount", { playerId, kind: "cast", ms: WHISTLE_MS });
  room.after(WHISTLE_MS, () => {
    if (calls.get(player) === call)
      room.tell("mount", { playerId, kind: "arrive", ms: ARRIVAL_MS, coat: state.mountCoat });
  });
  room.after(WHISTLE_MS + ARRIVAL_MS, () => {
    if (calls.get(player) !== call) return;
    calls.delete(player);
    state.mounted = true;
    player.changed();
    room.tell("mount", { playerId, kind: "on" });
  });
  return undefined;
});

/** Down from the horse, or an end to the whistle. */
export function dismount(player: Player, reason?: DismountReason): void {
  const { state, room } = player;
  if (!state.mounted && !calls.has(player)) return;
  calls.delete(player);
  state.mounted = false;
  player.changed();
  room.tell("mount", { playerId: player.id, kind: "off", reason });
}

when("moved", (player) => {
  if (calls.has(player)) dismount(player, "move");
});
when("hurt", (player, source) => {
  if (calls.has(player)) dismount(player, "damage");
  else if (source.kind === "player") dismount(player, "player_hit");
  else if (Math.random() * 100 < THROWN_PERCENT) dismount(player, "hit");
});
when("tick", (room) => {
  for (const player of room.players.values())
    if (player.state.inArena) dismount(player, "arena");
    else if (isDueling(player)) dismount(player, "duel");
});
when("died", (player) => dismount(player));
when("left", (player) => dismount(player));
