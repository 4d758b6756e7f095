import { beforeEach, expect, test, vi } from "vitest";
import type { ClientMessages } from "#shared/protocol/messages";
import type { AnsweredAction } from "#shared/protocol/results";
import { testItem } from "#testing/test-items";
import { guardedSend } from "./guarded-send";
import { ItemPayload } from "./item-payload";
import { PendingRequests } from "./pending-requests";
import type { Request } from "./room-link";

type Message = { [T in keyof ClientMessages]: [type: T, payload: ClientMessages[T]] }[keyof ClientMessages];

const sent: unknown[] = [];
const told: string[] = [];
const refused: string[] = [];
const ping = vi.fn<(answered: () => void) => void>();
let isOpen: boolean;
let bag: string[];
let pending: PendingRequests;
let ask: Request;
beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  sent.length = told.length = refused.length = 0;
  ping.mockReset().mockImplementation((answered) => answered());
  isOpen = true;
  bag = ["sword", "pelt", "herb"];
  const hear = (type: string, payload: unknown) => void sent.push([type, payload]);
  const line = { send: hear, ping, isOpen: () => isOpen };
  const refuse = (text: string) => void refused.push(text);
  pending = new PendingRequests(line, { tell: (sentence) => void told.push(sentence), refuse });
  ask = guardedSend(pending, hear);
});

/** Frames run. */
function pass(ms: number): void {
  for (let left = ms; left > 0; left -= 100) {
    vi.advanceTimersByTime(100);
    pending.expire(performance.now());
  }
}
function breakLine(): void {
  isOpen = false;
}
function mendLine(): void {
  isOpen = true;
  pending.resume(performance.now());
}
/** The server says that it is done, then the own view shows what. */
function answer(action: AnsweredAction): void {
  pending.resolve(action);
  pending.onView();
}
const item = (uid: string) => testItem("ore", { uid });
const sell = (uid: string) =>
  ask("shopSell", new ItemPayload([item(uid)], () => (bag.includes(uid) ? { invIndex: bag.indexOf(uid) } : null)));
const store = (uid: string) => ask("storagePut", new ItemPayload([item(uid)], () => ({ invIndex: bag.indexOf(uid) })));

test.each<{ rule: string; first: Message; next: Message; passes: boolean; action: AnsweredAction }>([
  {
    rule: "one thing after the other is bought",
    first: ["shopBuy", { itemId: "a", qty: 1 }],
    next: ["shopBuy", { itemId: "b", qty: 1 }],
    passes: true,
    action: "shopBuy",
  },
  {
    rule: "where the next step depends on the last, a family waits together",
    first: ["researchHandIn", {}],
    next: ["researchSkip", {}],
    passes: false,
    action: "research",
  },
  {
    rule: "the same gold is not given twice",
    first: ["guildDeposit", { gold: 5 }],
    next: ["guildDeposit", { gold: 5 }],
    passes: false,
    action: "guildDeposit",
  },
  {
    rule: "an invitation is accepted once, else the second answer would say that it has run out",
    first: ["guildRespond", { guildId: 1, accept: true }],
    next: ["guildRespond", { guildId: 1, accept: true }],
    passes: false,
    action: "guildRespond",
  },
  {
    rule: "a letter is opened and emptied at once",
    first: ["mailRead", { id: 1 }],
    next: ["mailTake", { id: 1 }],
    passes: true,
    action: "mail",
  },
  {
    rule: "what costs nothing always goes",
    first: ["social", {}],
    next: ["social", {}],
    passes: true,
    action: "social",
  },
])("$rule", ({ first, next, passes, action }) => {
  const say = ([type, payload]: Message) => ask(type, payload);
  expect([say(first), say(next)]).toEqual([true, passes]);
  expect(refused).toHaveLength(passes ? 0 : 1);
  answer(action);
  expect([say(first), sent.length]).toEqual([true, passes ? 3 : 2]);
});

