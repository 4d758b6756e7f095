import type { QuestDef, QuestStep } from "#shared/protocol/catalogue/quests";
import type { SelfView } from "#shared/protocol/self-view";
import { questStatus } from "#shared/quests/quests";
import { goldStageText, stepGiverName } from "./quest-model";

export interface TrackerLine {
  chain: string;
  title: string;
  text: string;
  ready: boolean;
  hint?: string;
  hintAll?: string;
}

/** What is under way: first on this map, then where the levels are low. */
export function trackerEntries(chains: readonly QuestDef[], mapId: string, view: SelfView, max = 3): TrackerLine[] {
  const isElsewhere = ({ map }: QuestDef) => Number(map !== mapId);
  return chains
    .toSorted((a, b) => isElsewhere(a) - isElsewhere(b) || a.mapMinLevel - b.mapMinLevel)
    .flatMap((chain) => trackerLine(chain, view) ?? [])
    .slice(0, max);
}

function trackerLine(chain: QuestDef, view: SelfView): TrackerLine | null {
  const { status, step, progress } = questStatus(chain, view);
  if (!step || (status !== "active" && status !== "ready")) return null;
  const { title, label, count, costGold = 0 } = step;
  const line = { chain: chain.id, title, ready: status === "ready" };
  if (status === "ready") return { ...line, text: `Teslim et: ${stepGiverName(chain, step)}` };
  if (costGold > 0 && progress >= count) return { ...line, text: goldStageText(view.gold, costGold) };
  return { ...line, text: `${label} ${progress}/${count}`, ...stepHint(step) };
}

function stepHint({ hint, hintAll }: QuestStep): Pick<TrackerLine, "hint" | "hintAll"> {
  return hint ? { hint, ...(hintAll && { hintAll }) } : {};
}
