import type { WindowEntry } from "#windows/window-entry";
import type { QuestJournal } from "./quest-journal";

export const QUESTS: WindowEntry<{ ui: { toggleJournal(): void; windows: { journal: QuestJournal } } }> = {
  name: "Görevler",
  key: "KeyL",
  help: "Görev günlüğü",
  icon: "M6.5 15.5V6A2.5 2.5 0 0 0 4 3.5h11.5A2.5 2.5 0 0 1 18 6v9.5M6.5 15.5h14.2c.3 2.8-.8 5-3.2 5H9c-1.8 0-2.5-2-2.5-5zM10 8h4.5M10 11.5h4.5",
  toggle: ({ ui }) => ui.toggleJournal(),
  close: ({ ui }) => ui.windows.journal.close(),
};