test("each answer belongs to the oldest request of its kind, and frees no other", () => {
  ask("guildDeposit", { uid: "sword" });
  ask("guildDeposit", { gold: 600 });
  expect(pending.resolve("guildDeposit")).toMatchObject({ type: "guildDeposit", payload: { uid: "sword" } });
  expect(ask("guildDeposit", { gold: 600 })).toBe(false);
  expect(pending.resolve("guildDeposit")?.payload).toEqual({ gold: 600 });
  expect(pending.resolve("guildDeposit")).toBeNull();
});

test("who had to wait is answered after those who went out meanwhile", () => {
  ask("bagSort", {});
  store("pelt");
  ask("storageGold", { deposit: 5 });
  answer("bagSort");
  expect(sent).toHaveLength(3);
  expect(pending.resolveShown("storage")?.type).toBe("storageGold");
});

test("a view answers what it shows, and a result only refuses it", () => {
  store("sword");
  ask("storageBuyPage", {});
  pending.resolveShown("storage");
  expect(pending.resolve("storage")?.type).toBe("storageBuyPage");
  pending.onView();
  ask("storageBuyPage", {});
  // The view is enough: not every server also sends a `result`.
  expect(pending.resolveShown("storage")?.type).toBe("storageBuyPage");
  store("pelt");
  expect(pending.resolve("storage", false)?.type).toBe("storagePut");
});

test("what names a thing waits while others are moved, and finds it at its new place", () => {
  ask("bagSort", {});
  expect([sell("pelt"), sell("pelt")]).toEqual([true, false]);
  expect(sent).toEqual([["bagSort", {}]]);
  bag = ["herb", "sword", "pelt"];
  answer("bagSort");
  expect(sent.at(-1)).toEqual(["shopSell", { invIndex: 2 }]);

  store("herb");
  store("sword");
  expect(sent).toHaveLength(4);
  store("pelt"); // waits, because an earlier request may have sold the item
  expect(sent).toHaveLength(4);
});

test.each([
  { order: "a view that follows", show: () => pending.onView() },
  { order: "if it came before, the next answer of the server", show: () => pass(100) },
])("where things lie after they were moved is told by $order", ({ show }) => {
  ask("bagSort", {});
  sell("pelt");
  pass(100);
  pending.onView(); // this view may show another change
  pending.resolve("bagSort");
  expect(sent).toHaveLength(1);
  bag = ["pelt"];
  show();
  expect(sent.at(-1)).toEqual(["shopSell", { invIndex: 0 }]);
});

test("a view that was already on its way doesn't tell where things lie after they were moved", () => {
  ask("bagSort", {});
  sell("pelt");
  pending.onView();
  pass(100);
  pending.resolve("bagSort");
  pass(1800);
  expect(sent).toHaveLength(1);
  bag = ["pelt"];
  pending.onView();
  expect(sent.at(-1)).toEqual(["shopSell", { invIndex: 0 }]);
});

const buyAndSeeLate = () => {
  ask("shopBuy", { itemId: "a", qty: 1 });
  pending.resolve("shopBuy");
  pass(200);
  pending.onView();
};
test.each([
  { rule: "where views come late, one that arrives with the answer shows an earlier change", begin: buyAndSeeLate },
  {
    rule: "a view right behind the answer, as after a chest, is not late",
    begin() {
      ask("openChest", { uid: "chest" });
      answer("openChest");
    },
    isLate: false,
  },
  {
    rule: "views count as late only until one shows a thing elsewhere before the answer",
    begin() {
      buyAndSeeLate();
      sell("herb");
      bag = ["sword", "pelt"];
      pending.onView();
      pending.resolve("shopSell");
    },
    isLate: false,
  },
  {
    rule: "an answer that is held up behind its view doesn't make the next views count as late",
    begin() {
      ask("shopBuy", { itemId: "a", qty: 1 });
      pending.onView();
      pass(200);
      pending.resolve("shopBuy");
      pass(2500);
    },
    isLate: false,
  },
])("$rule", ({ begin, isLate = true }) => {
  begin();
  pass(200);
  ask("bagSort", {});
  sell("pelt");
  pass(100);
  pending.onView();
  pending.resolve("bagSort");
  pass(isLate ? 2000 : 100);
  expect(sent.at(-1)).toEqual([isLate ? "bagSort" : "shopSell", expect.anything()]);
});

