// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { MountPanel } from "./mount-panel";
import { TravelCastBar } from "./travel-cast-bar";

const bar = () => document.querySelector<HTMLElement>(".cast-bar");
const coats = () => [...document.querySelectorAll<HTMLButtonElement>(".coat-btn")];

beforeEach(() => document.body.replaceChildren());

test("the whistle's bar ends in the saddle, or by itself when no horse comes", () => {
  const panel = new MountPanel(document.body, () => "#000000", vi.fn());
  panel.startCast(0, 1000);
  panel.frame(500, false);
  expect([bar()?.hidden, bar()?.textContent]).toEqual([false, "Ata biniliyor…"]);
  panel.frame(600, true);
  expect(bar()?.hidden).toBe(true);
  panel.startCast(700, 1000);
  panel.frame(800, false);
  panel.frame(1700, false);
  expect(bar()?.hidden).toBe(true);
});

test("one coat is paid for once, and never the one that the horse has", () => {
  const pick = vi.fn();
  const panel = new MountPanel(document.body, () => "#000000", pick);
  const open = (gold: number, busy = false) =>
    panel.openDialog("Seyis", { owned: true, coat: "black" }, gold, 100, busy, null);
  open(100);
  const [brown, black] = coats();
  expect([brown?.disabled, black?.disabled]).toEqual([false, true]);
  brown?.click();
  brown?.click();
  expect(pick).toHaveBeenCalledExactlyOnceWith("brown");
  open(100, true);
  expect(coats().every(({ disabled }) => disabled)).toBe(true);
  open(99);
  expect(coats().every(({ disabled }) => disabled)).toBe(true);
});

test("a tap that was meant for the quest before buys no coat", () => {
  vi.useFakeTimers();
  const pick = vi.fn();
  const panel = new MountPanel(document.body, () => "#000000", pick);
  panel.openDialog("Seyis", { owned: true, coat: "black" }, 100, 100, false, null);
  const bought = [300, 600].map((pause) => {
    vi.advanceTimersByTime(pause);
    coats()[0]!.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
    coats()[0]!.click();
    return pick.mock.calls.length;
  });
  vi.useRealTimers();
  expect(bought).toEqual([0, 1]);
});

test("a journey's bar stays full until the server has spoken", () => {
  const travel = new TravelCastBar(document.body);
  travel.onCast({ kind: "start", ms: 1000, what: "town" }, 0);
  travel.frame(5000);
  expect([travel.casting, bar()?.hidden]).toEqual([true, false]);
  expect(travel.onCast({ kind: "cancel", reason: "Hareket ettin" }, 5100)).toBe("Hareket ettin");
  travel.frame(5200);
  expect([travel.casting, bar()?.hidden]).toEqual([false, true]);
});
