// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import type { QuestDef } from "#shared/protocol/catalogue/quests";
import { holdPress } from "#testing/hold-press";
import type { JournalRow } from "./journal-rows";
import { QuestJournal } from "./quest-journal";
import type { QuestDialogView } from "./quest-model";

test("the story that is chosen with a finger shows once the finger has gone", () => {
  vi.useFakeTimers();
  const journal = new QuestJournal(document.body, vi.fn(), vi.fn());
  const row = (chain: string): JournalRow => ({
    chain,
    name: chain,
    mapName: "Ova",
    status: "Sürüyor",
    canAbandon: false,
  });
  const choose = (id: string) => {
    const view: QuestDialogView = { title: id, lines: [`${id} anlatılır.`], rewards: [], button: null };
    journal.render([row("Kurtlar"), row("Ayılar")], { id } as QuestDef, view);
  };
  choose("Kurtlar");
  const letGo = holdPress(document.querySelector(".quest-journal")!);
  choose("Ayılar");
  letGo();
  vi.advanceTimersByTime(100);
  expect(document.querySelector(".qj-row.selected .qj-name b")?.textContent).toBe("Ayılar");
  expect(document.querySelector(".qj-detail")?.textContent).toContain("Ayılar anlatılır.");
  vi.useRealTimers();
});
