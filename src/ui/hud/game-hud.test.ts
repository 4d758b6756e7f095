// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { gameEvents } from "#control/game-events";
import type { SelfView } from "#shared/protocol/self-view";
import { respawnText } from "./death-screen";
import { GameHud, isLowHp } from "./game-hud";

let hud: GameHud;
const text = (selector: string) => document.querySelector(selector)?.textContent;
const notices = () => [...document.querySelectorAll(".notice")].map((line) => line.textContent);

beforeEach(() => {
  vi.useFakeTimers();
  document.body.replaceChildren();
  hud = new GameHud(document.body);
});
afterEach(() => void vi.useRealTimers());

test("notices: the newest four, a repeated one moves down, all go by themselves", () => {
  for (const line of ["a", "b", "c", "a", "d", "e", ""]) hud.notice(line);
  expect(notices()).toEqual(["c", "a", "d", "e"]);
  vi.advanceTimersByTime(2600);
  expect(notices()).toEqual([]);
});

test("a refusal that comes while the page is hidden can still be read afterwards", () => {
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  hud.notice("Altının yetmiyor", "error");
  vi.advanceTimersByTime(60_000);
  hidden.mockRestore();
  document.dispatchEvent(new Event("visibilitychange"));
  vi.advanceTimersByTime(2000);
  expect(notices()).toEqual(["Altının yetmiyor"]);
  vi.advanceTimersByTime(600);
  expect(notices()).toEqual([]);
});

test("an error is heard, even when it stands there already", () => {
  const denied = vi.fn();
  const leave = gameEvents.on("denied", denied);
  hud.notice("Çantan dolu", "error");
  hud.notice("Çantan dolu", "error");
  leave();
  expect(denied).toHaveBeenCalledTimes(2);
});

test("death tells what it has cost, not what was lost before", () => {
  hud.noteXpLoss(1500, 1000);
  hud.setDeath(null, 4001);
  hud.setDeath(10, 4001);
  expect(text(".death-xp")).toBe(""); // the message with the loss may still arrive
  hud.noteXpLoss(2500, 4100);
  hud.setDeath(10, 4101);
  expect(text(".death-xp")).toBe("Kaybedilen tecrübe: 2.500 XP");
  hud.setDeath(null, 9000);
  hud.setDeath(10, 9500);
  hud.setDeath(9, 10_500);
  expect(text(".death-xp")).toBe("Tecrübe kaybı yok");
  hud.deathOverride = "Ölüm hakkın bitti";
  hud.setDeath(8, 11_500);
  expect([text(".death-count"), text(".death-text")]).toEqual(["", "Ölüm hakkın bitti"]);
});

test("no loss is denied that happened while nobody looked", () => {
  hud.setDeath(null, 1000); // the page is hidden from here on
  hud.noteXpLoss(2500, 60_000);
  hud.setDeath(10, 66_000);
  expect(text(".death-xp")).toBe("Kaybedilen tecrübe: 2.500 XP");

  document.body.replaceChildren();
  hud = new GameHud(document.body); // the page was loaded after the death
  hud.setDeath(10, 1000);
  hud.setDeath(8, 3000);
  expect(text(".death-xp")).toBe("");
});

test("the highest level has a full bar", () => {
  const view = { name: "Ayşe", cls: "mage", level: 99, xp: 5, xpToNext: 0, gold: 12_345.9, equipped: {}, costumes: {} };
  hud.setSelf(view as unknown as SelfView);
  expect(text(".xp > .text")).toBe("Sv.99 · en yüksek seviye");
  expect(document.querySelector<HTMLElement>(".xp > .fill")?.style.width).toBe("100.0%");
  expect([text(".frame-name"), text(".gold-text"), text(".premium-text")]).toEqual([
    "Ayşe · Büyücü",
    "12.345 altın",
    "0 EP",
  ]);
});

test("little health warns, none does not", () => {
  expect(isLowHp(24, 100, 25)).toBe(true);
  expect(isLowHp(25, 100, 25)).toBe(false);
  expect(isLowHp(0, 100, 25)).toBe(false);
  hud.setVitals(0, 0, 0, 0);
  expect(document.querySelector<HTMLElement>(".hp > .fill")?.style.width).toBe("0.0%");
  hud.setVitals(0.2, 100, 0, 0);
  expect(text(".hp > .text")).toBe("1 / 100");
  expect(hud.root.className).toContain("low-hp");
});

test("a prompt is grey only while the loot belongs to others", () => {
  hud.setPrompt("Kılıç", true);
  hud.setPrompt("Kılıç");
  expect(document.querySelector(".prompt")?.className).not.toContain("locked");
});

test("what a boss casts stands at its bar", () => {
  hud.setBoss({ name: "Ejder", hp: 5, maxHp: 9, enraged: false, cast: { name: "Ateş", progress: 0.5 } });
  expect(text(".boss-bar .cast-text")).toBe("Ateş");
});

test("the place of the respawn begins the sentence in Turkish", () => {
  expect(respawnText(0, "içeride")).toBe("İçeride doğuyorsun…");
  expect(respawnText(3, "şehirde")).toBe("3 sn sonra şehirde doğacaksın");
});
