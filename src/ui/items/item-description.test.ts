import { expect, test } from "vitest";
import { serverNow, setServerClock } from "#platform/server/server-clock";
import type { ItemInstance } from "#shared/protocol/items";
import { someBonuses, TEST_ITEMS, TEST_MAP, testItem } from "#testing/test-items";
import { describeItem, type ItemDescription } from "./item-description";
import { sellQuote } from "./sell-quote";

interface Case {
  rule: string;
  id: string;
  item?: Partial<ItemInstance>;
  says: Partial<ItemDescription>;
}

const cases: Case[] = [
  {
    rule: "an item that the catalogue lacks is a plain thing, whatever it claims",
    id: "constructor",
    item: { plus: 5 },
    says: { name: "constructor", plus: 0, color: "#eadfc4", slotName: "Malzeme", bonusHeader: null, description: null },
  },
  {
    rule: "an upgraded weapon shows its attack and where it comes from",
    id: "sword",
    item: { plus: 3 },
    says: { title: "Kılıç +3", stats: [{ label: "Saldırı", value: "50", detail: "(45 +%10)" }] },
  },
  {
    rule: "without an upgrade there is nothing to explain",
    id: "sword",
    says: { title: "Kılıç", stats: [{ label: "Saldırı", value: "45", detail: "" }] },
  },
  { rule: "a mage wears a bracer", id: "bracer", says: { slotName: "Kolluk" } },
  {
    rule: "the tier outranks the special bonuses",
    id: "mythic",
    item: { fails: 9 },
    says: {
      tag: "MİSTİK",
      color: "#5dffa8",
      rareNote: "Yalnız Ova haritasında düşer",
      mitikLives: { text: "Bu Mistik eşya 10 başarısızlıkta yok olur — kalan hak: 1", left: 1, last: true },
    },
  },
  {
    rule: "a special item hides its rarity",
    id: "charmed",
    item: { rarity: "epic" },
    says: { tag: "ÖZEL", color: "#ff3b5c" },
  },
  {
    rule: "a chest shines, and tells what may be in it, the best first",
    id: "chest",
    says: {
      color: "#ffcf4a",
      slotName: "Sandık",
      chest: {
        source: "Ova",
        gold: "50 altın",
        lines: [
          { name: "Gökbörü", color: "#5dffa8", note: "Mistik", rare: true },
          { name: "Yüzük", color: "#2fd9c8", note: "Nadir", rare: true },
          { name: "Kılıç", color: "#b05cff", note: null, rare: false },
          { name: "Cevher", color: "#eadfc4", note: "Kesin", rare: false },
        ],
      },
    },
  },
  {
    rule: "a potion that may heal everything names only its limit in duels",
    id: "potion",
    says: {
      stats: [
        { label: "Can", value: "+50", detail: "" },
        { label: "Mana", value: "+20", detail: "" },
        { label: "Bekleme", value: "1,5 sn", detail: "" },
        { label: "PvP'de", value: "en çok %30", detail: "(bekleme 2 sn)" },
      ],
    },
  },
  {
    rule: "sockets show what is in them",
    id: "sword",
    item: { sockets: ["stone", "dust", ""] },
    says: {
      socketHeader: "Ruh Taşı yuvaları 1/3",
      sockets: [
        { text: "Ruh Taşı: Kritik +%4", kind: "stone", index: 0 },
        { text: "Kırık Taş", kind: "broken", index: 1 },
        { text: "Boş yuva", kind: "empty", index: 2 },
      ],
    },
  },
  {
    rule: "a link in the chat claims no empty sockets, since it doesn't know the stones",
    id: "sword",
    item: { uid: "" },
    says: { socketHeader: null, sockets: [] },
  },
];

test.each(cases)("$rule", ({ id, item, says }) => {
  expect(describeItem(testItem(id, item), TEST_MAP, null)).toMatchObject(says);
});

test.each([29, 30])("requirements are measured by who looks, at level %i", (level) => {
  const { requirements } = describeItem(testItem("sword"), TEST_MAP, { level, cls: "warrior" });
  expect(requirements).toEqual([
    { text: "Seviye 30", ok: level === 30 },
    { text: "Sınıf: Savaşçı", ok: true },
  ]);
});

test("the change in power has a real minus, and none when nothing changes", () => {
  const change = (delta: number) => describeItem(testItem("sword"), TEST_MAP, null, { power: { own: 1234, delta } });
  expect(change(-12.4).powerDelta).toEqual({ text: "Kuşanırsan: SG −12", up: false });
  expect(change(0.3)).toMatchObject({ power: "SG +1.234", powerDelta: null });
});

test.each([
  { rule: "a plain thing is sold at once", id: "ore", item: { qty: 20 }, quote: { value: 40, confirm: false } },
  {
    rule: "a dear stack is asked about",
    id: "ore",
    item: { qty: 500 },
    quote: { value: 1000, title: "Cevher ×500 satılsın mı?" },
  },
  {
    rule: "so is whatever the smith has worked on",
    id: "sword",
    item: { plus: 1 },
    quote: { value: 20, confirm: true },
  },
  { rule: "and what is destroyed only by a typed word", id: "egg", item: {}, quote: { confirm: true } },
  { rule: "and what goes for nothing", id: "ore", item: { qty: 0 }, quote: { value: 0, confirm: true } },
  { rule: "a gift stays", id: "sword", item: { bound: true }, quote: { message: "Hediye eşya satılamaz." } },
  { rule: "a letter has no price", id: "letter", item: {}, quote: { message: "Bu eşya satılamaz" } },
])("$rule", ({ id, item, quote }) => {
  expect(sellQuote(testItem(id, item), TEST_ITEMS[id], 5)).toMatchObject(quote);
});

test("five enchantments are all that a piece can have", () => {
  expect(describeItem(testItem("sword", { bonuses: someBonuses(5) }), TEST_MAP, null)).toMatchObject({
    bonusHeader: "Efsunlar 5/5",
    fiveOfFive: true,
  });
});

test("a device whose clock is an hour fast shows how long a thing really lasts", () => {
  setServerClock(Date.now() - 3_600_000);
  const cloak = testItem("sword", { expiresAt: serverNow() + 50.5 * 60_000 });
  expect(describeItem(cloak, TEST_MAP, null).timeLeft).toContain("50");
  setServerClock(Date.now());
});
