/** The scholar's chain: the next entry is taken, then fed piece by piece with a wait in between. */

import { countItem } from "#shared/items/bag";
import type { ResearchEntry, ResearchState } from "#shared/protocol/catalogue/research";
import type { BagSlot } from "#shared/protocol/items";

export type ResearchTakeRefusal = "all_done" | "taken" | "level";
export type ResearchHandInRefusal = "all_done" | "level" | "not_taken" | "cooldown" | "no_item";
export type ResearchSkipRefusal = "all_done" | "no_wait" | "not_allowed" | "gold";

export function nextResearchEntry<E extends Pick<ResearchEntry, "id">>(
  entries: readonly E[],
  state: Pick<ResearchState, "done">,
): E | null {
  return entries.find((entry) => !state.done.includes(entry.id)) ?? null;
}

export function researchTakeStatus(
  entries: readonly ResearchEntry[],
  state: ResearchState,
  level: number,
): ResearchTakeRefusal | null {
  const entry = nextResearchEntry(entries, state);
  if (!entry) return "all_done";
  if (state.active) return "taken";
  return level < entry.minLevel ? "level" : null;
}

export function researchHandInStatus(
  entries: readonly ResearchEntry[],
  state: ResearchState,
  level: number,
  bag: readonly BagSlot[],
  now: number,
): ResearchHandInRefusal | null {
  const entry = nextResearchEntry(entries, state);
  if (!entry) return "all_done";
  if (level < entry.minLevel) return "level";
  if (!state.active) return "not_taken";
  if (now < state.nextAt) return "cooldown";
  return countItem(bag, entry.itemId) < 1 ? "no_item" : null;
}

export function researchSkipStatus(
  entries: readonly ResearchEntry[],
  state: ResearchState,
  gold: number,
  now: number,
): ResearchSkipRefusal | null {
  const entry = nextResearchEntry(entries, state);
  if (!entry) return "all_done";
  if (!state.active || now >= state.nextAt) return "no_wait";
  if (entry.skipGold <= 0) return "not_allowed";
  return gold < entry.skipGold ? "gold" : null;
}
