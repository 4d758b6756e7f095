// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { testItem } from "#testing/test-items";
import { BENCH_MAP, type Bench, setUpBench } from "#testing/ui-bench";
import { askForOpenWindows, GameWindow } from "#ui/frame/game-window";
import { installTouchItems } from "#ui/items/touch/touch-items";

vi.mock("#entities/preview/character-preview", () => ({
  CharacterPreview: class {
    show = () => {};
    stop = () => {};
    info = () => ({ shown: false });
  },
}));

const sword = testItem("sword");
const axe = testItem("axe", { bonuses: [1, 2, 3, 4, 5].map((value) => ({ id: "str", value })) });
const ore = testItem("ore", { qty: 10 });
const potion = testItem("potion", { qty: 5 });
const chest = testItem("chest");
const add = testItem("add", { qty: 3 });

const click = (el: HTMLElement, keys: MouseEventInit = {}) => el.dispatchEvent(new MouseEvent("click", keys));
const pressUpgrade = () => document.querySelector<HTMLElement>(".smith-go")!.click();
const doubleClick = (el: HTMLElement, between = () => {}, clicksBefore = 0) => {
  click(el, { detail: clicksBefore + 1 });
  between();
  click(el, { detail: clicksBefore + 2 });
  el.dispatchEvent(new MouseEvent("dblclick"));
};
/** Returns what drops it. */
const drag = (source: Element) => {
  const dataTransfer = new DataTransfer();
  const say = (el: Element, name: string) =>
    el.dispatchEvent(Object.assign(new MouseEvent(name, { cancelable: true }), { dataTransfer }));
  say(source, "dragstart");
  return (target: Element) => {
    say(target, "drop");
    say(source, "dragend");
  };
};

/** An entry of the menu that a long press opens; the first one when no other is named. */
const longPress = (el: HTMLElement, entry = "button"): HTMLElement => {
  const remove = installTouchItems(document, () => true);
  el.dispatchEvent(new PointerEvent("pointerdown", { pointerType: "touch", isPrimary: true, bubbles: true }));
  vi.advanceTimersByTime(500);
  const found = document.querySelector<HTMLElement>(`.touch-menu ${entry}`)!;
  remove();
  return found;
};

let bench: Bench;
beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
});
afterEach(() => vi.useRealTimers());

const open = () => {
  bench = setUpBench();
  bench.self([sword, axe, ore, potion, chest, add]);
  bench.ui.toggleInventory();
};

test("nothing is asked of the server twice while it has not answered", async () => {
  open();
  const { ui, sent, slot, wait } = bench;
  doubleClick(slot(sword));
  doubleClick(slot(sword));
  expect(sent).toEqual([["equip", { invIndex: 0 }]]);
  await wait(7900);
  doubleClick(slot(axe));
  expect(sent).toHaveLength(1);
  bench.answer("equip");
  doubleClick(slot(axe));
  expect(sent.at(-1)).toEqual(["equip", { invIndex: 1 }]);
  await wait(8100); // the request has timed out
  doubleClick(slot(sword));
  expect(sent).toHaveLength(3);
  ui.buyPremiumProduct({ id: "ring", name: "Halka", description: "", price: 5, status: "satista" });
  ui.buyPremiumProduct({ id: "ring", name: "Halka", description: "", price: 5, status: "satista" });
  await bench.say("yes");
  expect(sent.slice(3)).toEqual([["premiumBuy", { productId: "ring" }]]);
});

test("a row of the bag is bought once, whatever its price does meanwhile", async () => {
  open();
  const bag = { placeable: 16, goldRows: 0, prices: [500, 900, 2000, 5000, 9000], vip: false };
  const inventory = Array.from({ length: 120 }, () => null);
  bench.self([], {}, { bag, inventory, gold: 10_000 });
  click(document.querySelector<HTMLElement>('[data-page="2"]')!);
  const buy = document.querySelector<HTMLElement>(".inv-row-buy")!;
  for (let press = 0; press < 2; press++) {
    click(buy);
    await bench.say("yes");
  }
  click(buy); // the button still offers the first row
  bench.self([], {}, { bag: { ...bag, goldRows: 1 }, inventory, gold: 9_500 });
  bench.answer("invRowBuy");
  await bench.say("yes");
  expect(bench.sent).toEqual([["invRowBuy", {}]]);
});

test("a double click does nothing to what came to lie there after its first half", () => {
  open();
  doubleClick(bench.slot(sword), () => bench.self([axe, sword]));
  expect(bench.sent).toEqual([]);
  doubleClick(bench.slot(sword));
  expect(bench.sent).toEqual([["equip", { invIndex: 1 }]]);
  bench.answer("equip");
  doubleClick(bench.slot(sword), () => bench.self([sword, axe]), 2); // third and fourth click: `detail` is 3 and 4
  expect(bench.sent).toHaveLength(1);
});

test("a double click uses nothing that slides under the pointer after its first half", async () => {
  open();
  doubleClick(bench.slot(potion));
  await bench.wait(3000);
  click(bench.slot(add), { detail: 1 }); // then the window moves
  click(bench.slot(potion), { detail: 2 });
  bench.slot(potion).dispatchEvent(new MouseEvent("dblclick"));
  expect(bench.sent).toHaveLength(1);
});

