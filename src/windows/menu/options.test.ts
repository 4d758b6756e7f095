// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { KeyBindings } from "#control/input/key-bindings";
import { reloadPage } from "#platform/page/reload-page";
import { SettingsStore } from "#platform/settings/settings-store";
import { InterfaceOptionsPage } from "./interface-page";
import { KeyBindingsPage } from "./key-bindings-page";
import { OptionsWindow } from "./options-window";

vi.mock("#windows/account/account-settings", () => {
  throw new TypeError("Failed to fetch dynamically imported module");
});

vi.mock("#platform/page/reload-page");

const notice = vi.fn();
let options: OptionsWindow;
let settings: SettingsStore;
let keys: KeyBindings;
let feel: InterfaceOptionsPage;
const find = <E extends HTMLElement = HTMLElement>(selector: string) => document.querySelector<E>(selector)!;
const press = (code: string, repeat = false) => {
  const game = vi.fn();
  addEventListener("keydown", game);
  window.dispatchEvent(new KeyboardEvent("keydown", { code, repeat, cancelable: true }));
  removeEventListener("keydown", game);
  return game.mock.calls.length;
};

beforeEach(() => {
  document.body.replaceChildren();
  settings = new SettingsStore("GPU", "?q=high", null, false, false);
  keys = new KeyBindings(null);
  options = new OptionsWindow(document.body, settings, notice);
  new KeyBindingsPage(options, { keys, touchPref: () => "auto", setTouchPref: vi.fn() });
  feel = new InterfaceOptionsPage(options, settings);
  options.open();
});

test("another quality asks for a reload, the old one does not", () => {
  expect(find(".opt-reload").hidden).toBe(true);
  find('[data-value="low"]').click();
  expect([settings.state.quality, find(".opt-reload").hidden]).toEqual(["low", false]);
  settings.set({ quality: "high" });
  expect(find(".opt-reload").hidden).toBe(true);
});

test("without a network, the reload for the new quality leaves the player in the game", async () => {
  vi.stubGlobal("fetch", vi.fn().mockRejectedValue(new TypeError("Failed to fetch")));
  find(".opt-reload > button").click();
  await vi.waitFor(() => expect(find(".opt-reload").textContent).toContain("Sunucuya ulaşılamadı"));
  vi.unstubAllGlobals();
  expect(reloadPage).not.toHaveBeenCalled();
});

test("muting keeps the volumes", () => {
  settings.set({ volume: 0.35, muted: true });
  const slider = find<HTMLInputElement>('[aria-label="Efekt sesi"]');
  expect([slider.value, slider.disabled]).toEqual(["35", true]);
  settings.set({ muted: false });
  expect(slider.disabled).toBe(false);
});

test("the next key is taken from the game, and tells who lost it", () => {
  const cell = () => find('[data-action="attack"] .opt-key:last-child');
  cell().click();
  expect(press("KeyW", true)).toBe(1); // held to walk
  expect(press("KeyE")).toBe(0);
  expect(find(".opt-keys > .opt-hint").textContent).toBe("E artık Saldırı (basılı tut) için. Al / Konuş tuşsuz kaldı.");
  expect(cell().textContent).toBe("E");
  cell().click();
  expect(press("Escape")).toBe(0);
  expect(keys.bindings.attack).toEqual(["Space", "KeyE"]);
  cell().click();
  press("Backspace");
  expect(keys.bindings.attack).toEqual(["Space", null]);
  expect(press("KeyE")).toBe(1);
});

test("no key is taken from the game once the player has pressed something else", () => {
  find('[data-action="mount"] .opt-key').click();
  document.body.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  expect(press("KeyW")).toBe(1);
  expect(keys.bindings.mount).toEqual(["KeyZ", null]);
});

test("the interface keeps its size while the slider is dragged", () => {
  const slider = find<HTMLInputElement>('[aria-label="Arayüz boyutu"]');
  slider.value = "1.3";
  slider.dispatchEvent(new Event("input"));
  expect([settings.state.uiScale, slider.nextElementSibling?.textContent]).toEqual([1, "%130"]);
  slider.dispatchEvent(new Event("change"));
  expect(settings.state.uiScale).toBe(1.3);
});

test("rows that come later land on the general page", async () => {
  const row = document.createElement("div");
  options.el.append(row);
  await vi.waitFor(() => expect(row.parentElement?.dataset.page).toBe("general"));
  find('.gw-tab[data-page="feel"]').click();
  expect([...document.querySelectorAll<HTMLElement>(".opt-page")].filter((page) => !page.hidden)).toEqual([
    find(".opt-feel"),
  ]);
});

test("the reset of the interface page leaves the others alone", () => {
  feel.onReset = vi.fn();
  settings.set({ uiScale: 1.2, clickMove: false, volume: 0.1 });
  find<HTMLButtonElement>(".opt-feel > button").click();
  expect(settings.state).toMatchObject({ uiScale: 1, clickMove: true, volume: 0.1 });
  expect(feel.onReset).toHaveBeenCalled();
});

test("who cannot load the account page is told so", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  find('[title^="E-posta"]').click();
  await vi.waitFor(() => expect(notice).toHaveBeenCalledWith(expect.stringContaining("yenileyip"), "error"));
});