test("a thing that waits is taken from its place before the bag is sorted anew, however often that is asked", () => {
  ask("craft", { recipeId: "potion" });
  pending.resolve("craft");
  sell("pelt");
  ask("bagSort", {});
  expect(sent).toHaveLength(1);
  pending.onView();
  expect(sent.slice(1)).toEqual([
    ["shopSell", { invIndex: 1 }],
    ["bagSort", {}],
  ]);
});

test("a row of the bag is bought only while it is the next one, and the one behind it at once", () => {
  let next = 1;
  const buy = (row: number) =>
    ask("invRowBuy", new ItemPayload([], () => (row === next ? {} : null), "Bu satır zaten açık"));
  buy(1);
  pending.resolve("invRowBuy");
  buy(1);
  expect(sent).toHaveLength(1);
  next = 2;
  pending.onView();
  expect([sent.length, told]).toEqual([1, ["Bu satır zaten açık"]]);
  buy(2);
  expect(sent).toHaveLength(2);
});

test("whoever asks for the same again after the answer gets it, whatever the page knows by then", () => {
  ask("guildDeposit", { gold: 600 });
  pending.resolve("guildDeposit");
  expect([ask("guildDeposit", { gold: 600 }), sent.length]).toEqual([true, 2]);
});

test("a view that comes before the answer and shows the thing elsewhere already tells the places", () => {
  const putOn = (uid: string) => ask("equip", new ItemPayload([item(uid)], () => ({ invIndex: bag.indexOf(uid) })));
  putOn("sword");
  bag = ["old sword", "pelt", "herb"];
  pending.onView();
  putOn("pelt");
  expect(sent).toHaveLength(1);
  pending.resolve("equip");
  expect(sent[1]).toEqual(["equip", { invIndex: 1 }]);
});

test("work that has changed nothing, or is not answered at all, holds nobody up for long", () => {
  ask("storageSort", {});
  sell("pelt");
  pass(1100);
  expect(sent).toHaveLength(2);
  answer("shopSell");
  ask("guildDeposit", { gold: 5 });
  pending.onView();
  sell("herb");
  pass(1100);
  expect(sent).toHaveLength(4);
  answer("shopSell");
  ask("bagSort", {});
  pending.resolve("bagSort");
  sell("sword");
  pass(2000);
  expect(sent).toHaveLength(5); // the own view may be late
  pass(600);
  expect(sent).toHaveLength(6);
});

test("a move that is always answered holds up the bag until it is, also on a slow line", () => {
  ask("mailTake", { id: 1 });
  pending.onView();
  sell("pelt");
  pass(2000);
  expect(sent).toHaveLength(1);
  answer("mail");
  expect(sent).toHaveLength(2);
});

test("the player hears of a thing that is gone when its turn comes", () => {
  ask("bulkDestroy", { uids: ["pelt"] });
  sell("pelt");
  bag = ["sword"];
  answer("bulkDestroy");
  expect([sent.length, told]).toEqual([1, ["Eşya artık çantanda değil"]]);
  expect([sell("pelt"), sell("sword")]).toEqual([false, true]);
});

test("each thing that is gone is told once, though whoever hears of the first asks for something at once", () => {
  pending.onLoss(() => ask("pickup", { dropId: "gold" }));
  ask("bulkDestroy", { uids: ["pelt", "herb"] });
  sell("pelt");
  sell("herb");
  bag = [];
  answer("bulkDestroy");
  expect(told).toHaveLength(2);
});

test("what the break cut off is told once, and can be asked again at once", () => {
  store("pelt");
  store("herb");
  ask("mailSend", { to: "Ayla", subject: "Borcum", body: "", gold: 5000 });
  ask("usePotion", { itemId: "hp_s" });
  breakLine();
  pass(20_000);
  expect(ask("mailSend", { to: "Ayla", subject: "Borcum", body: "", gold: 5000 })).toBe(false);
  mendLine();
  expect(ask("usePotion", { itemId: "hp_s" })).toBe(true);
  expect(pending.resolve("usePotion")?.sentAt).toBe(performance.now());
  expect(store("sword")).toBe(true);
  expect([pending.isPending("mail"), told]).toEqual([true, []]); // nobody can know yet what came of it
  pending.onView();
  expect(told).toEqual([
    "Son isteğinin cevabı gelmedi: depona ve çantana bak",
    "Son isteğinin cevabı gelmedi: postan gitmiş olabilir, yeniden göndermeden önce altınına bak",
    "Son isteğinin cevabı gelmedi: iksirlerinin sayısına bak",
  ]);
  expect(pending.isPending("mail")).toBe(false);
  expect(pending.resolveShown("storage")?.payload).toEqual({ invIndex: 0 });
});

