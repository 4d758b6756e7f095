import { expect, test } from "vitest";
import { TEST_ITEMS, testItem } from "#testing/test-items";
import {
  bulkAddCheck,
  bulkEntries,
  bulkSellConfirmText,
  bulkTotals,
  bulkTotalText,
  destroyConfirmText,
  liveBulkUids,
} from "./bulk-rules";

const ore = testItem("ore", { qty: 10 });
const gift = testItem("sword", { bound: true });
const locked = testItem("ring", { locked: true });
const none: ReadonlySet<string> = new Set();
const entriesOf = (...items: ReturnType<typeof testItem>[]) =>
  bulkEntries(
    items.map(({ uid }) => uid),
    [null, ...items],
    TEST_ITEMS,
    5,
  );

test("the box takes twenty, and nothing that must stay", () => {
  const full = Array.from({ length: 20 }, (_, index) => String(index));
  expect(bulkAddCheck([], ore, none)).toEqual({ ok: true, uids: [ore.uid] });
  expect(bulkAddCheck(full, ore, none)).toEqual({ ok: false, message: "Toplu kutu dolu (en çok 20 eşya)." });
  expect(bulkAddCheck([...full.slice(1), ore.uid], ore, none).ok).toBe(true);
  expect(bulkAddCheck([], locked, none).ok).toBe(false);
  expect(bulkAddCheck([], ore, new Set(["ore"])).ok).toBe(false);
});

test("marks go with the items that leave the bag or are locked", () => {
  expect(liveBulkUids([ore.uid, locked.uid, "sold"], [locked, ore])).toEqual([ore.uid]);
});

test("what cannot be sold counts, but brings nothing", () => {
  const totals = bulkTotals(entriesOf(ore, gift));
  expect(totals).toEqual({ count: 2, sellable: 1, gold: 20, unsellable: 1 });
  expect(bulkTotalText(totals)).toBe("2/20 eşya · Toplam satış değeri: 20 altın · 1 eşya satılamaz");
});

test("plain things are sold without a question, anything better is named first", () => {
  expect(bulkSellConfirmText(entriesOf(ore))).toBeNull();
  expect(bulkSellConfirmText(entriesOf(ore, testItem("sword", { plus: 1 })))?.lines).toEqual([
    "Karşılığı: 40 altın",
    { text: "Aralarında değerli eşya var: Kılıç +1", danger: true },
  ]);
});

test("before they are destroyed, the best piece and all precious ones are named", () => {
  const swords = Array.from({ length: 5 }, () => testItem("sword", { rarity: "epic" }));
  const { lines, confirm } = destroyConfirmText(entriesOf(ore, gift, ...swords, testItem("mythic")), TEST_ITEMS);
  expect(confirm).toBe(true);
  expect(lines[1]).toBe("En değerlisi: Gökbörü");
  expect(lines[2]).toMatchObject({
    text: expect.stringContaining(
      "7 değerli eşya da silinecek (nadir ve üstü, +7 ve üstü, özel ya da hediye): Kılıç (hediye), Kılıç, Kılıç, Kılıç ve 3 eşya daha",
    ),
  });
  expect(destroyConfirmText(entriesOf(ore), TEST_ITEMS).confirm).toBe(false);
});