test("a double click chooses as a single one does, and uses nothing", async () => {
  const worn = testItem("sword", { bonuses: [{ id: "str", value: 1 }] });
  const [change, carry] = [testItem("change"), testItem("carry")];
  bench = setUpBench();
  bench.self([change, carry], { weapon: worn });
  const { slot, sent, notices, ui } = bench;
  doubleClick(slot(change));
  doubleClick(slot(worn));
  await bench.wait(0);
  expect(sent).toEqual([["enchantChange", { target: { slot: "weapon" } }]]);
  ui.inventory.open();
  doubleClick(slot(carry));
  doubleClick(slot(worn));
  expect(document.querySelector(".inv-banner")?.textContent).toBe("Aktarma: efsunların gideceği eşyayı seç");
  expect(notices).toEqual([]);
});

test("on phones no finger that may have meant something else uses a material on an item", async () => {
  const worn = testItem("sword", { bonuses: [{ id: "str", value: 1 }] });
  const change = testItem("change");
  bench = setUpBench();
  bench.self([change, potion], { weapon: worn });
  document.body.classList.add("touch-ui");
  click(bench.slot(change));
  click(bench.slot(potion));
  expect(bench.question()).toBeUndefined();
  const tap = () => {
    click(bench.slot(change));
    click(bench.slot(worn));
  };
  const drop = () => drag(bench.slot(change))(bench.slot(worn));
  for (const [use, answer] of [
    [tap, "no"],
    [drop, "no"],
    [drop, "yes"],
  ] as const) {
    use();
    expect(bench.sent).toEqual([]);
    await bench.say(answer);
  }
  expect(bench.sent).toEqual([["enchantChange", { target: { slot: "weapon" } }]]);
  document.body.classList.remove("touch-ui");
});

test("on phones the first tap on a material makes room to choose an item, the second one tells what it does", () => {
  open();
  document.body.classList.add("touch-ui");
  const tooltip = document.querySelector<HTMLElement>(".tooltip")!;
  const isReadAfterTap = () => {
    bench.slot(add).dispatchEvent(new MouseEvent("mousemove"));
    click(bench.slot(add));
    return !tooltip.hidden;
  };
  expect([isReadAfterTap(), isReadAfterTap()]).toEqual([false, true]);
  document.body.classList.remove("touch-ui");
});

test("who closes the bag gives up a transfer: phones have no Escape", () => {
  const carry = testItem("carry");
  bench = setUpBench();
  bench.self([carry, sword]);
  bench.ui.inventory.open();
  click(bench.slot(carry));
  bench.ui.inventory.close();
  bench.ui.inventory.open();
  doubleClick(bench.slot(sword));
  expect(bench.sent).toEqual([["equip", { invIndex: 1 }]]);
});

test.each([
  {
    what: "a sale",
    ask: () => bench.slot(axe).dispatchEvent(new MouseEvent("contextmenu")),
    request: ["shopSell", { invIndex: 2 }],
  },
  { what: "opening a chest", ask: () => click(bench.slot(chest)), request: ["openChest", { uid: chest.uid }] },
  {
    what: "destroying",
    ask: () => longPress(bench.slot(ore), ".danger").click(),
    request: ["destroyItem", { uid: ore.uid }],
  },
])(
  "$what follows its item to where it lies after the question, and says so when it is gone",
  async ({ what, ask, request }) => {
    open();
    const { self, say, sent, question, notices, ui } = bench;
    if (what === "a sale") ui.windows.merchant.show(true);
    for (const bag of [
      [sword, ore, axe, potion, add, chest],
      [sword, potion],
    ]) {
      self([sword, axe, ore, potion, chest, add]);
      ask();
      expect(question()).toBeTruthy();
      self(bag);
      await say("yes");
    }
    expect(sent).toEqual([request]);
    expect(notices).toEqual(["info: Eşya artık çantanda değil"]);
  },
);

test.each([
  {
    hand: "drag",
    hold() {
      const drop = drag(bench.slot(ore));
      return () => drop(document.querySelector(".merchant")!);
    },
  },
  {
    hand: "menu",
    hold() {
      const entry = longPress(bench.slot(ore), ".danger"); // sells the item
      return () => entry.click();
    },
  },
])("what is sold by $hand is what the player holds, although the bag has been sorted meanwhile", ({ hold }) => {
  open();
  const { ui, self, sent } = bench;
  ui.windows.merchant.show(true);
  for (const bag of [
    [sword, potion, axe, ore],
    [sword, potion, axe],
  ]) {
    self([sword, axe, ore, potion]);
    const letGo = hold();
    self(bag);
    letGo();
  }
  expect(sent).toEqual([["shopSell", { invIndex: 3 }]]);
});

test("what is chosen in an item's menu happens, though a transfer waits for an item", () => {
  const carry = testItem("carry");
  bench = setUpBench();
  bench.self([carry, sword]);
  bench.ui.inventory.open();
  click(bench.slot(carry));
  longPress(bench.slot(sword)).click(); // equips the item
  expect(bench.sent).toEqual([["equip", { invIndex: 1 }]]);
});

test("a menu that was opened beside the depot uses nothing up when the player has run on", async () => {
  open();
  const { ui, slot, place, wait, sent } = bench;
  ui.windows.storage.open();
  const putAway = longPress(slot(potion));
  place.x = 60;
  await wait(1000);
  expect(ui.windows.storage.isOpen).toBe(false);
  putAway.click();
  expect(sent.map(([type]) => type)).not.toContain("usePotion");
});

test("the journal has its stories, whoever opens it", () => {
  open();
  bench.ui.journal.showTab("daily", true);
  expect(document.querySelectorAll(".qj-row")).toHaveLength(BENCH_MAP.quests.length);
});

