/** Quests as far as people have a part in them: who gives them, who takes them, and the stable keeper's other trade. */

import type { QuestRouting, UiContext } from "#session/ui-controller/ui-context";
import type { QuestDef, QuestNpcRole } from "#shared/protocol/catalogue/quests";
import { questGiverNpc, questStatus, questTargetNpc } from "#shared/quests/quests";
import { confirmDialog } from "#ui/frame/dialogs";
import { dailyQuestsHook } from "#windows/quests/daily-quests-hook";
import { journalEntries } from "#windows/quests/journal-rows";
import { questDialogView, questGiverList, questMarkers } from "#windows/quests/quest-model";
import { trackerEntries } from "#windows/quests/tracker-lines";

const MARKED_ROLES = ["quest", "npc", "teleporter", "stable", "merchant", "crafter"] as const;
const LOCKED_RANK = 3;

export function createQuestRouting(ui: UiContext): QuestRouting {
  const { map, host, entities, pending, mountUi } = ui.deps;
  let questRole: "quest" | "stable" = "quest";
  /** Chosen in the journal. */
  let journalChain: string | null = null;

  const chainOf = (id: string | undefined) => map.quests.find((chain) => chain.id === id);
  const giverChain = (role: QuestNpcRole) =>
    map.quests.find((chain) => chain.map === map.id && questGiverNpc(chain) === role);
  const giverName = (role: "quest" | "stable") =>
    role === "stable" ? (map.stable?.name ?? "Seyis") : (map.questNpc?.name ?? "Bekçi");

  const showChain = (chain: QuestDef, withBack: boolean) => {
    const { latest, windows } = ui;
    if (latest) windows.questDialog?.open(chain, questDialogView(chain, latest, Date.now()), withBack);
  };

  const drawJournal = () => {
    const { shown, windows } = ui;
    const { journal } = windows;
    if (!shown || !journal?.isOpen) return;
    const now = Date.now();
    const rows = journalEntries(map.quests, shown, now);
    const running = rows.find(({ canAbandon }) => canAbandon)?.chain;
    const chain = chainOf(journalChain ?? undefined) ?? giverChain("quest") ?? chainOf(running) ?? null;
    journal.render(rows, chain, chain && questDialogView(chain, shown, now));
  };

  const showCoats = () => {
    const { latest, windows } = ui;
    if (!latest?.mount || !mountUi || !map.stable) return;
    windows.questDialog?.close();
    const look = latest.costumes.mountLook;
    mountUi.openDialog(
      giverName("stable"),
      latest.mount,
      latest.gold,
      map.rules.mountCoatGold ?? 0,
      pending.isPending("mount"),
      look ? ui.nameOf(look) : null,
    );
  };

  /** After a new view: the same page with fresh words. */
  const redrawDialog = () => {
    const { questDialog } = ui.windows;
    if (!questDialog?.isOpen) return;
    if (questRole === "stable" && ui.latest?.mount?.owned && mountUi) return showCoats();
    if (questDialog.showsList) return routing.openQuestDialog(questRole);
    const chain = chainOf(questDialog.chain);
    if (chain) showChain(chain, questDialog.hasBack);
  };

  const routing: QuestRouting = {
    get questRole() {
      return questRole;
    },
    openQuestDialog(role) {
      const { latest, windows } = ui;
      const { questDialog } = windows;
      if (!latest || !questDialog) return;
      const rows = questGiverList(map.quests, map.id, role, latest, Date.now());
      const open = rows.filter(({ rank }) => rank !== LOCKED_RANK);
      const single = rows.length === 1 ? rows[0] : open.length === 1 ? open[0] : undefined;
      const chain = rows.length === 0 ? giverChain(role) : chainOf(single?.chain);
      if (!chain && rows.length === 0) {
        if (role === "quest") dailyQuestsHook.openDaily?.();
        return;
      }

      questRole = role;
      mountUi?.closeDialog();
      questDialog.setBusy(pending.isPending("quest"));
      if (chain) return showChain(chain, false);
      questDialog.onBack = () => routing.openQuestDialog(role);
      const pick = (id: string) => {
        const picked = chainOf(id);
        if (picked) showChain(picked, true);
      };
      questDialog.openList(giverName(role), rows, pick, role === "quest");
    },
    refreshQuests() {
      const { shown, windows } = ui;
      if (shown && windows.questDialog) {
        const marks = questMarkers(map.quests, map.id, shown, Date.now());
        for (const role of MARKED_ROLES) entities.setNpcMarker(role, marks[role] ?? null);
      }
      if (shown) windows.questTracker?.render(trackerEntries(map.quests, map.id, shown));
      if (mountUi?.dialogOpen) showCoats();
      redrawDialog();
      drawJournal();
    },
    questAction(kind, chain) {
      if (ui.request(kind === "accept" ? "questAccept" : "questTurnIn", { chain })) ui.lastQuestAction = kind;
    },
    turnInTalk(role) {
      const view = ui.latest;
      if (!view) return;
      const ready = map.quests.find((chain) => {
        if (chain.map !== map.id) return false;
        const { status, step } = questStatus(chain, view);
        return status === "ready" && step !== null && questTargetNpc(step) === role;
      });
      if (ready) routing.questAction("turnIn", ready.id);
    },
    async abandon(chain) {
      if (await confirmDialog(host, "Görevi bırak?", ["İlerlemen sıfırlanır."], "Bırak")) {
        ui.request("questAbandon", { chain });
      }
    },
    selectChain(chain) {
      journalChain = chain;
      drawJournal();
    },
    toggleJournal() {
      ui.windows.journal?.toggle();
      drawJournal();
    },
    talkStable() {
      if (ui.latest?.mount?.owned && mountUi) showCoats();
      else routing.openQuestDialog("stable");
    },
    closeStable() {
      if (mountUi?.closeDialog()) return true;
      return questRole === "stable" && ui.windows.questDialog?.close() === true;
    },
    pickCoat(coat) {
      ui.request("mountCoat", { coat });
    },
    refreshCoats() {
      if (mountUi?.dialogOpen) showCoats();
    },
  };
  return routing;
}
