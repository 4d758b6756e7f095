/** What a quest giver says: the dialog of a chain, the list of his chains, and the marks over the heads. */

import { locativeSuffix } from "#shared/number-endings";
import { ownEntry } from "#shared/own-entry";
import type { QuestDef, QuestNpcRole, QuestStep } from "#shared/protocol/catalogue/quests";
import type { SelfView } from "#shared/protocol/self-view";
import type { ServerTime } from "#shared/protocol/words";
import { type QuestStatus, questGiverNpc, questStatus, questTargetNpc } from "#shared/quests/quests";
import { durationText } from "#shared/time-texts";

export const QUEST_KIND_LABELS = { side: "Yan görev", repeat: "Tekrarlanabilir" };
const ALL_QUESTS_DONE_TEXT = "Bütün görevlerimi tamamladın. Yolun açık olsun!";

export interface QuestDialogView {
  title: string;
  lines: string[];
  /** Stands on the line of that index. */
  hint?: { line: number; text: string };
  rewards: string[];
  rewardItem?: string;
  button: { label: string; action: "accept" | "turnIn" } | null;
}

export interface QuestGiverRow {
  chain: string;
  name: string;
  tag: string;
  status: string;
  /** 0 ready, 1 new, 2 running, 3 locked, 4 waiting. */
  rank: number;
}

export type QuestMark = "locked" | "available" | "ready";

/** The stable keeper's refusal. */
function tooYoungText(level: number): string {
  return `Daha çok gençsin, at seni taşımaz. Sv. ${level}'${locativeSuffix(level)} gel.`;
}

function questRewardTexts(step: QuestStep): string[] {
  const { rewardXp = 0, rewardXpPct, rewardGold = 0, rewardItem, rewardQty = 0, rewardItemName, rewardUnlock } = step;
  const texts: string[] = [];
  if (rewardXp > 0) texts.push(`${rewardXp} XP`);
  if (rewardXpPct) texts.push(`Seviye XP'sinin %${String(rewardXpPct).replace(".", ",")} kadarı`);
  if (rewardGold > 0) texts.push(`${rewardGold} altın`);
  if (rewardItem && rewardQty > 0) texts.push(`${rewardQty} × ${rewardItemName || rewardItem}`);
  if (rewardUnlock === "mount") texts.push("Binek: At");
  return texts;
}

export function questDialogView(chain: QuestDef, view: SelfView, now: ServerTime): QuestDialogView {
  const { status, step, progress, readyAt = now } = questStatus(chain, view, now);
  const plain = (title: string, line: string): QuestDialogView => ({ title, lines: [line], rewards: [], button: null });
  if (status === "cooldown") {
    return plain(chain.name, `Bu işi şimdilik bitirdin. ${durationText(readyAt - now)} sonra yeniden gel.`);
  }
  if (status === "done" || !step) return plain(chain.name, ALL_QUESTS_DONE_TEXT);
  if (status === "locked") {
    const isStable = questGiverNpc(chain) === "stable";
    const { minLevel } = step;
    return plain(step.title, isStable ? tooYoungText(minLevel) : `Bu görev için en az Sv. ${minLevel} olmalısın.`);
  }

  const { costGold = 0, hint, hintAll, rewardItem, count, label } = step;
  const cost = costGold > 0 ? [`Bedel: ${costGold} altın (teslimde alınır)`] : [];
  const common = { title: step.title, rewards: questRewardTexts(step), ...(rewardItem && { rewardItem }) };
  const help = hintAll || hint;
  if (status === "available") {
    const button = { label: "Kabul et", action: "accept" } as const;
    if (step.objective !== "collect" || !help) return { ...common, lines: [step.text, ...cost], button };
    const lines = [step.text, `İstenen: ${count} × ${label}`, ...cost];
    return { ...common, lines, hint: { line: 1, text: help }, button };
  }
  if (status === "ready") {
    // These townsfolk take the quest when they are talked to. A button here, at the giver, would only be refused.
    const taker = QUEST_GIVER_NAMES[questTargetNpc(step)];
    if (taker) return { ...common, lines: [step.text, ...cost, `Teslim et: ${taker}`], button: null };
    const lines = [step.text, ...cost, "Görev tamam!"];
    return { ...common, lines, button: { label: "Teslim et", action: "turnIn" } };
  }
  const lines = [step.text, ...cost, `${label} ${progress}/${count}`];
  const isReached = progress >= count;
  if (isReached && costGold > 0) lines.push(goldStageText(view.gold, costGold));
  const about: QuestDialogView = { ...common, lines, button: null };
  return !isReached && help ? { ...about, hint: { line: 1 + cost.length, text: help } } : about;
}

/** Names of townsfolk by their role. Those who are missing here have the name that the quest gives them. */
const QUEST_GIVER_NAMES: Partial<Record<QuestNpcRole, string>> = {
  npc: "Demirci",
  teleporter: "Işınlayıcı",
  merchant: "Satıcı",
  crafter: "Minik",
};

/** Who takes the hand-in. */
export function stepGiverName(chain: QuestDef, step: QuestStep): string {
  return QUEST_GIVER_NAMES[questTargetNpc(step)] ?? chain.giver;
}

/** Shown when only the price of the quest is missing. */
export function goldStageText(gold: number, cost: number): string {
  return `Altın ${Math.min(gold, cost)}/${cost}`;
}

export function questGiverList(
  chains: readonly QuestDef[],
  mapId: string,
  role: QuestNpcRole,
  view: SelfView,
  now: ServerTime,
): QuestGiverRow[] {
  return chains
    .filter((chain) => chain.map === mapId && questGiverNpc(chain) === role)
    .flatMap((chain) => {
      const state = questStatus(chain, view, now);
      if (state.status === "done") return [];
      const [rank, status] = RANKS[state.status](state, now);
      return [{ chain: chain.id, name: state.step?.title ?? chain.name, tag: kindLabel(chain), status, rank }];
    })
    .sort((a, b) => a.rank - b.rank);
}

const RANKS: Record<
  Exclude<QuestStatus["status"], "done">,
  (state: QuestStatus, now: ServerTime) => [rank: number, status: string]
> = {
  ready: () => [0, "Teslim et"],
  available: () => [1, "Yeni görev"],
  active: () => [2, "Sürüyor"],
  locked: ({ step }) => [3, `Sv. ${step?.minLevel ?? 0}`],
  cooldown: ({ readyAt = 0 }, now) => [4, `${durationText(readyAt - now)} sonra`],
};

function kindLabel({ kind }: QuestDef): string {
  return kind ? (ownEntry<string>(QUEST_KIND_LABELS, kind) ?? "") : "Ana görev";
}

const MARK_STRENGTH: readonly QuestMark[] = ["locked", "available", "ready"];

/** Roles without a mark are missing. */
export function questMarkers(
  chains: readonly QuestDef[],
  mapId: string,
  view: SelfView,
  now: ServerTime,
): Partial<Record<QuestNpcRole, QuestMark>> {
  const marks: Partial<Record<QuestNpcRole, QuestMark>> = {};
  const mark = (role: QuestNpcRole, next: QuestMark) => {
    const current = marks[role];
    if (!current || MARK_STRENGTH.indexOf(next) > MARK_STRENGTH.indexOf(current)) marks[role] = next;
  };
  for (const chain of chains) {
    if (chain.map !== mapId) continue;
    const { status, step } = questStatus(chain, view, now);
    if (status === "available" || (status === "locked" && !chain.kind)) mark(questGiverNpc(chain), status);
    else if (status === "ready" && step) mark(questTargetNpc(step), "ready");
  }
  return marks;
}