test("an upgrade keeps its outcome secret until the moment is over", async () => {
  open();
  const { ui, sent, notices, deps, answer, wait, self } = bench;
  const smith = bench.ui.windows.smith;
  ui.interact();
  expect(smith.isOpen).toBe(true);
  bench.self([sword, testItem("iron", { qty: 3 })]);
  click(bench.slot(sword));
  pressUpgrade();
  pressUpgrade();
  await wait(0);
  expect(sent).toEqual([["upgrade", { invIndex: 0, blessing: false, protection: false }]]);
  await wait(200);
  self([{ ...sword, plus: 7 }]);
  answer("upgrade", { success: true, message: "Oldu" });
  ui.onAnnounce({ text: "Ayla +7 yaptı", kind: "upgrade", tier: "big" });
  await wait(1700);
  expect(document.querySelector<HTMLElement>(".moments")!.dataset.stage).toBe("3");
  expect(bench.slot(sword).textContent).not.toContain("+7");
  expect(document.body.textContent).not.toContain("Ayla +7 yaptı");
  expect(deps.releaseSelf).not.toHaveBeenCalled();
  notices.length = 0;
  doubleClick(bench.slot(sword));
  expect([sent.length, notices[0]]).toEqual([1, "info: Önce mevcut işlem bitsin"]);
  notices.length = 0;
  await wait(150);
  expect(bench.slot(sword).textContent).toContain("+7");
  expect(document.querySelector(".moment-text")!.textContent).toBe("+7!");
  expect(document.body.textContent).toContain("Ayla +7 yaptı");
  expect(deps.releaseSelf).toHaveBeenCalledOnce();
  expect(notices).toEqual(["ok: Oldu"]);
});

test.each([
  { answer: "refusal", at: 200, result: { ok: false, message: "Altının yok" }, shown: "error: Altının yok", by: 300 },
  { answer: "late failure", at: 1900, result: { success: false, message: "Olmadı" }, shown: "error: Olmadı", by: 2300 },
  { answer: "none", at: 0, result: null, shown: "error: Sunucudan yanıt gelmedi", by: 10_100 },
])("a moment ends with its answer: $answer", async ({ at, result, shown, by }) => {
  open();
  bench.self([sword, testItem("iron")]);
  bench.ui.interact();
  click(bench.slot(sword));
  pressUpgrade();
  await bench.wait(at);
  if (result) bench.answer("upgrade", result);
  await bench.wait(by - at);
  expect(bench.notices).toEqual([shown]);
  expect(document.querySelector(".moment-sub")!.textContent).toBe("");
  if (result) {
    await bench.wait(500);
    pressUpgrade();
    await bench.wait(10_100); // until the suspense gives up
    expect(bench.notices.at(-1)).toBe("error: Sunucudan yanıt gelmedi");
    return;
  }
  bench.answer("upgrade", { success: false, message: "Olmadı" });
  expect(bench.notices.at(-1)).toBe("error: Olmadı");
});

test.each([
  { action: "upgrade", tab: "upgrade", button: ".smith-go", revealedAfter: 2000 },
  { action: "enchantAdd", tab: "enchant", button: ".btn-enchant-add", revealedAfter: 1100 },
] as const)("impatient clicks begin no second $action before the first result is seen", async (about) => {
  bench = setUpBench();
  bench.self([sword, add, testItem("iron", { qty: 9 })]);
  bench.ui.interact();
  bench.ui.windows.smith.setTab(about.tab);
  click(bench.slot(sword));
  const press = async () => {
    const button = document.querySelector<HTMLElement>(about.button)!;
    button.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
    await bench.wait(90);
    button.click();
    await bench.wait(10);
  };
  await press();
  bench.answer(about.action, { success: true });
  for (let waited = 0; waited < about.revealedAfter + 300; waited += 100) await press();
  expect(bench.sent).toHaveLength(1);
  await press();
  expect(bench.sent).toHaveLength(2);
});

test("on a slow line, a second click draws no new enchantments before the player has seen the first", async () => {
  bench = setUpBench();
  const blade = testItem("sword", { bonuses: axe.bonuses.slice(2) });
  bench.self([blade, testItem("change", { qty: 9 })]);
  bench.ui.interact();
  bench.ui.windows.smith.setTab("enchant");
  click(bench.slot(blade));
  const press = async () => {
    document.querySelector<HTMLElement>(".btn-enchant-change")!.click();
    await bench.wait(550);
  };
  await press();
  bench.answer("enchantChange");
  await press();
  expect(bench.sent).toHaveLength(1);
  await press();
  expect(bench.sent).toHaveLength(2);
});

test("when the last charm is gone, no press goes on without protection unasked", async () => {
  bench = setUpBench();
  const { self, sent, say, wait, question, slot } = bench;
  const blade = testItem("sword", { plus: 2 });
  const iron = testItem("iron", { qty: 9 });
  const fail = async () => {
    self([iron, axe], { weapon: blade });
    bench.answer("upgrade", { success: false, message: "Olmadı" });
    await wait(3000);
  };
  self([iron, axe, testItem("charm")], { weapon: blade });
  bench.ui.interact();
  document.querySelector<HTMLElement>(".chk-protection input")!.click();
  pressUpgrade();
  await wait(0);
  await fail();
  click(slot(axe));
  pressUpgrade();
  await wait(0);
  await fail();
  click(slot(blade));
  pressUpgrade();
  await wait(0);
  expect(question()).toBe("Bu kez korumasız yükseltilsin mi?");
  await say("no");
  expect(sent).toHaveLength(2);
  pressUpgrade();
  await wait(0);
  await say("yes");
  expect(sent[2]).toEqual(["upgrade", { slot: "weapon", blessing: false, protection: false }]);
});

