import { nothing, record, whole } from "../checks";
import { refused } from "../room/answers";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { beginWork } from "../simulation/slow-work";
import { channelsOf } from "../store/channels";

const SWITCH_MS = 5_000;
const PEACE_MS = 8_000;

on("channelList", nothing, showChannels);
when("joined", showChannels);

on("channelSwitch", record({ channel: whole(1, 99) }), (player, { channel }) => {
  const { character, world, state } = player;
  const { place } = character;
  const wanted = channelsOf(world, player.room.map.id).find((row) => row.channel === channel);
  if (!wanted || channel === place.channel) return refused("Bu kanala geçilemez");
  if (wanted.status === "full") return refused("Bu kanal dolu");
  if (state.dead) return refused("Ölüyken kanal değiştirilmez");
  if (Date.now() - player.lastFightAt < PEACE_MS) return refused("Savaştayken kanal değiştirilmez");
  if (player.direction.x !== 0 || player.direction.z !== 0) return refused("Önce dur, sonra kanal değiştir");
  beginWork(player, SWITCH_MS, {
    show: (ms) => player.send("channelCast", { kind: "start", ms, channel }),
    finish: () => player.travel({ ...place, x: state.x, z: state.z, channel }),
    cancel: (reason) => player.send("channelCast", { kind: "end", reason }),
  });
  return undefined;
});

function showChannels(player: Player): void {
  const { room, world } = player;
  player.send("channels", { channel: room.channel, list: channelsOf(world, room.map.id) });
}
