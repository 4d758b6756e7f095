// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { QuestDef } from "#shared/protocol/catalogue/quests";
import { QuestDialog } from "./quest-dialog";
import type { QuestDialogView } from "./quest-model";
import { QuestTracker } from "./quest-tracker";

const CHAIN = { id: "q" } as QuestDef;
const offer: QuestDialogView = {
  title: "Kurtlar",
  lines: ["Beşini indir."],
  rewards: ["30 altın"],
  button: { label: "Kabul et", action: "accept" },
};
const press = (button: HTMLElement | null, detail = 1) =>
  button?.dispatchEvent(new MouseEvent("click", { bubbles: true, detail }));
const button = () => document.querySelector<HTMLButtonElement>(".qd-button");

beforeEach(() => document.body.replaceChildren());

test("a double click takes a quest, but never hands it in with its second half", () => {
  const act = vi.fn();
  const dialog = new QuestDialog(document.body, act);
  dialog.open(CHAIN, offer);
  press(button());
  dialog.open(CHAIN, { ...offer, button: { label: "Teslim et", action: "turnIn" } });
  press(button(), 2);
  expect(act.mock.calls).toEqual([["accept", "q"]]);
  press(button());
  expect(act).toHaveBeenLastCalledWith("turnIn", "q");
});

test("a view without news leaves the words under the finger", () => {
  const dialog = new QuestDialog(document.body, vi.fn());
  dialog.open(CHAIN, offer);
  const shown = button();
  dialog.open(CHAIN, { ...offer });
  expect(button()).toBe(shown);
});

test("from the list to a quest and back", () => {
  const dialog = new QuestDialog(document.body, vi.fn());
  const rows = [{ chain: "q", name: "Kurtlar", tag: "Ana görev", status: "Yeni görev", rank: 1 }];
  const list = () => dialog.openList("Bekçi", rows, () => dialog.open(CHAIN, offer, true), false);
  dialog.onBack = list;
  list();
  press(document.querySelector(".qd-pick"));
  expect([dialog.chain, dialog.hasBack, dialog.showsList]).toEqual(["q", true, false]);
  press(document.querySelector(".qd-back"));
  expect([dialog.chain, dialog.showsList]).toEqual(["", true]);
});

test("a large party folds the tracker without touching the player's own choice", () => {
  const tracker = new QuestTracker(document.body);
  tracker.onCollapse = vi.fn();
  const head = document.querySelector<HTMLElement>(".qt-head");
  tracker.setDense(true);
  const dense = tracker.collapsed;
  press(head);
  expect([dense, tracker.collapsed]).toEqual([true, false]);
  expect(tracker.onCollapse).not.toHaveBeenCalled();
  tracker.setDense(false);
  press(head);
  expect(tracker.onCollapse).toHaveBeenCalledExactlyOnceWith(true);
});