test("a piece stays protected while the player looks at others, which don't become so by themselves", async () => {
  bench = setUpBench();
  const [blade, hammer] = [testItem("sword", { plus: 2 }), testItem("sword", { plus: 2 })];
  const materials = [testItem("iron", { qty: 9 }), testItem("charm", { qty: 5 })];
  bench.self([blade, hammer, axe, ...materials]);
  bench.ui.interact();
  const box = document.querySelector<HTMLInputElement>(".chk-protection input")!;
  const look = (item: typeof blade) => {
    click(bench.slot(item));
    return box.checked;
  };
  look(hammer);
  look(blade);
  box.click();
  expect([axe, blade, hammer, axe, hammer, axe].map(look)).toEqual([false, true, true, false, true, false]);
  bench.self([blade, hammer, { ...axe, plus: 2 }, ...materials]);
  expect([box.disabled, box.checked, look(blade)]).toEqual([false, false, true]);
  pressUpgrade();
  await bench.wait(0);
  expect(bench.sent).toEqual([["upgrade", { invIndex: 0, blessing: false, protection: true }]]);
});

test("Escape closes one thing at a time, questions first", async () => {
  open();
  const { ui } = bench;
  ui.interact();
  click(bench.slot(add));
  expect(document.querySelector(".inv-banner")!.textContent).toBe("Efsun Mührü: hangi eşyaya? (Esc: vazgeç)");
  click(bench.slot(chest)); // the first click only cancels the armed material
  click(bench.slot(chest));
  const state = () => [bench.question() !== undefined, bench.ui.windows.smith.isOpen, ui.inventory.isOpen];
  const seen = [state()];
  while (ui.escape()) seen.push(state());
  expect(seen).toEqual([
    [true, true, true],
    [false, true, true],
    [false, false, true],
    [false, false, false],
  ]);
});

test("no window of the town is forgotten by Escape", () => {
  open();
  const all = Object.values(bench.ui.windows).filter((window) => window instanceof GameWindow);
  for (const window of all) window.open();
  let presses = 0;
  while (bench.ui.escape()) presses++;
  expect(all.filter(({ isOpen }) => isOpen)).toEqual([]);
  expect(presses).toBe(all.length);
});

test("a late answer to one split never hands over another stack", async () => {
  open();
  const { stackSplitHook } = await import("#ui/items/stack-split");
  const { self, sent, wait, say } = bench;
  const split = async (invIndex: number, qty: string) => {
    const made = stackSplitHook.resolve({ invIndex }, true);
    document.querySelector<HTMLInputElement>(".bag-qty-input")!.value = qty;
    await say("yes");
    return made;
  };
  const first = split(2, "4");
  await wait(8700);
  expect(await first).toBeNull();
  const second = split(3, "2");
  await wait(650);
  const rest = { ...ore, qty: 6 };
  const late = testItem("ore", { qty: 4 });
  self([sword, axe, rest, potion, late]);
  bench.answer("splitStack", { uid: late.uid });
  expect(await second).toBeNull();
  const third = split(2, "3");
  await wait(650);
  const made = testItem("ore", { qty: 3 });
  self([sword, axe, { ...ore, qty: 3 }, potion, late, made]);
  bench.answer("splitStack", { uid: made.uid });
  expect(await third).toEqual({ invIndex: 5 });
  expect(sent.map(([type]) => type)).toEqual(["splitStack", "splitStack", "splitStack"]);
});

test("one potion a cooldown, and the strongest one without a bound one", async () => {
  open();
  const { ui, sent, wait, answer } = bench;
  ui.useQuick("hp");
  ui.useQuick("hp");
  doubleClick(bench.slot(potion));
  expect(sent).toEqual([["usePotion", { itemId: "potion" }]]);
  answer("usePotion", { cooldownMs: 3000 });
  await wait(2900);
  ui.useQuick("hp");
  expect(sent).toHaveLength(1);
  await wait(200);
  ui.useQuick("hp");
  answer("usePotion", { ok: false, message: "Henüz değil" });
  ui.useQuick("hp");
  expect(sent).toHaveLength(3);
  ui.useQuick("mp");
  expect(bench.notices).toEqual(["error: Henüz değil", "info: Mana iksirin yok"]);
});

test("an open trade takes what is clicked and refuses everything else", () => {
  open();
  const { ui, notices, sent, slot } = bench;
  const offer = vi.fn();
  click(slot(chest));
  expect(bench.question()).toBeTruthy();
  ui.trade = { isOpen: true, offer, hint: () => null };
  ui.beginTrade();
  expect(bench.question()).toBeUndefined();
  doubleClick(slot(sword));
  slot(ore).dispatchEvent(new MouseEvent("contextmenu"));
  expect(offer.mock.calls).toEqual([
    [sword, false],
    [ore, false],
  ]);
  click(slot(ore), { altKey: true });
  ui.interact();
  click(document.querySelector<HTMLElement>(".inv-sort")!);
  expect(notices).toEqual(Array(3).fill("info: Ticaret sırasında bunu yapamazsın"));
  ui.toggleInventory();
  ui.toggleInventory();
  expect(document.querySelector<HTMLElement>(".inv-banner")).toMatchObject({ hidden: false });
  expect(sent).toEqual([]);
});

test.each([
  {
    what: "the other one ends the trade",
    end() {
      const trade = { isOpen: true, offer: vi.fn(), hint: () => null };
      bench.ui.trade = trade;
      bench.ui.beginTrade();
      trade.isOpen = false;
      bench.ui.endTrade();
    },
  },
  {
    what: "the player has run too far from the depot",
    end() {
      bench.ui.windows.storage.open();
      bench.place.x = 60;
      bench.ui.frame(performance.now());
    },
  },
])("what was to be given away is not used up when $what", ({ end }) => {
  open();
  end();
  bench.sent.length = 0;
  vi.advanceTimersByTime(300);
  doubleClick(bench.slot(potion));
  expect(bench.sent).toEqual([]);
  vi.advanceTimersByTime(300);
  doubleClick(bench.slot(potion));
  expect(bench.sent).toHaveLength(1);
});