test("after a break nothing is taken from its old place, however late the first own view comes", () => {
  ask("shopBuy", { itemId: "hp_s", qty: 1 });
  breakLine();
  ask("bagSort", {});
  sell("pelt");
  mendLine();
  pending.resolve("bagSort");
  pass(2000);
  expect(sent.at(-1)).toEqual(["bagSort", {}]);
  bag = ["pelt"];
  pending.onView();
  expect(sent.at(-1)).toEqual(["shopSell", { invIndex: 0 }]);
});

test("after a break the own view has to come only if it could show what was done", () => {
  ask("friendRespond", { id: 1, accept: true });
  expect(pending.resume(performance.now())).toBe(false);
  ask("shopBuy", { itemId: "hp_s", qty: 1 });
  expect(pending.resume(performance.now())).toBe(true);
});

test("without a new view the next answer of the server decides", () => {
  ask("shopBuy", { itemId: "hp_s", qty: 1 });
  breakLine();
  pass(9000);
  mendLine();
  pass(7900);
  expect(told).toEqual([]);
  pass(200);
  expect(told).toEqual(["Son isteğinin cevabı gelmedi: yeniden denemeden önce altınına ve çantana bak"]);
});

test("what is asked during the break goes out once, when the line is back; a potion and a yes to a trade do not", () => {
  breakLine();
  for (const uid of bag) store(uid);
  ask("shopBuy", { itemId: "hp_s", qty: 1 });
  pass(20_000);
  expect(ask("shopBuy", { itemId: "hp_s", qty: 1 })).toBe(false);
  expect(ask("usePotion", { itemId: "hp_s" })).toBe(false);
  expect(ask("tradeConfirm", { rev: 4 })).toBe(false);
  expect(sent).toEqual([]);
  mendLine();
  expect(sent).toHaveLength(4);
  expect(told).toEqual([]);
});

test("whoever leaves hears of what has only just gone out, and of whatever still waited", () => {
  ask("mailSend", { to: "Ayla", subject: "Borcum", body: "", gold: 5000 });
  ask("bagSort", {});
  sell("pelt");
  pass(5000);
  ask("usePotion", { itemId: "hp_s" });
  expect(pending.unanswered(performance.now() - 1000)).toEqual([
    "Son isteğinin cevabı gelmedi: yeniden denemeden önce altınına ve çantana bak",
    "Son isteğinin cevabı gelmedi: iksirlerinin sayısına bak",
  ]);
});

test("work that goes on during the break is still answered", () => {
  ask("fieldCraft", { recipeId: "hp_s", count: 5 });
  breakLine();
  mendLine();
  pending.onView();
  expect(pending.resolve("fieldCraft")?.type).toBe("fieldCraft");
});

test("an answer is given up after eight seconds, when the server has answered something later", () => {
  const changed = vi.fn();
  pending.onChange(changed);
  ask("sellJunk", {});
  pass(7900);
  expect(pending.isPending("sellJunk")).toBe(true);
  pass(100);
  expect(pending.isPending("sellJunk")).toBe(false);
  expect(changed).toHaveBeenCalledTimes(2);
});

test("on a line that is dead without a word nothing is given up, and it is asked only once", () => {
  ping.mockImplementation(() => {});
  ask("sellJunk", {});
  pass(60_000);
  expect(pending.isPending("sellJunk")).toBe(true);
  expect(ping).toHaveBeenCalledTimes(1);
  ping.mock.lastCall![0]();
  expect(pending.isPending("sellJunk")).toBe(false);
});
