/** Who gives quests and who takes them, and what the player does with them. */
import { gameEvents } from "#control/game-events";
import type { SentRequest } from "#platform/server/pending-requests";
import { HORSE_LOCKED_TEXT } from "#shared/character/mounts";
import type { QuestDef, QuestNpcRole } from "#shared/protocol/catalogue/quests";
import type { ActionResult } from "#shared/protocol/results";
import { questGiverNpc, questStatus, questTargetNpc } from "#shared/quests/quests";
import { confirmDialog } from "#ui/frame/dialogs";
import type { ItemContext } from "#windows/item-context";
import type { coatRequests } from "#windows/mount/coat-requests";
import { dailyQuestsHook } from "./daily-quests-hook";
import { journalEntries } from "./journal-rows";
import type { QuestDialog } from "./quest-dialog";
import type { QuestJournal } from "./quest-journal";
import { type QuestMark, questDialogView, questGiverList, questMarkers } from "./quest-model";
import type { QuestTracker } from "./quest-tracker";
import { trackerEntries } from "./tracker-lines";

const MARKED_ROLES = ["quest", "npc", "teleporter", "stable", "merchant", "crafter"] as const;
const LOCKED_RANK = 3;

const ACTIONS = { accept: "questAccept", turnIn: "questTurnIn" } as const;
export type QuestAction = keyof typeof ACTIONS;

export interface QuestWindows {
  questDialog: QuestDialog;
  journal: QuestJournal;
  questTracker: QuestTracker;
}

export interface QuestOptions {
  windows(): QuestWindows;
  /** Shows the mark above the heads of townsfolk with this role. */
  mark(role: (typeof MARKED_ROLES)[number], mark: QuestMark | null): void;
  /** The stable keeper also dyes horses. */
  coats: ReturnType<typeof coatRequests>;
}

export function questRequests(items: ItemContext, { windows, mark, coats }: QuestOptions) {
  const { map, host, notice, request } = items;
  let role: "quest" | "stable" = "quest";
  /** Id of the chain that was chosen in the journal. */
  let journalChain: string | null = null;

  const chainOf = (id: string | undefined) => map.quests.find((chain) => chain.id === id);
  const giverChain = (giver: QuestNpcRole) =>
    map.quests.find((chain) => chain.map === map.id && questGiverNpc(chain) === giver);
  const giverName = () => (role === "stable" ? (map.stable?.name ?? "Seyis") : (map.questNpc?.name ?? "Bekçi"));

  const showChain = (chain: QuestDef, withBack: boolean) => {
    const { latest } = items;
    if (latest) windows().questDialog.open(chain, questDialogView(chain, latest, items.serverNow()), withBack);
  };

  /** Does nothing while the journal is closed: opening it draws it. */
  const drawJournal = () => {
    const { shown } = items;
    const { journal } = windows();
    if (!shown || !journal.isOpen) return;
    const now = items.serverNow();
    const rows = journalEntries(map.quests, shown, now);
    const running = rows.find(({ canAbandon }) => canAbandon)?.chain;
    const chain = chainOf(journalChain ?? undefined) ?? giverChain("quest") ?? chainOf(running) ?? null;
    journal.render(rows, chain, chain && questDialogView(chain, shown, now));
  };

  /** After a new view: draws the same page of the dialog again. */
  const redrawDialog = () => {
    const { questDialog } = windows();
    if (!questDialog.isOpen) return;
    if (role === "stable" && coats.open()) questDialog.close();
    else {
      const chain = chainOf(questDialog.chain);
      const hasEnded = chain && items.latest && questStatus(chain, items.latest).status === "done";
      // After a quest's last step the giver tells what else there is, or that there is nothing else.
      if (questDialog.showsList || hasEnded) quests.open(role);
      else if (chain) showChain(chain, questDialog.hasBack);
    }
  };

  const quests = {
    /** Whose quests the dialog shows. */
    get role() {
      return role;
    },
    open(giver: "quest" | "stable"): void {
      const { latest } = items;
      const { questDialog } = windows();
      if (!latest) return;
      const rows = questGiverList(map.quests, map.id, giver, latest, items.serverNow());
      const open = rows.filter(({ rank }) => rank !== LOCKED_RANK);
      const single = rows.length === 1 ? rows[0] : open.length === 1 ? open[0] : undefined;
      const chain = rows.length === 0 ? giverChain(giver) : chainOf(single?.chain);
      if (!chain && rows.length === 0) {
        if (giver === "quest") dailyQuestsHook.openDaily?.();
        else notice(`Atın yok: ${HORSE_LOCKED_TEXT}`, "info");
        return;
      }

      role = giver;
      coats.close();
      if (chain) {
        showChain(chain, false);
        return;
      }
      questDialog.onBack = () => quests.open(giver);
      const pick = (id: string) => {
        const picked = chainOf(id);
        if (picked) showChain(picked, true);
      };
      questDialog.openList(giverName(), rows, pick, giver === "quest");
    },
    /** Markers, tracker, open dialog and journal. */
    refresh(): void {
      const { shown } = items;
      if (shown) {
        const marks = questMarkers(map.quests, map.id, shown, items.serverNow());
        for (const marked of MARKED_ROLES) mark(marked, marks[marked] ?? null);
        windows().questTracker.render(trackerEntries(map.quests, map.id, shown));
      }
      coats.refresh();
      redrawDialog();
      drawJournal();
    },
    act(action: QuestAction, chain: string): void {
      request(ACTIONS[action], { chain });
    },
    /** Hands in the first quest that ends at this NPC. */
    turnInTalk(taker: QuestNpcRole): void {
      const view = items.latest;
      if (!view) return;
      const ready = map.quests.find((chain) => {
        if (chain.map !== map.id) return false;
        const { status, step } = questStatus(chain, view);
        return status === "ready" && step !== null && questTargetNpc(step) === taker;
      });
      if (ready) quests.act("turnIn", ready.id);
    },
    async abandon(id: string): Promise<void> {
      const name = chainOf(id)?.name;
      if (!name) return;
      const isSure = await confirmDialog(host, "Görevi bırak?", [name, "İlerlemen sıfırlanır."], "Bırak");
      if (isSure) request("questAbandon", { chain: id });
    },
    /** In the journal. */
    select(chain: string): void {
      journalChain = chain;
      drawJournal();
    },
    drawJournal,
    talkStable(): void {
      if (coats.open()) windows().questDialog.close();
      else quests.open("stable");
    },
    closeStable(): boolean {
      return coats.close() || (role === "stable" && windows().questDialog.close());
    },
    onResult({ ok, message }: ActionResult, asked: SentRequest | null): void {
      if (ok && asked?.type === "questAccept") gameEvents.emit("quest", { kind: "accept" });
      if (ok && asked?.type === "questTurnIn") gameEvents.emit("quest", { kind: "complete" });
      const text = message || (ok ? "" : "Görev işlemi başarısız");
      if (text) notice(text, ok ? "ok" : "error");
    },
  };
  return quests;
}