test("people in town: one window at a time, closed when they are left behind", async () => {
  open();
  const { ui, place, notices, wait } = bench;
  const { smith, merchant, research, crafting, questDialog } = ui.windows;
  questDialog.openList("Bekçi", [], () => {}, false);
  ui.interact(); // smith and merchant stand in the same place: the smith has precedence
  expect([smith.isOpen, merchant.isOpen, questDialog.isOpen]).toEqual([true, false, false]);
  place.x = 7;
  await wait(50);
  expect(smith.isOpen).toBe(true);
  expect(ui.interact()).toBe(false);
  place.x = 7.1;
  await wait(50);
  expect(smith.isOpen).toBe(false);
  expect(notices).toEqual(["info: Demirciden uzaklaştın"]);
  place.x = 0;
  ui.interact();
  place.z = 1;
  ui.interact();
  expect([smith.isOpen, research.isOpen]).toEqual([false, true]);
  place.x = 60;
  ui.interact();
  expect(crafting.isOpen).toBe(true);
});

test("with the depot open a right click puts things away, but nothing out of an empty place", () => {
  open();
  bench.ui.windows.storage.show(true);
  bench.sent.length = 0;
  const press = (index: number) =>
    document.querySelector(`.inventory [data-index="${index}"]`)!.dispatchEvent(new MouseEvent("contextmenu"));
  press(30);
  expect(bench.sent).toEqual([]);
  press(2);
  expect(bench.sent).toEqual([["storagePut", { invIndex: 2 }]]);
});

test.each<{ what: string; act: (change: HTMLElement) => void | Promise<void> }>([
  {
    what: "sorting the bag",
    act() {
      click(document.querySelector<HTMLElement>(".inv-sort")!);
      bench.answer("bagSort");
    },
  },
  {
    what: "selling something",
    async act() {
      bench.ui.windows.merchant.open();
      bench.slot(ore).dispatchEvent(new MouseEvent("contextmenu"));
      await bench.wait(0);
    },
  },
  {
    what: "putting the material into the depot",
    act(change) {
      bench.ui.windows.storage.open();
      doubleClick(change);
    },
  },
  {
    what: "a look at the material beside an open depot",
    act(change) {
      bench.ui.escape();
      bench.ui.windows.storage.open();
      click(change);
    },
  },
])("no material waits for an item after $what", async ({ act }) => {
  const change = testItem("change");
  const worn = testItem("sword", { bonuses: [{ id: "str", value: 1 }] });
  open();
  bench.self([change, testItem("change"), worn, ore]);
  click(bench.slot(change));
  await act(bench.slot(change));
  doubleClick(bench.slot(worn));
  await bench.wait(0);
  expect(bench.sent.map(([type]) => type)).not.toContain("enchantChange");
});

test("with the depot open a double click puts a chest away, and its first half opens nothing", () => {
  open();
  const { sent, slot, question } = bench;
  bench.ui.windows.storage.show(true);
  bench.sent.length = 0;
  click(slot(chest));
  expect(question()).toBeUndefined();
  doubleClick(slot(chest));
  expect(sent).toEqual([["storagePut", { invIndex: 4 }]]);
});

test("a trade that ends while things are put into it leaves no material ready for the next one", async () => {
  open();
  const [change, blade] = [testItem("change"), testItem("sword", { bonuses: axe.bonuses.slice(1) })];
  bench.self([change, blade]);
  bench.ui.beginTrade();
  bench.ui.endTrade();
  await bench.wait(300);
  doubleClick(bench.slot(change));
  await bench.wait(400);
  doubleClick(bench.slot(blade));
  await bench.wait(0);
  expect(bench.sent.map(([type]) => type)).not.toContain("enchantChange");
});

test("marking an item twice in a hurry is no double click", () => {
  open();
  bench.slot(potion).dispatchEvent(new MouseEvent("dblclick", { ctrlKey: true }));
  expect(bench.sent).toEqual([]);
});

test("materials go to work on what they are dropped on", async () => {
  open();
  const { slot, sent, notices, say, question } = bench;
  click(slot(add));
  click(slot(axe));
  expect(notices).toEqual(["error: Eşyada boş efsun yuvası yok"]);
  click(slot(add));
  click(slot(sword));
  await bench.wait(50);
  expect(sent).toEqual([["enchantAdd", { target: { invIndex: 0 } }]]);
  bench.answer("enchantAdd", { ok: false });
  await bench.wait(50);

  const change = testItem("change", { bound: true });
  const source = testItem("sword", { bonuses: [{ id: "str", value: 9 }] });
  bench.self([sword, axe, change, testItem("carry"), source]);
  click(slot(change));
  click(slot(axe));
  expect(question()).toBe("Balta 5/5! Efsunlar yeniden çekilecek. Emin misin?");
  await say("yes");
  expect(question()).toContain("hediye");
  await say("yes");
  expect(sent.at(-1)).toEqual(["enchantChange", { target: { invIndex: 1 }, acceptGift: true }]);
});

