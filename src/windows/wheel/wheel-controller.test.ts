// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { replaceTouchClicks } from "#control/input/touch-clicks";
import type { PendingRequests } from "#platform/server/pending-requests";
import { testRequests } from "#platform/server/test-requests";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { WheelDef, WheelPrize, WheelSpinResult } from "#shared/protocol/economy/wheel";
import type { SelfView } from "#shared/protocol/self-view";
import { prizeMark } from "./prize-icon";
import { WheelController } from "./wheel-controller";
import { bestWheelResult, segmentCentreAngle, wheelSegmentAt, wheelStopAngle } from "./wheel-maths";

const prize = (id: string, change: Partial<WheelPrize> = {}): WheelPrize => ({
  id,
  name: id,
  tier: "nadir",
  kind: "ep",
  qty: 1,
  weight: 1,
  epValue: 50,
  ...change,
});
const PRIZES = [
  prize("a"),
  prize("b", { epValue: 80 }),
  prize("c", { tier: "destansi" }),
  prize("d", { tier: "buyuk" }),
];
const WHEEL: WheelDef = {
  prizes: PRIZES,
  cost: 100,
  x10Cost: 900,
  freePerDay: 1,
  pitySpins: 30,
  freeCountsPity: false,
  duplicatePercent: 40,
};
const VIEW = { freeLeft: 0, resetInMs: 7_200_000, pityLeft: 9 };
const won = (...ids: string[]): WheelSpinResult[] =>
  ids.map((prizeId) => ({ prizeId, refund: 0, mailed: false, pity: false }));

test("the wheel turns at least five times and stops inside the drawn segment", () => {
  expect(wheelStopAngle(0, 3, 8, 0) % 360).toBe(225);
  for (const count of [3, 8, 17]) {
    for (let index = 0; index < count; index++) {
      for (const jitter of [-1, 0, 0.7, 1]) {
        const end = wheelStopAngle(1234.5, index, count, jitter);
        expect(end).toBeGreaterThanOrEqual(1234.5 + 1800);
        expect(wheelSegmentAt(end, count)).toBe(index);
      }
    }
  }
  expect(segmentCentreAngle(0, 0)).toBe(0);
});

test.each([
  { ids: ["a", "b"], best: "b" },
  { ids: ["b", "c", "a"], best: "c" },
  { ids: ["gone", "a"], best: "a" },
])("of $ids the wheel shows $best", ({ ids, best }) => {
  expect(bestWheelResult(won(...ids), PRIZES)?.prizeId).toBe(best);
});

test.each([
  { kind: "gold", qty: 2_500, mark: "2B" },
  { kind: "gold", qty: 800, mark: "800" },
  { kind: "vip", qty: 7, mark: "7 gün" },
  { kind: "item", qty: 1, mark: "" },
] as const)("$qty of $kind reads $mark", ({ kind, qty, mark }) => {
  expect(prizeMark(prize("x", { kind, qty }))).toBe(mark);
});

const send = vi.fn();
let pending: PendingRequests;
const play = vi.fn();
const notice = vi.fn();
const system = vi.fn();
const shop = {
  isOpen: true,
  shownExtra: "cark",
  addExtra: vi.fn(({ el }: { el: HTMLElement }) => document.body.append(el)),
};
const button = (className: string) => document.querySelector<HTMLButtonElement>(`.wh-btn.${className}`)!;

let wheel: WheelController;
beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  document.body.replaceChildren();
  const map = { items: {}, wheel: WHEEL } as unknown as MapInfo;
  const requests = testRequests(send);
  pending = requests.pending;
  wheel = new WheelController({ map, shop, ...requests, notice, system, play });
  wheel.setSelf({
    cls: "mage",
    premium: 150,
    inventory: [{ itemId: "s_wheel_ticket", qty: 2 }],
  } as unknown as SelfView);
});
afterEach(() => {
  vi.useRealTimers();
});

