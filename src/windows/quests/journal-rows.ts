import { ownEntry } from "#shared/own-entry";
import type { QuestDef } from "#shared/protocol/catalogue/quests";
import type { SelfView } from "#shared/protocol/self-view";
import type { ServerTime } from "#shared/protocol/words";
import { questStatus } from "#shared/quests/quests";
import { durationText } from "#shared/time-texts";
import { QUEST_KIND_LABELS } from "./quest-model";

export interface JournalRow {
  chain: string;
  name: string;
  mapName: string;
  status: string;
  canAbandon: boolean;
}

/** Every chain of the world, map by map, the story first, kinds that we don't know last. */
export function journalEntries(chains: readonly QuestDef[], view: SelfView, now: ServerTime): JournalRow[] {
  return chains
    .toSorted((a, b) => a.mapMinLevel - b.mapMinLevel || questKindOrder(a) - questKindOrder(b))
    .map((chain) => {
      const { id, name, mapName, kind = "" } = chain;
      const label = ownEntry<string>(QUEST_KIND_LABELS, kind);
      const { status } = questStatus(chain, view, now);
      return {
        chain: id,
        name,
        mapName: label ? `${mapName} · ${label}` : mapName,
        status: statusText(chain, view, now),
        canAbandon: status === "active" || status === "ready",
      };
    });
}

function questKindOrder({ kind }: QuestDef): number {
  if (!kind) return 0;
  return kind === "side" ? 1 : 2;
}

function statusText(chain: QuestDef, view: SelfView, now: ServerTime): string {
  const { status, step, readyAt = now } = questStatus(chain, view, now);
  if (status === "cooldown") return `${durationText(readyAt - now)} sonra`;
  if (!step) return "Tamamlandı";
  if (status === "locked") return `Sv. ${step.minLevel} gerekli`;
  return status === "available" ? "Alınabilir" : `Adım ${step.step}/${chain.steps.length}`;
}