test("a material that was dropped on an item asks first when sorting has just laid another one there", async () => {
  open();
  const change = testItem("change");
  const [kept, meant] = [1, 2].map((value) => testItem("sword", { bonuses: [{ id: "str", value }] }));
  const { self, slot, sent, say, wait, answer } = bench;
  self([change, meant!, kept!]);
  click(document.querySelector<HTMLElement>(".inv-sort")!);
  const drop = drag(slot(change));
  const place = slot(meant!);
  self([change, kept!, meant!]);
  answer("bagSort");
  drop(place);
  await say("no");
  expect(sent.slice(1)).toEqual([]);
  await wait(1000);
  drag(slot(change))(place);
  await wait(50);
  expect(sent.slice(1)).toEqual([["enchantChange", { target: { invIndex: 1 } }]]);
});

test("the click that lays an item on the anvil draws none of its enchantments anew", async () => {
  open();
  const change = testItem("change");
  const blade = testItem("sword", { bonuses: axe.bonuses.slice(1) });
  bench.self([blade, change]);
  click(bench.slot(change));
  bench.ui.interact();
  click(bench.slot(blade));
  await bench.wait(0);
  expect(bench.sent).toEqual([]);
});

test("bulk: only what is still there and has not grown goes, and selling needs the merchant to stay", async () => {
  open();
  const { ui, slot, sent, notices, self, say } = bench;
  const button = (name: string) => document.querySelector<HTMLElement>(`.bulk-${name}`)!;
  for (const item of [sword, axe, ore, potion]) click(slot(item), { ctrlKey: true });
  expect(ui.inventory.bulkOpen).toBe(true);
  bench.ui.windows.merchant.show(true);
  self([sword, axe, ore, potion, chest, add]);
  click(button("sell"));
  self([null, axe, { ...ore, locked: true }, { ...potion, qty: 45 }, chest, add]);
  await say("yes");
  expect(sent).toEqual([["bulkSell", { uids: [axe.uid] }]]);
  click(button("sell"));
  expect(bench.question()).toBeUndefined(); // the first request is still unanswered
  bench.answer("bulkSell", { message: "1 eşya satıldı" });
  expect(document.querySelector(".chat-log")!.textContent).toContain("1 eşya satıldı");
  click(button("sell"));
  bench.ui.windows.merchant.show(false);
  await say("yes");
  expect(sent).toHaveLength(1);
  expect(notices.at(-1)).toBe("info: Satmak için bir satıcıya git");
});

test("among the junk, the question names the dearest: gear for the next level may be in it", () => {
  open();
  bench.self([...Array.from({ length: 9 }, () => testItem("sword")), testItem("plate")]);
  bench.ui.windows.merchant.show(true);
  click(document.querySelector<HTMLElement>(".shop-junk")!);
  expect(document.querySelector(".dialog-detail")?.textContent).toContain("10 parça: Levha Zırh, Kılıç");
});

test("what was bought while the junk's question stood open is not sold with it unasked", async () => {
  open();
  const { sent, say, question } = bench;
  const plate = testItem("plate");
  bench.self([sword]);
  bench.ui.windows.merchant.show(true);
  click(document.querySelector<HTMLElement>(".shop-junk")!);
  bench.self([sword, plate]); // on a slow line
  await say("yes");
  expect(sent).toEqual([]);
  expect(question()).toBe("Çöp eşyalar satılsın mı?");
  expect(document.querySelector(".dialog-detail")?.textContent).toBe("2 parça: Levha Zırh, Kılıç");
  bench.self([plate]);
  await say("yes");
  expect(sent).toEqual([["sellJunk", {}]]);
});

test.each([
  { bought: testItem("plate"), isSold: false },
  { bought: potion, isSold: true },
])("the junk waits for a purchase, and is sold only if that added none to it: $isSold", async ({ bought, isSold }) => {
  open();
  const { sent, say, ui, self, answer } = bench;
  self([sword]);
  ui.windows.merchant.show(true);
  bench.deps.send("shopBuy", { itemId: bought.itemId, qty: 1 });
  click(document.querySelector<HTMLElement>(".shop-junk")!);
  await say("yes");
  expect(sent).toHaveLength(1);
  self([sword, bought]);
  answer("shopBuy");
  expect(sent.slice(1)).toEqual(isSold ? [["sellJunk", {}]] : []);
});

test("a sale that waits for the bag to be sorted takes no more than the stack that was clicked", () => {
  open();
  const { sent, ui, self, slot, answer } = bench;
  ui.windows.merchant.show(true);
  click(document.querySelector<HTMLElement>(".inv-sort")!);
  slot(potion).dispatchEvent(new MouseEvent("contextmenu"));
  self([{ ...potion, qty: 45 }]);
  answer("bagSort");
  expect(sent.slice(1)).toEqual([["shopSell", { invIndex: 0, qty: 5 }]]);
});

test.each([0, 600])("clicks aimed before sorting sell and use nothing else if the view is %i ms late", async (late) => {
  open();
  const { sent, ui, self, answer, wait, deps } = bench;
  ui.windows.merchant.show(true);
  const place = (index: number) => document.querySelector<HTMLElement>(`.inventory [data-index="${index}"]`)!;
  const rightClick = (index: number) => place(index).dispatchEvent(new MouseEvent("contextmenu"));
  self([potion, sword, ore]);
  click(document.querySelector<HTMLElement>(".inv-sort")!);
  const onView = vi.spyOn(deps.pending, "onView").mockReturnValue(); // else a view would come with the answer
  answer("bagSort");
  await wait(late);
  self([sword, potion, ore]);
  onView.mockRestore();
  deps.pending.onView();
  await wait(200);
  rightClick(0);
  doubleClick(place(0), () => vi.advanceTimersByTime(100));
  expect(sent.slice(1)).toEqual([]);
  await wait(400);
  rightClick(0);
  expect(sent.slice(1)).toEqual([["shopSell", { invIndex: 0 }]]);
});

