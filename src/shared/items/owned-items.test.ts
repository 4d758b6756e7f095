import { describe, expect, test } from "vitest";
import type { BagSlot, ItemDef, ItemInstance } from "#shared/protocol/items";
import { firstFreeSlot, sameStack } from "./bag";
import { craftBlocker } from "./craft-check";
import { collectJunkSale, isJunk, isPreciousItem, isValuableItem, questItemIds } from "./item-disposal";
import { itemActionRefusal, LOCKED_ITEM_TEXT } from "./item-state";
import { pickPotion } from "./potions";
import { raritySortKey } from "./rarity-order";

const item = (itemId: string, change: Partial<ItemInstance> = {}): ItemInstance => ({
  uid: itemId,
  itemId,
  qty: 1,
  plus: 0,
  rarity: null,
  bonuses: [],
  ...change,
});

const def = (change: Partial<ItemDef> = {}): ItemDef => ({
  name: "",
  slot: "material",
  cls: "any",
  levelReq: 1,
  price: 10,
  model: "",
  ...change,
});

const sword = def({ slot: "weapon" });

describe("potions", () => {
  const items = {
    small: def({ materialKind: "potion", healHp: 50 }),
    red: def({ materialKind: "potion", healHp: 200 }),
    ruby: def({ materialKind: "potion", healHp: 200 }),
    great: def({ materialKind: "potion", healHp: 900, levelReq: 50 }),
    blue: def({ materialKind: "potion", healMp: 300 }),
    apple: def({ healHp: 999 }),
  };
  const bag = [item("small"), null, ...["great", "apple", "blue", "ruby", "red"].map((id) => item(id))];

  test.each([
    { rule: "the chosen one while it lasts", preferred: "small", potion: "small" },
    { rule: "not one for a higher level; of equals the first", preferred: "great", potion: "ruby" },
    {
      rule: "not one that has run out",
      preferred: "red",
      bag: [item("red", { qty: 0 }), item("small")],
      potion: "small",
    },
    { rule: "none of the other kind", bag: [item("blue")], potion: null },
  ])("$rule", ({ preferred, bag: held = bag, potion }) => {
    expect(pickPotion(held, items, "hp", 20, preferred)).toBe(potion);
  });
});

test("a lock is named before a gift tag, and what expires is treated as a gift", () => {
  expect(itemActionRefusal(item("x", { locked: true, bound: true }), "sell")).toBe(LOCKED_ITEM_TEXT);
  expect(itemActionRefusal(item("x", { expiresAt: 5 }), "sell")).toBe("Hediye eşya satılamaz.");
  expect(itemActionRefusal(item("x"))).toBeNull();
});

test("gifts and expiring pieces keep their own stacks", () => {
  expect(sameStack(item("x"), item("x", { bound: false }))).toBe(true);
  expect(sameStack(item("x"), item("x", { bound: true }))).toBe(false);
  expect(sameStack(item("x"), item("x", { expiresAt: 0 }))).toBe(false);
});

test("slots past the end of the bag are not free", () => {
  expect(firstFreeSlot([item("x")], 8)).toBe(-1);
  expect(firstFreeSlot([item("x"), null], 1)).toBe(-1);
});

describe("crafting", () => {
  const items = { bar: def({ stackable: true }), helmet: def({ slot: "helmet" }) };
  const recipe = { levelReq: 5, materials: [{ itemId: "ore", qty: 3 }], gold: 100, resultItem: "bar" };
  const ore = [item("ore", { qty: 2 }), item("ore", { qty: 2, bound: true })];

  const check = (bag: BagSlot[], change: { level?: number; gold?: number; resultItem?: string } = {}) =>
    craftBlocker(
      { items },
      { level: change.level ?? 5, gold: change.gold ?? 100, inventory: bag },
      { ...recipe, resultItem: change.resultItem ?? "bar" },
      bag.length,
    );

  test("the first lack is named", () => {
    expect(check([], { level: 4, gold: 0 })).toBe("level");
    expect(check([item("ore", { qty: 2 })], { gold: 0 })).toBe("materials");
    expect(check(ore, { gold: 99 })).toBe("gold");
  });

  test("a result of gift materials lands on a gift stack", () => {
    expect(check([...ore, item("bar")])).toBe("space");
    expect(check([...ore, item("bar", { bound: true })])).toBeNull();
  });

  test("enough free materials keep the result free", () => {
    expect(check([item("ore", { qty: 3 }), item("ore", { bound: true }), item("bar")])).toBeNull();
  });

  test("equipment needs a slot of its own", () => {
    expect(check([...ore, item("helmet")], { resultItem: "helmet" })).toBe("space");
    expect(check([...ore, null], { resultItem: "helmet" })).toBeNull();
  });
});

test.each([
  { rule: "a plain sword is junk", marks: ["junk"] },
  { rule: "an upgraded one is not", change: { plus: 6 }, marks: ["valuable"] },
  { rule: "from +7 it is precious", change: { plus: 7 }, marks: ["valuable", "precious"] },
  { rule: "a stone makes it precious", change: { sockets: ["", "ruby"] }, marks: ["valuable", "precious"] },
  { rule: "common is no rarity", change: { rarity: "common" } as const, marks: ["junk"] },
  { rule: "rare is", change: { rarity: "rare" } as const, marks: ["valuable", "precious"] },
  { rule: "special entries save it", change: { special: [{ id: "str", value: 1 }] }, marks: ["precious"] },
  { rule: "a gift is kept", change: { bound: true }, marks: ["precious"] },
  { rule: "so is a locked one", change: { locked: true }, marks: [] },
  { rule: "and what nobody buys", def: def({ slot: "weapon", price: 0 }), marks: [] },
  { rule: "materials are junk when they say so", def: def({ junk: true }), marks: ["junk"] },
  { rule: "others never", def: def(), marks: [] },
  { rule: "a pet egg is precious", def: def({ materialKind: "pet_egg" }), marks: ["valuable", "precious"] },
])("$rule", ({ change, def: kind = sword, marks }) => {
  const piece = item("x", change);
  const found = {
    junk: isJunk(piece, kind),
    valuable: isValuableItem(piece, kind),
    precious: isPreciousItem(piece, kind),
  };
  expect(Object.entries(found).flatMap(([mark, is]) => (is ? [mark] : []))).toEqual(marks);
});

describe("selling all junk", () => {
  const items = { bone: def({ junk: true }), hide: def({ junk: true }) };
  const bag = [item("hide"), null, item("bone", { qty: 3 })];
  const wanted = questItemIds([
    { objective: "collect", target: "hide" },
    { objective: "kill", target: "bone" },
  ]);

  test("rounds each piece down and leaves quest items", () => {
    expect(collectJunkSale(bag, items, 4, wanted)).toEqual({ indices: [2], count: 3, gold: 6 });
  });

  test("never promises endless gold", () => {
    expect(collectJunkSale(bag, items, 0, wanted).gold).toBe(30);
  });
});

test("rarer things have higher keys", () => {
  const keys = [
    raritySortKey(item("x"), null),
    raritySortKey(item("x", { rarity: "legendary" }), sword),
    raritySortKey(item("x"), def({ specialBonuses: ["a"] })),
    raritySortKey(item("x"), def({ rareTier: "nadir" })),
    raritySortKey(item("x"), def({ rareTier: "mitik" })),
  ];
  expect(keys).toEqual([0, 4, 9, 10, 12]);
});
