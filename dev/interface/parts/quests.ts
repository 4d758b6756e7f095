import type { QuestProgress } from "#shared/protocol/catalogue/quests";
import type { GameHud } from "#ui/hud/game-hud";
import { AchievementToast } from "#windows/progress/achievement-toast";
import { journalEntries } from "#windows/quests/journal-rows";
import { QuestDialog } from "#windows/quests/quest-dialog";
import { QuestJournal } from "#windows/quests/quest-journal";
import { questDialogView, questGiverList } from "#windows/quests/quest-model";
import { QuestTracker } from "#windows/quests/quest-tracker";
import { trackerEntries } from "#windows/quests/tracker-lines";
import { buildDisplay } from "../display";
import type { Stage } from "../stage";

export const ways = ["offer", "under-way", "done", "level", "list", "journal"];

const running = (step: number, count: number): QuestProgress => ({ step, active: true, count });

const UNDER_WAY = { ova_ana: running(2, 3), suvari: running(1, 6), lokman: running(1, 2) };

export function showTracker(
  hud: GameHud,
  { map, self, log }: Stage,
  quests: Record<string, QuestProgress> = UNDER_WAY,
): QuestTracker {
  const tracker = new QuestTracker(hud.leftStack);
  tracker.onGo = (chain) => log("go", chain);
  tracker.render(trackerEntries(map.quests, map.id, { ...self, quests }));
  return tracker;
}

/** A level that the last quest brought, while its giver is still speaking. */
function showLevel(hud: GameHud): void {
  hud.toast("Seviye atladın! Sv. 85", "level");
  hud.notice("Yeni puanlar: C (nitelik) ve K (beceri)", "ok");
  const achievement = { name: "Seksen Beşinci Seviye", points: 25, title: "Bozkırın Yılmaz Bekçisi", reward: true };
  new AchievementToast(hud.root).push(achievement);
}

export function show(stage: Stage, way: string): void {
  const { map, log } = stage;
  const { hud } = buildDisplay(stage);
  const isDone = way === "done" || way === "level";
  const quests = { ...UNDER_WAY, ...(isDone && { ova_ana: running(2, 5) }) };
  const self = { ...stage.self, quests: way === "offer" ? { ova_ana: { ...running(3, 0), active: false } } : quests };
  const now = Date.now();
  showTracker(hud, stage, self.quests);
  const chain = map.quests[0]!;
  if (way === "journal") {
    const journal = new QuestJournal(
      hud.root,
      (id) => log("abandon", id),
      (id) => log("select", id),
    );
    journal.toggle();
    journal.render(journalEntries(map.quests, self, now), chain, questDialogView(chain, self, now));
    return;
  }
  const dialog = new QuestDialog(hud.root, (action, id) => log(action, id));
  const open = (id: string) => {
    const picked = map.quests.find((quest) => quest.id === id);
    if (picked) dialog.open(picked, questDialogView(picked, self, now), true);
  };
  dialog.onBack = () => log("back");
  if (way === "list") {
    dialog.openList("Köy Bekçisi", questGiverList(map.quests, map.id, "quest", self, now), open, true);
  } else dialog.open(chain, questDialogView(chain, self, now));
  if (way === "level") showLevel(hud);
}