test.each([
  { item: testItem("relic"), notice: "error: Görev eşyası yok edilemez." },
  { item: testItem("ore", { locked: true }), notice: "error: Bu eşya kilitli. Önce kilidini aç." },
  { item: testItem("ore"), sent: { confirm: undefined } },
  { item: testItem("sword", { plus: 3 }), typed: "yok et", sent: { confirm: true } },
])("destroying $item.itemId asks as much as it is worth", async ({ item, notice, typed, sent }) => {
  open();
  bench.self([item]);
  const trash = document.querySelector<HTMLElement>(".inv-trash")!;
  const dataTransfer = new DataTransfer();
  dataTransfer.setData("application/x-mmo-item", "i:0");
  trash.dispatchEvent(Object.assign(new MouseEvent("drop", { cancelable: true }), { dataTransfer }));
  if (typed) {
    const input = document.querySelector<HTMLInputElement>(".bag-type-input")!;
    await bench.say("yes");
    expect(bench.sent).toEqual([]);
    input.value = typed;
    input.dispatchEvent(new Event("input"));
  }
  if (sent) await bench.say("yes");
  expect(bench.notices).toEqual(notice ? [notice] : []);
  expect(bench.sent).toEqual(sent ? [["destroyItem", { uid: item.uid, ...(sent.confirm && { confirm: true }) }]] : []);
});

test("the quest keeper goes straight to the only open chain, and a talk hands in what is ready", async () => {
  open();
  const dialog = bench.ui.windows.questDialog;
  const step = {
    step: 1,
    title: "Sürü",
    text: "",
    label: "Kurt",
    objective: "kill",
    target: "wolf",
    count: 1,
    minLevel: 1,
  };
  const chain = (id: string, about = {}) => ({
    id,
    name: id,
    map: "ova",
    mapMinLevel: 1,
    steps: [{ ...step, ...about }],
  });
  const quests = bench.deps.map.quests as unknown[];
  quests.push(chain("open"), chain("later", { minLevel: 90 }));
  try {
    bench.place.x = 100;
    bench.ui.interact();
    expect(dialog.chain).toBe("open");
    quests.push(chain("ready", { npc: "crafter" }));
    bench.self([], {}, { quests: { ready: { step: 1, active: true, count: 1 } } });
    bench.place.x = 60;
    bench.ui.interact();
    expect(bench.sent).toEqual([["questTurnIn", { chain: "ready" }]]);
    expect(bench.ui.windows.crafting.isOpen).toBe(true);
  } finally {
    quests.length = 1;
  }
});

test("after a quest's last step the keeper tells what else he has, and bids farewell only when he has nothing", () => {
  open();
  const step = { step: 1, title: "Sürü", text: "", label: "Kurt", objective: "kill", target: "wolf", count: 1 };
  const chain = (id: string) => ({ id, name: id, map: "ova", mapMinLevel: 1, steps: [{ ...step, minLevel: 1 }] });
  const quests = bench.deps.map.quests as unknown[];
  quests.push(chain("first"), chain("second"));
  const stand = (progress: Partial<Record<string, number>>) => {
    const about = Object.entries(progress).map(([id, at]) => [id, { step: at, active: at === 1, count: 1 }]);
    bench.self([], {}, { quests: Object.fromEntries(about) });
  };
  const said = () => document.querySelector(".quest-dialog")?.textContent;
  try {
    bench.place.x = 100;
    stand({ first: 1 });
    bench.ui.interact();
    document.querySelector<HTMLElement>('.qd-pick[data-chain="first"]')!.click();
    expect(said()).toContain("Teslim et");

    stand({ first: 2 });
    expect(bench.ui.windows.questDialog.chain).toBe("second");
    stand({ first: 2, second: 2 });
    expect(said()).toContain("Bütün görevlerimi tamamladın");
  } finally {
    quests.length = 1;
  }
});

test("waits end by the server's clock, however wrong the device's is", () => {
  open();
  const { ui, deps, place } = bench;
  const hour = 3_600_000;
  vi.mocked(deps.serverNow).mockImplementation(() => Date.now() + 2 * hour);
  const step = { step: 1, title: "Sürü", text: "", label: "Kurt", objective: "kill", target: "wolf", count: 1 };
  const hunt = { id: "hunt", name: "Av", map: "ova", repeatHours: 1, steps: [{ ...step, minLevel: 1 }] };
  const book = { id: "book", itemId: "ore", count: 5, minLevel: 1, monsters: [], bonus: { id: "str", value: 1 } };
  (deps.map.quests as unknown[]).push(hunt);
  (deps.map.research as unknown[]).push(book);
  try {
    const research = { done: [], active: true, handed: 0, nextAt: Date.now() + hour };
    const quests = { hunt: { step: 2, active: false, count: 0, doneAt: Date.now() + hour / 2 } };
    bench.self([ore], {}, { research, quests });
    ui.windows.research.open();
    place.x = 100;
    ui.interact();
    const buttons = [...document.querySelectorAll<HTMLElement>(".research-btn, .quest-dialog .primary")];
    expect(buttons.map(({ textContent }) => textContent)).toEqual(["Teslim Et", "Kabul et"]);
  } finally {
    deps.map.quests.length = 1;
    deps.map.research.length = 0;
  }
});

test("a market search that the server refuses is not repeated for ever", async () => {
  bench = setUpBench();
  bench.self([]);
  const { sent, answer, ui } = bench;
  const searches = () => sent.filter(([type]) => type === "marketSearch").length;
  ui.windows.market.open();
  answer("market", { ok: false, message: "Pazarcı'nın yanına git" });
  expect(searches()).toBe(1);
  bench.deps.send("marketBuy", { id: 7 });
  answer("market", { ok: false, message: "Bu ilan artık yok" });
  expect(searches()).toBe(2);
});

