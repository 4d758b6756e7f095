/** Where a character stands in a quest: what the markers, the journal and the server's answers go by. */

import { countItem } from "#shared/items/bag";
import { ownEntry } from "#shared/own-entry";
import type { QuestDef, QuestNpcRole, QuestProgress, QuestStep } from "#shared/protocol/catalogue/quests";
import type { SelfView } from "#shared/protocol/self-view";
import type { EquipSlot } from "#shared/protocol/words";

/** Unknown gold counts as enough. */
export type QuestPlayer = Pick<SelfView, "quests" | "inventory" | "level" | "equipped"> &
  Partial<Pick<SelfView, "gold">>;

export interface QuestStatus {
  status: "cooldown" | "done" | "locked" | "available" | "active" | "ready";
  step: QuestStep | null;
  progress: number;
  /** Only with `cooldown`. */
  readyAt?: number;
}

const DEFAULT_QUEST_PROGRESS: Readonly<QuestProgress> = { step: 1, active: false, count: 0 };

const HOUR_MS = 3_600_000;

const repeats = (quest: QuestDef): boolean => (quest.repeatHours ?? 0) > 0;

/** When a finished quest opens again; 0 when it has nothing to wait for. */
export function questReadyAt(quest: QuestDef, progress: QuestProgress): number {
  if (!repeats(quest) || progress.step <= quest.steps.length) return 0;
  return (progress.doneAt ?? 0) + (quest.repeatHours ?? 0) * HOUR_MS;
}

/** The progress that counts now: a quest that has opened again starts over. */
export function effectiveQuestProgress(
  quest: QuestDef,
  player: Pick<QuestPlayer, "quests">,
  now: number,
): QuestProgress {
  const stored = ownEntry(player.quests, quest.id);
  const reopened = stored && repeats(quest) && stored.step > quest.steps.length && now >= questReadyAt(quest, stored);
  return stored && !reopened ? stored : { ...DEFAULT_QUEST_PROGRESS };
}

export function objectiveProgress(step: QuestStep, progress: QuestProgress, player: QuestPlayer): number {
  return Math.min(step.count, Math.max(0, reached(step, progress, player)));
}

function reached(step: QuestStep, progress: QuestProgress, player: QuestPlayer): number {
  switch (step.objective) {
    case "collect":
      return countItem(player.inventory, step.target);
    case "level":
      return player.level;
    case "equip":
      return player.equipped[step.target as EquipSlot] ? 1 : 0;
    case "talk":
      return progress.active ? 1 : 0;
    default:
      return progress.count;
  }
}

export function questStatus(quest: QuestDef, player: QuestPlayer, now = Date.now()): QuestStatus {
  const progress = effectiveQuestProgress(quest, player, now);
  const step = quest.steps[progress.step - 1];
  if (!step) {
    if (!repeats(quest)) return { status: "done", step: null, progress: 0 };
    return { status: "cooldown", step: null, progress: 0, readyAt: questReadyAt(quest, progress) };
  }
  if (!progress.active) {
    return { status: player.level < step.minLevel ? "locked" : "available", step, progress: 0 };
  }
  const reachedNow = objectiveProgress(step, progress, player);
  const canPay = !step.costGold || player.gold === undefined || player.gold >= step.costGold;
  return { status: reachedNow >= step.count && canPay ? "ready" : "active", step, progress: reachedNow };
}

/** Of a chain, or of one of its steps. */
export function questGiverNpc(giver: { npc?: QuestNpcRole }): QuestNpcRole {
  return giver.npc ?? "quest";
}

/** Where the step is handed in. */
export function questTargetNpc(step: QuestStep): QuestNpcRole {
  return step.objective === "talk" ? (step.target as QuestNpcRole) : (step.npc ?? "quest");
}
