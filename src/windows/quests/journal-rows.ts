import type { QuestDef } from "../../shared/protocol/catalogue/quests";
import type { SelfView } from "../../shared/protocol/self-view";
import type { ServerTime } from "../../shared/protocol/words";
import { questStatus } from "../../shared/quests/quests";
import { durationText } from "../../shared/time-texts";
import { QUEST_KIND_LABELS } from "./quest-model";

export interface JournalRow {
  chain: string;
  name: string;
  mapName: string;
  status: string;
  canAbandon: boolean;
}

const KIND_ORDER = { side: 1, repeat: 2 };

/** Every chain of the world, map by map, the story first. */
export function journalEntries(chains: readonly QuestDef[], view: SelfView, now: ServerTime): JournalRow[] {
  const order = ({ kind }: QuestDef) => (kind ? KIND_ORDER[kind] : 0);
  return chains
    .toSorted((a, b) => a.mapMinLevel - b.mapMinLevel || order(a) - order(b))
    .map((chain) => {
      const { id, name, mapName, kind } = chain;
      const { status } = questStatus(chain, view, now);
      return {
        chain: id,
        name,
        mapName: kind ? `${mapName} · ${QUEST_KIND_LABELS[kind]}` : mapName,
        status: statusText(chain, view, now),
        canAbandon: status === "active" || status === "ready",
      };
    });
}

function statusText(chain: QuestDef, view: SelfView, now: ServerTime): string {
  const { status, step, readyAt = now } = questStatus(chain, view, now);
  if (status === "cooldown") return `${durationText(readyAt - now)} sonra`;
  if (!step) return "Tamamlandı";
  if (status === "locked") return `Sv. ${step.minLevel} gerekli`;
  return status === "available" ? "Alınabilir" : `Adım ${step.step}/${chain.steps.length}`;
}
