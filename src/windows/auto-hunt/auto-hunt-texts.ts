import { formatCount } from "#shared/number-texts";
import type { AutoHuntView } from "#shared/protocol/world/auto-hunt";
import { hoursMinutesText } from "#shared/time-texts";

const MINUTE = 60_000;

export function thresholdText(percent: number): string {
  return percent > 0 ? `%${percent} altı` : "kapalı";
}

/** What is left of the day's time. `time`: server clock. */
export function autoHuntLeftMs(
  { on, now, usedMs, resetAt, budgetMs = 0 }: Pick<AutoHuntView, "on" | "now" | "usedMs" | "resetAt" | "budgetMs">,
  time: number,
): number {
  const isNewDay = time >= resetAt;
  const before = isNewDay ? 0 : usedMs;
  const since = on ? Math.max(0, time - (isNewDay ? resetAt : now)) : 0;
  return Math.min(budgetMs, Math.max(0, budgetMs - before - since));
}

export function autoHuntResetText({ resetAt }: Pick<AutoHuntView, "resetAt">, time: number): string {
  return `Yenilenme: 00:00 (Türkiye saati) · ${hoursMinutesText(resetAt - time)} sonra`;
}

export function autoHuntStatusText({ kills, gold, budgetMs }: AutoHuntView, leftMs: number): string {
  const left = budgetMs ? [`Bugün kalan: ${hoursMinutesText(leftMs)}`] : [];
  return ["Oto Av: açık", ...left, `${formatCount(kills)} canavar`, `${formatCount(gold)} altın`].join(" · ");
}

export function autoHuntSummaryText({ stopText = "", kills, gold, items }: AutoHuntView, elapsedMs: number): string {
  const gains = [
    elapsedText(elapsedMs),
    `${formatCount(kills)} canavar`,
    `${formatCount(gold)} altın`,
    `${formatCount(items)} eşya`,
  ];
  return `${stopText} Oto Av özeti: ${gains.join(" · ")}.`.trimStart();
}

/** Only whole minutes count. */
function elapsedText(ms: number): string {
  return hoursMinutesText(Math.floor(ms / MINUTE) * MINUTE);
}

export interface BudgetRow {
  label: string;
  hours: number;
  from: number;
  to: number;
}

/** Neighbouring VIP levels with the same hours share a row; those without VIP stand alone. */
export function groupBudgetRows(table: AutoHuntView["hoursTable"]): BudgetRow[] {
  const rows: BudgetRow[] = [];
  for (const { level, hours } of table) {
    const last = rows.at(-1);
    if (last && last.from !== 0 && last.hours === hours && last.to === level - 1) last.to = level;
    else rows.push({ label: "", hours, from: level, to: level });
  }
  for (const row of rows) {
    const levels = row.from === row.to ? `${row.from}` : `${row.from}–${row.to}`;
    row.label = row.from === 0 ? "Herkes" : `VIP ${levels}`;
  }
  return rows;
}
