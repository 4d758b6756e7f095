import { formatCount, goldAmountText } from "#shared/number-texts";
import type { GuildLogEntry, GuildQuest, GuildRole, GuildView } from "#shared/protocol/social/guild";
import { canManageMember, guildRoleAllows } from "#shared/social/guild-rules";
import { twoDigits } from "#shared/time-texts";

const MINUTE = 60_000;

/** Null when the player may join a guild. */
export function guildRejoinLockText(leftMs: number): string | null {
  if (leftMs <= 0) return null;
  const minutes = Math.ceil(leftMs / MINUTE);
  const hours = Math.floor(minutes / 60);
  const hoursText = hours > 0 ? `${hours} saat ` : "";
  return `Loncadan ayrıldığın için ${hoursText}${minutes % 60} dakika başka bir loncaya giremezsin.`;
}

/** Share of the level, 0 to 1; full at the top level. */
export function guildXpFraction({ xp, levelXp, nextXp }: Pick<GuildView, "xp" | "levelXp" | "nextXp">): number {
  if (nextXp === null || nextXp <= levelXp) return 1;
  return Math.min(1, Math.max(0, (xp - levelXp) / (nextXp - levelXp)));
}

export function guildXpText({ xp, levelXp, nextXp }: Pick<GuildView, "xp" | "levelXp" | "nextXp">): string {
  return nextXp === null ? "En yüksek seviye" : `${formatCount(xp - levelXp)} / ${formatCount(nextXp - levelXp)}`;
}

export function guildWithdrawLimitText(left: GuildView["dailyLeft"]): string {
  if (!left) return "Kasadan sınırsız çekebilirsin (lider / yardımcı).";
  return `Bugün çekebileceğin: ${goldAmountText(left.gold)}, ${left.items} eşya`;
}

export function guildQuestProgressText({ period, done, progress, target }: GuildQuest): string {
  const when = period === "daily" ? "Günlük" : "Haftalık";
  return done ? `${when} · Tamamlandı ✓` : `${when} · ${formatCount(progress)} / ${formatCount(target)}`;
}

export const GUILD_ACTION_LABELS = { promote: "Yardımcı Yap", demote: "Üye Yap", lead: "Lider Yap", kick: "At" };

export type GuildMemberAction = keyof typeof GUILD_ACTION_LABELS;

export function guildMemberActions(own: GuildRole, theirs: GuildRole, isSelf: boolean): GuildMemberAction[] {
  if (isSelf) return [];
  const actions: GuildMemberAction[] = [];
  if (guildRoleAllows(own, "promote") && theirs === "member") actions.push("promote");
  if (guildRoleAllows(own, "promote") && theirs === "officer") actions.push("demote");
  if (guildRoleAllows(own, "lead")) actions.push("lead");
  if (guildRoleAllows(own, "kick") && canManageMember(own, theirs)) actions.push("kick");
  return actions;
}

export function guildLogText({ action, name, gold, item }: GuildLogEntry): string {
  const amount = item || (gold > 0 ? goldAmountText(gold) : "");
  switch (action) {
    case "deposit":
      return `${name} kasaya koydu: ${amount}`;
    case "withdraw":
      return `${name} kasadan aldı: ${amount}`;
    case "create":
      return `${name} loncayı kurdu (${goldAmountText(gold)})`;
    case "join":
      return `${name} loncaya katıldı`;
    case "leave":
      return `${name} loncadan ayrıldı`;
    case "kick":
      return `${name} bir üyeyi loncadan çıkardı`;
    case "lead":
      return `${name} lider oldu`;
    case "quest":
      return `Görev tamamlandı: ${name} (kasaya ${goldAmountText(gold)})`;
    case "war_wager":
      return `Savaş bahsi kasadan alındı: ${amount} (rakip: ${name})`;
    case "war_win":
      return `Savaş kazanıldı (rakip: ${name}): kasaya ${amount}`;
    case "war_refund":
      return `Savaş bahsi iade edildi: ${amount}${name ? ` (rakip: ${name})` : ""}`;
    case "war_lose":
      return `Savaş kaybedildi (rakip: ${name})`;
    case "war_draw":
      return `Savaş berabere bitti (rakip: ${name})`;
    default:
      return `${name}: ${action} ${amount}`;
  }
}

const TURKEY_SHIFT_MS = 3 * 60 * MINUTE;

/** "30.12 21:05" in Turkey. */
export function formatTurkeyDayTime(at: number): string {
  const time = new Date(at + TURKEY_SHIFT_MS);
  const day = `${twoDigits(time.getUTCDate())}.${twoDigits(time.getUTCMonth() + 1)}`;
  return `${day} ${twoDigits(time.getUTCHours())}:${twoDigits(time.getUTCMinutes())}`;
}
