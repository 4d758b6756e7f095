/** Copies of one map that share the crowd. Channels count from 1; 0 is a map without them. */

import { ownEntry } from "#shared/own-entry";
import type { ChannelLoad, ChannelStatus } from "#shared/protocol/world/channels";

const CHANNEL_LOAD_LABELS: Record<ChannelLoad, string> = {
  empty: "Boş",
  normal: "Normal",
  busy: "Kalabalık",
  full: "Dolu",
};

export function channelBadgeText(channel: number): string {
  return `CH${channel}`;
}

/** "Kanal 2 · Boş"; without the word when the load is of a kind that is newer than this client. */
export function channelLabel({ channel, status }: ChannelStatus): string {
  const load = ownEntry(CHANNEL_LOAD_LABELS, status);
  return load ? `Kanal ${channel} · ${load}` : `Kanal ${channel}`;
}

/** Players with the same key can see each other. */
export function channelKey(mapId: string, channel?: number): string {
  return channel ? `${mapId}#${channel}` : mapId;
}
