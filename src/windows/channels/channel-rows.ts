/** What the channel window says and lets one choose. */
import type { ChannelStatus } from "#shared/protocol/world/channels";
import type { WorldBossRow } from "#shared/protocol/world/world-map";
import { channelLabel } from "#shared/social/channels";

export interface ChannelRow {
  channel: number;
  text: string;
  status: ChannelStatus["status"];
  current: boolean;
  disabled: boolean;
}

export function channelRows(rows: readonly ChannelStatus[], current: number): ChannelRow[] {
  return rows.map((row) => {
    const isCurrent = row.channel === current;
    return {
      channel: row.channel,
      text: channelLabel(row) + (isCurrent ? " (buradasın)" : ""),
      status: row.status,
      current: isCurrent,
      disabled: isCurrent || row.status === "full",
    };
  });
}

export function channelSwitchText(channel: number): string {
  return channel > 0 ? `Kanal değiştiriliyor (Kanal ${channel})…` : "Kanal değiştiriliyor…";
}

/** Channel 0 counts as 1. */
export function bossesOnChannel(rows: readonly WorldBossRow[], channel: number): WorldBossRow[] {
  return rows.filter((row) => !row.channel || row.channel === Math.max(1, channel));
}
