import type { GuildRole, GuildView } from "#shared/protocol/social/guild";
import { guildRoleAllows } from "#shared/social/guild-rules";

/** What others than the guild window need to know of the own guild. */
export interface GuildSummary {
  name: string;
  rank: GuildRole;
  /** Names. */
  members: ReadonlySet<string>;
}

export function guildSummary(view: GuildView | null): GuildSummary | null {
  return view && { name: view.name, rank: view.myRank, members: new Set(view.members.map(({ name }) => name)) };
}

/** Differs when the summary does. */
export function summaryKey(summary: GuildSummary | null): string {
  return summary ? `${summary.name}|${summary.rank}|${[...summary.members].join(",")}` : "";
}

/** `theirs`: the player's guild, where it is known. A player of another guild may be asked, too. */
export function canGuildInvite(own: GuildSummary | null, name: string, theirs = ""): boolean {
  return own !== null && guildRoleAllows(own.rank, "invite") && theirs !== own.name && !own.members.has(name);
}
