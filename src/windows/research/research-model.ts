/** The scholar's chain in his own words. */
import { countItem } from "#shared/items/bag";
import { bonusValueText } from "#shared/items/bonus-text";
import { locativeSuffix } from "#shared/number-endings";
import { formatCount, formatDecimal, goldAmountText } from "#shared/number-texts";
import type { ResearchEntry, ResearchState } from "#shared/protocol/catalogue/research";
import type { SelfView } from "#shared/protocol/self-view";
import {
  nextResearchEntry,
  researchHandInStatus,
  researchSkipStatus,
  researchTakeStatus,
} from "#shared/quests/research";
import { durationText } from "#shared/time-texts";
import { FLAT_BONUS_STATS } from "#ui/items/item-texts";

export const RESEARCH_REQUESTS = { start: "researchStart", handIn: "researchHandIn", skip: "researchSkip" } as const;
export type ResearchAction = keyof typeof RESEARCH_REQUESTS;

export interface ResearchButton {
  action: ResearchAction;
  label: string;
  /** Why it can't be pressed; stands in place of the label. */
  disabled: string | null;
}

export interface ResearchRow {
  id: string;
  name: string;
  bonus: string;
  itemId: string;
  state: "done" | "later" | "locked" | "open";
  lines: string[];
  /** 0 to 1. */
  progress: number;
  buttons: ResearchButton[];
}

const NOT_BEGUN: ResearchState = { done: [], active: false, handed: 0, nextAt: 0 };

export function researchRows(entries: readonly ResearchEntry[], view: SelfView, now: number): ResearchRow[] {
  const state = view.research ?? NOT_BEGUN;
  const next = nextResearchEntry(entries, state);
  return entries.map((entry) => {
    const { id, name, itemId, minLevel } = entry;
    const row = { id, name, itemId, bonus: researchBonusText(entry, entry.bonus.value), progress: 0, buttons: [] };
    if (state.done.includes(id)) {
      return { ...row, state: "done", progress: 1, lines: ["Tamamlandı: ödül kalıcı olarak sende."] };
    }
    if (entry !== next) {
      return { ...row, state: "later", lines: [`Sv. ${minLevel} · önceki araştırmalar bitince açılır.`] };
    }
    if (view.level < minLevel) {
      return { ...row, state: "locked", lines: [`Bu araştırma Sv. ${minLevel}'${locativeSuffix(minLevel)} açılır.`] };
    }
    return { ...row, state: "open", ...openEntry(entries, entry, state, view, now) };
  });
}

/** "Saldırı +%2,5" */
export function researchBonusText({ bonus: { id, name } }: Pick<ResearchEntry, "bonus">, value: number): string {
  return `${name} ${bonusValueText({ id, value }, (bonusId) => FLAT_BONUS_STATS.has(bonusId))}`;
}

function openEntry(
  entries: readonly ResearchEntry[],
  entry: ResearchEntry,
  state: ResearchState,
  view: SelfView,
  now: number,
): Pick<ResearchRow, "lines" | "progress" | "buttons"> {
  const { text, itemId, itemName, count, successPercent, monsters, cooldownHours, gold, skipGold } = entry;
  const lines = [
    `İstenen: ${count} × ${itemName} (teker teker; her parça %${successPercent} kabul edilir).`,
    `Düşüren: ${monsters.join(", ")}.`,
    `İki parça arası bekleme: ${researchHoursText(cooldownHours)}.${gold > 0 ? ` Bitince: ${goldAmountText(gold)}.` : ""}`,
  ];
  if (!state.active) {
    const disabled = researchTakeStatus(entries, state, view.level) ? "Alınamaz" : null;
    return {
      lines: text ? [text, ...lines] : lines,
      progress: 0,
      buttons: [{ action: "start", label: "Araştırmayı Al", disabled }],
    };
  }

  const wait = Math.max(0, state.nextAt - now);
  const refusal = researchHandInStatus(entries, state, view.level, view.inventory, now);
  const reasons: Partial<Record<string, string>> = {
    cooldown: `${durationText(wait)} sonra`,
    no_item: `${itemName} yok`,
  };
  const disabled = refusal && (reasons[refusal] ?? "Verilemez");
  const buttons: ResearchButton[] = [{ action: "handIn", label: "Teslim Et", disabled }];
  if (wait > 0 && skipGold > 0) {
    const isPoor = researchSkipStatus(entries, state, view.gold, now) === "gold";
    const label = `Beklemeyi Geç · ${goldAmountText(skipGold)}`;
    buttons.push({ action: "skip", label, disabled: isPoor ? "Altın yetmiyor" : null });
  }
  const owned = `Çantanda: ${formatCount(countItem(view.inventory, itemId))}`;
  const study = wait > 0 ? ` · Bilgin inceliyor: ${durationText(wait)}` : "";
  return {
    lines: [...lines, `Kabul edilen: ${state.handed}/${count} · ${owned}${study}`],
    progress: count > 0 ? Math.min(1, state.handed / count) : 0,
    buttons,
  };
}

function researchHoursText(hours: number): string {
  return hours < 1 ? `${Math.round(hours * 60)} dk` : `${formatDecimal(hours)} sa`;
}
