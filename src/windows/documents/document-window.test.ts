// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { TERMS_VERSION } from "#shared/protocol/connection";
import { openCredits } from "./credits";
import { openLegalTexts } from "./legal-texts";

const shownTitles = () =>
  [...document.querySelectorAll<HTMLElement>(".onb-window:not([hidden]) .gw-title")].map((title) => title.textContent);

test("Escape closes the newest document first and then reaches the game", () => {
  const game = vi.fn();
  addEventListener("keydown", game);
  const pressEscape = () => document.body.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));

  openLegalTexts("satis"); // unfinished
  expect(shownTitles()).toEqual([]);

  openCredits();
  openLegalTexts();
  expect(shownTitles()).toEqual(["Emeği Geçenler", "Yasal Metinler"]);
  openCredits(); // again on top
  pressEscape();
  expect(shownTitles()).toEqual(["Yasal Metinler"]);
  pressEscape();
  expect(shownTitles()).toEqual([]);
  expect(game).not.toHaveBeenCalled();
  pressEscape();
  expect(game).toHaveBeenCalledOnce();
});

test("every document of a registration carries the version it is accepted in", () => {
  for (const id of ["sartlar", "gizlilik", "kvkk"] as const) {
    openLegalTexts(id);
    expect(document.querySelector(".onb-legal .onb-md p")?.textContent).toContain(TERMS_VERSION);
  }
});