test("no page of the market is skipped after a search that the server refuses", () => {
  bench = setUpBench();
  bench.self([]);
  const { sent, answer, ui } = bench;
  ui.windows.market.open();
  ui.onMarket({ rows: [], page: 0, pages: 5, total: 50 });
  const next = document.querySelector<HTMLElement>(".mk-next")!;
  next.click();
  answer("market", { ok: false, message: "Biraz bekle" });
  next.click();
  expect(sent.at(-1)).toEqual(["marketSearch", expect.objectContaining({ page: 1 })]);
});

test("a quick slot asks what a double click asks", async () => {
  bench = setUpBench();
  localStorage.setItem("mmo.quick.Ayla", '{"x1":"apple"}');
  bench.self([testItem("apple", { qty: 10 })]);
  bench.ui.useExtra(1);
  expect(bench.question()).toBe("10 Kadim Elma verip 30 gün VIP alınsın mı?");
  await bench.say("no");
  expect(bench.sent).toEqual([]);
});

test("after a break the player who is being loaded is asked for again", () => {
  bench = setUpBench();
  Object.assign(bench.deps.entities, { players: new Map([["Ayla", { state: { name: "Ayla" } }]]) });
  bench.ui.inspectPlayer("Ayla");
  askForOpenWindows();
  expect(bench.sent).toEqual([
    ["inspect", { playerId: "Ayla" }],
    ["inspect", { playerId: "Ayla" }],
  ]);
  bench.ui.onInspect({ playerId: "Ayla", name: "Ayla", cls: "mage", level: 5, hidden: true, items: [] });
  askForOpenWindows();
  expect(bench.sent).toHaveLength(2);
});

test("a refused inspection closes only its own window", () => {
  bench = setUpBench();
  const players = ["Ayla", "Burak"].map((name) => [name, { state: { name } }] as const);
  Object.assign(bench.deps.entities, { players: new Map(players) });
  for (const [id] of players) bench.ui.inspectPlayer(id);
  bench.answer("inspect", { ok: false, message: "Oyuncu uzakta" });
  expect(bench.ui.inspect.isOpen).toBe(true);
  bench.answer("inspect", { ok: false, message: "Oyuncu uzakta" });
  expect(bench.ui.inspect.isOpen).toBe(false);
});

test("an announcement that a trade interrupts or the server refuses needn't be typed again", async () => {
  bench = setUpBench();
  const scroll = testItem("s_announce", { qty: 2 });
  bench.self([scroll]);
  const announce = async (end: "trade" | "refusal" | "success") => {
    doubleClick(bench.slot(scroll));
    const field = document.querySelector<HTMLInputElement>(".announce-input")!;
    const offered = field.value;
    field.value = "Satılık at, www.at.example";
    field.dispatchEvent(new Event("input"));
    if (end === "trade") {
      bench.ui.beginTrade();
      bench.ui.endTrade();
      await bench.wait(600);
    } else {
      await bench.say("yes");
      bench.answer("announceScroll", { ok: end === "success" });
    }
    return offered;
  };
  const text = "Satılık at, www.at.example";
  expect(await announce("trade")).toBe("");
  expect(await announce("refusal")).toBe(text);
  expect(await announce("success")).toBe(text);
  expect(await announce("success")).toBe("");
});

test("a new device takes over the potion that the player has chosen on another one", () => {
  bench = setUpBench();
  const settings = { hpPct: 50, mpPct: 0, hpItem: "potion", mpItem: null };
  bench.ui.onAutoPotion({ settings, maxPct: 90 });
  bench.self([potion]);
  expect([bench.sent, localStorage.getItem("mmo.quick.Ayla")]).toEqual([[], '{"hp":"potion"}']);
});

test("a server that keeps another potion than the chosen one is asked only once", () => {
  bench = setUpBench();
  localStorage.setItem("mmo.quick.Ayla", '{"mp":"mana"}');
  bench.self([]);
  const settings = { hpPct: 50, mpPct: 0, hpItem: "potion", mpItem: null };
  for (let answer = 0; answer < 3; answer++) bench.ui.onAutoPotion({ settings, maxPct: 90 });
  expect(bench.sent).toEqual([["autoPotion", { settings: { ...settings, hpItem: null, mpItem: "mana" } }]]);
});

test("a chest that is opened beside the teleporter does not leave its ways closed", async () => {
  const { maps } = BENCH_MAP;
  maps.push({ id: "vadi", name: "Vadi", minLevel: 1, maxLevel: 9, cost: 0 });
  try {
    open();
    const ways = () => [...document.querySelectorAll<HTMLButtonElement>(".tp-row")].map(({ disabled }) => disabled);
    bench.place.x = 50;
    bench.ui.interact();
    click(bench.slot(chest));
    await bench.say("yes");
    bench.answer("openChest", { items: [] });
    bench.self([sword]);
    expect(ways()).toEqual([true]);
    await bench.wait(2100);
    expect(ways()).toEqual([false]);
  } finally {
    maps.length = 0;
  }
});

test("a limit for automatic potions that a break has lost is sent again", () => {
  open();
  const { sent, deps, ui } = bench;
  ui.quickRequests.sendAutoPotion({ hpPct: 40, mpPct: 0 });
  deps.pending.resume(performance.now());
  deps.pending.onView();
  expect(sent.slice(1)).toEqual([sent[0]]);
});
