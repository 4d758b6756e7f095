import { expect, test } from "vitest";
import type { QuestDef, QuestProgress, QuestStep } from "#shared/protocol/catalogue/quests";
import type { SelfView } from "#shared/protocol/self-view";
import { journalEntries } from "./journal-rows";
import { questDialogView, questGiverList, questMarkers } from "./quest-model";
import { trackerEntries } from "./tracker-lines";

const NOW = 10_000_000;

const step = (about: Partial<QuestStep> = {}): QuestStep => ({
  step: 1,
  title: "Uluyan sürü",
  text: "Kurtları indir.",
  label: "Kurt",
  objective: "kill",
  target: "wolf",
  count: 5,
  minLevel: 1,
  ...about,
});

const chain = (id: string, about: Partial<QuestDef> = {}, ...steps: QuestStep[]): QuestDef => ({
  id,
  name: `${id} adı`,
  map: "ova",
  mapName: "Yeşilova",
  mapMinLevel: 1,
  giver: "Bekçi",
  steps: steps.length > 0 ? steps : [step()],
  ...about,
});

const self = (quests: Record<string, QuestProgress> = {}, gold = 0) =>
  ({ quests, level: 10, gold, inventory: [], equipped: {} }) as unknown as SelfView;

const running = (count: number): QuestProgress => ({ step: 1, active: true, count });

test.each([
  { stage: "offered", quest: chain("q"), self: self(), lines: ["Kurtları indir."], button: "Kabul et" },
  {
    stage: "offered with a hint where to gather",
    quest: chain("q", {}, step({ objective: "collect", hint: "ormanda", hintAll: "ormanın içinde" })),
    self: self(),
    lines: ["Kurtları indir.", "İstenen: 5 × Kurt"],
    hint: { line: 1, text: "ormanın içinde" },
    button: "Kabul et",
  },
  {
    stage: "under way",
    quest: chain("q", {}, step({ costGold: 100, hint: "ormanda" })),
    self: self({ q: running(3) }),
    lines: ["Kurtları indir.", "Bedel: 100 altın (teslimde alınır)", "Kurt 3/5"],
    hint: { line: 2, text: "ormanda" },
  },
  {
    stage: "done but for the price",
    quest: chain("q", {}, step({ costGold: 100 })),
    self: self({ q: running(5) }, 40),
    lines: ["Kurtları indir.", "Bedel: 100 altın (teslimde alınır)", "Kurt 5/5", "Altın 40/100"],
  },
  {
    stage: "ready",
    quest: chain("q"),
    self: self({ q: running(5) }),
    lines: ["Kurtları indir.", "Görev tamam!"],
    button: "Teslim et",
  },
  {
    stage: "ready for somebody else than its giver",
    quest: chain("q", {}, step({ objective: "talk", target: "npc", count: 1 })),
    self: self({ q: running(0) }),
    lines: ["Kurtları indir.", "Teslim et: Demirci"],
  },
  {
    stage: "ready for the stable keeper, who takes nothing by mere talking",
    quest: chain("q", { npc: "stable" }),
    self: self({ q: running(5) }),
    lines: ["Kurtları indir.", "Görev tamam!"],
    button: "Teslim et",
  },
  {
    stage: "too early for the stable",
    quest: chain("q", { npc: "stable" }, step({ minLevel: 20 })),
    self: self(),
    lines: ["Daha çok gençsin, at seni taşımaz. Sv. 20'de gel."],
  },
  {
    stage: "resting",
    quest: chain("q", { kind: "repeat", repeatHours: 1 }),
    self: self({ q: { step: 2, active: false, count: 0, doneAt: NOW - 1_800_000 } }),
    lines: ["Bu işi şimdilik bitirdin. 30 dk sonra yeniden gel."],
  },
])("a quest that is $stage", ({ quest, self: view, lines, button, hint }) => {
  const dialog = questDialogView(quest, view, NOW);
  expect(dialog.lines).toEqual(lines);
  expect(dialog.button?.label).toBe(button);
  expect(dialog.hint).toEqual(hint);
});

test("the giver names what is ready first; marks show the strongest news", () => {
  const chains = [
    chain("late", {}, step({ minLevel: 50 })),
    chain("new", { kind: "side" }),
    chain("ready", {}, step({ npc: "merchant" })),
    chain("elsewhere", { map: "col" }),
  ];
  const view = self({ ready: running(5) });
  expect(questGiverList(chains, "ova", "quest", view, NOW).map((row) => [row.chain, row.status, row.tag])).toEqual([
    ["ready", "Teslim et", "Ana görev"],
    ["new", "Yeni görev", "Yan görev"],
    ["late", "Sv. 50", "Ana görev"],
  ]);
  expect(questMarkers(chains, "ova", view, NOW)).toEqual({ quest: "available", merchant: "ready" });
});

test("the tracker keeps to three, this map first; the journal lists the whole world", () => {
  const chains = [
    chain("far", { map: "col", mapMinLevel: 5 }),
    chain("a", { kind: "side" }),
    chain("b", {}, step({ npc: "npc" })),
    chain("c"),
  ];
  const view = self({ far: running(1), a: running(2), b: running(5), c: running(0) });
  expect(trackerEntries(chains, "ova", view).map(({ text }) => text)).toEqual([
    "Kurt 2/5",
    "Teslim et: Demirci",
    "Kurt 0/5",
  ]);
  expect(trackerEntries(chains, "col", view)[0]!.chain).toBe("far");
  const done = self({ b: { step: 2, active: false, count: 0 }, c: running(1) });
  expect(journalEntries(chains, done, NOW).map((row) => [row.chain, row.status, row.canAbandon])).toEqual([
    ["b", "Tamamlandı", false],
    ["c", "Adım 1/1", true],
    ["a", "Alınabilir", false],
    ["far", "Alınabilir", false],
  ]);
});

test("chains of a kind that nobody knows come last on their map, without a word", () => {
  const kinds = ["etkinlik", "repeat", "side", undefined] as QuestDef["kind"][];
  const rows = journalEntries(
    kinds.map((kind) => chain(kind ?? "story", { kind })),
    self({}),
    NOW,
  );
  expect(rows.map(({ mapName }) => mapName)).toEqual([
    "Yeşilova",
    "Yeşilova · Yan görev",
    "Yeşilova",
    "Yeşilova · Tekrarlanabilir",
  ]);
});
