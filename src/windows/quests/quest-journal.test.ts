// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import type { QuestDef } from "#shared/protocol/catalogue/quests";
import { holdPress } from "#testing/hold-press";
import { closeConfirm } from "#ui/frame/dialogs";
import type { ItemContext } from "#windows/item-context";
import type { JournalRow } from "./journal-rows";
import { QuestJournal } from "./quest-journal";
import type { QuestDialogView } from "./quest-model";
import { type QuestOptions, questRequests } from "./quest-requests";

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

test("the question about giving a quest up names it: the rows are narrow", () => {
  const map = { quests: [{ id: "wolves", name: "Kurt Avı" }] };
  const items = { map, host: document.body } as unknown as ItemContext;
  void questRequests(items, {} as QuestOptions).abandon("wolves");
  expect(document.querySelector(".dialog-back .dialog-detail")?.textContent).toBe("Kurt Avı");
  closeConfirm();
});