test("one spins with what one has, and not twice before the answer", () => {
  expect(button("ep").disabled).toBe(true);
  wheel.onWheel(VIEW);
  expect([button("free").disabled, button("ep").disabled, button("x10").disabled]).toEqual([true, false, true]);
  expect(button("free").textContent).toContain("2 sa 0 dk sonra yenilenir");
  button("ticket").click();
  button("ticket").click();
  button("ep").click();
  expect(send.mock.calls).toEqual([["wheelSpin", { count: 1, pay: "ticket" }]]);
});

test("the buttons rest until the answer, whatever else arrives", () => {
  wheel.onWheel(VIEW);
  button("ep").click();
  wheel.onWheel(VIEW);
  expect(button("ep").disabled).toBe(true);
  pending.resolve("wheelSpin");
  expect(button("ep").disabled).toBe(false);
});

test("at midnight the open wheel asks for the new free spin", () => {
  const { onShow } = shop.addExtra.mock.calls[0]![0] as unknown as { onShow(shown: boolean): void };
  onShow(true);
  wheel.onWheel({ ...VIEW, resetInMs: 40_000 });
  const asked = () => send.mock.calls.filter(([type]) => type === "wheelView").length;
  vi.advanceTimersByTime(30_000);
  expect(asked()).toBe(1);
  vi.advanceTimersByTime(30_000);
  expect(asked()).toBe(2);
  wheel.onWheel({ ...VIEW, freeLeft: 1 });
  expect(button("free").disabled).toBe(false);
  onShow(false);
});

test("the prize is shown after the spin, at once by a click or for whoever looks elsewhere", () => {
  const title = () => document.querySelector(".wh-reveal-title")?.textContent;
  const pity = () => document.querySelector(".wh-pity")?.textContent;
  wheel.onWheel(VIEW);
  wheel.onWheelResult({ ok: true, message: "Kazandın: D", results: won("d"), view: { ...VIEW, pityLeft: 30 } });
  expect([title(), button("ep").disabled, system.mock.calls]).toEqual([undefined, true, []]);
  expect(pity()).toBe("Büyük ödüle en fazla 9 çeviriş");
  document.querySelector<HTMLElement>(".wh-stage")!.click();
  expect([title(), play.mock.lastCall]).toEqual(["BÜYÜK ÖDÜL!", ["loot.legendary", 1]]);
  expect(system.mock.calls).toEqual([["Kazandın: D"]]);
  expect(pity()).toBe("Büyük ödüle en fazla 30 çeviriş");
  shop.shownExtra = "";
  wheel.onWheelResult({ ok: true, message: "", results: won("a", "c"), view: VIEW });
  expect([title(), play.mock.lastCall]).toEqual(["2 çeviriş — kazandıkların", ["loot.rare", 1]]);
});

test("taps too many on what closes the prizes or the chances pay for no spin, but one beside it does at once", () => {
  replaceTouchClicks();
  const click = (el: Element, detail: number, clientX = 10) => {
    el.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true, pointerType: "mouse", isPrimary: true }));
    el.dispatchEvent(new MouseEvent("click", { bubbles: true, detail, clientX }));
  };
  const close = () => {
    const ok = document.querySelector(".wh-ok")!;
    ok.getBoundingClientRect = () => new DOMRect(0, 0, 100, 40);
    click(ok, 1);
  };
  wheel.onWheel(VIEW);
  shop.shownExtra = "";
  const cover = [
    () => wheel.onWheelResult({ ok: true, message: "", results: won("a"), view: VIEW }),
    () => click(button("odds"), 1),
  ];
  for (const open of cover) {
    open();
    close();
    for (const detail of [2, 3, 4, 1]) click(button("ep"), detail); // the last one is a slower tap
  }
  expect(send).not.toHaveBeenCalled();
  click(button("ep"), 1, 200);
  expect(send).toHaveBeenCalledOnce();
});
