/** What a guild's ranks may do, and the texts for rankings and guild wars. */

import { formatCount } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { GuildRole } from "#shared/protocol/social/guild";
import type { GuildWarResult, WarSide } from "#shared/protocol/social/guild-war";

export const GUILD_ROLE_LABELS: Record<GuildRole, string> = {
  leader: "Lider",
  officer: "Yardımcı",
  member: "Üye",
};

/** By place among the guilds; no medal from the fourth on. */
export const GUILD_MEDALS: readonly string[] = ["", "Altın", "Gümüş", "Bronz"];

/** `withdrawFree` is taking from the bank without a daily limit. */
export type GuildRight = "invite" | "decide" | "kick" | "withdrawFree" | "war" | "promote" | "lead";

const OFFICER_RIGHTS: readonly GuildRight[] = ["invite", "decide", "kick", "withdrawFree", "war"];

export function guildRoleAllows(role: GuildRole, right: GuildRight): boolean {
  return role === "leader" || (role === "officer" && OFFICER_RIGHTS.includes(right));
}

/** Whether a rank can remove or change somebody of another rank. */
export function canManageMember(own: GuildRole, other: GuildRole): boolean {
  return own === "leader" ? other !== "leader" : own === "officer" && other === "member";
}

/** The player's own line under a ranking; null power is hidden. */
export function rankLineText(place: number | null, power: number | null): string {
  if (place === null) return "Sen: sırada değilsin";
  return `Sen: ${place}. – SG ${power === null ? "Gizli" : formatCount(power)}`;
}

export type WarOutcome = "cancel" | "draw" | "win" | "lose";

const WAR_OUTCOME_TEXTS: Record<WarOutcome, string> = {
  cancel: "Savaş iptal",
  draw: "Berabere",
  win: "Zafer!",
  lose: "Yenilgi",
};

export function warOutcome(result: Pick<GuildWarResult, "reason" | "winner">, ownSide: WarSide): WarOutcome {
  if (result.reason === "cancel") return "cancel";
  if (result.winner === null) return "draw";
  return result.winner === ownSide ? "win" : "lose";
}

/** An unknown outcome reads as a cancelled war. */
export function warOutcomeText(outcome: WarOutcome | (string & {})): string {
  return ownEntry(WAR_OUTCOME_TEXTS, outcome) ?? WAR_OUTCOME_TEXTS.cancel;
}

export function warRecordText(record: { wins: number; losses: number; draws: number }): string {
  return `Savaş: ${record.wins} G / ${record.losses} M / ${record.draws} B`;
}
