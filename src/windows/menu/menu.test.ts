// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { KeyBindings, keyBindings } from "#control/input/key-bindings";
import { SettingsStore } from "#platform/settings/settings-store";
import type { SkillDef } from "#shared/protocol/catalogue/skills";
import type { ClassId } from "#shared/protocol/words";
import { GameMenu } from "./game-menu";
import { installGameMode } from "./game-mode";
import { HudButtonBar } from "./hud-buttons";
import { keyHelpRows } from "./key-help";

const onFullScreenEscape = vi.fn();
let testNumber = 0;
/** Else the games that earlier tests have begun would also react. */
const endsWithTest = () => {
  const own = testNumber;
  return () => testNumber !== own;
};
beforeEach(() => {
  testNumber++;
  onFullScreenEscape.mockClear();
  document.body.replaceChildren();
});

test("the menu shows the ways out that there are, and goes back page by page", () => {
  const leave = vi.fn();
  const menu = new GameMenu(document.body, {
    skills: {},
    options: vi.fn(),
    leave,
    leaveDungeon: vi.fn(),
    leaveDungeonLabel: "Meydandan Çık",
  });
  const button = (act: string) => document.querySelector<HTMLButtonElement>(`[data-act="${act}"]`)!;
  menu.open();
  expect([button("channels").hidden, button("dungeon").textContent, button("admin").hidden]).toEqual([
    true,
    "Meydandan Çık",
    true,
  ]);
  button("keys").click();
  expect(menu.back()).toBe(true);
  expect(menu.isOpen).toBe(true);
  expect(menu.back()).toBe(true);
  expect([menu.isOpen, menu.back()]).toEqual([false, false]);
  button("logout").click();
  expect(leave).toHaveBeenCalledExactlyOnceWith("login");
});

test("the help names the keys as they are bound", () => {
  const keys = new KeyBindings(null);
  const row = (text: string) => keyHelpRows(keys, {}).find((help) => help.text.startsWith(text))?.key;
  expect([row("Yürü"), row("Sınıfının"), row("Saldır;")]).toEqual([
    "W A S D / ok tuşları",
    "1 – 4",
    "Boşluk / sol tık (basılı)",
  ]);
  keys.set("moveLeft", 0, "KeyX");
  keys.set("skill2", 0, "KeyV");
  keys.clear("attack", 0);
  expect([row("Yürü"), row("Sınıfının"), row("Saldır;")]).toEqual([
    "W X S D / ↑ ← ↓ →",
    "1 V 3 4",
    "— / sol tık (basılı)",
  ]);
});

test("the help names the fourth skill of each class that has one", () => {
  const skill = (name: string, cls: ClassId) => ({ name, cls, keySlot: 4 }) as SkillDef;
  const rows = keyHelpRows(new KeyBindings(null), {
    a: skill("Son Nefes", "assassin"),
    b: skill("Kan Bedeli", "mage"),
  });
  expect(rows.map(({ text }) => text)).toContain(
    "Sınıfının dört becerisi; dördüncüsü (Suikastçı: Son Nefes, Büyücü: Kan Bedeli) 30. seviyede açılır",
  );
});

test("a locked button keeps its reason when its key changes", () => {
  const bar = new HudButtonBar(document.body, vi.fn());
  const mount = document.querySelector<HTMLElement>('[data-btn="mount"]')!;
  bar.setLocked("mount", "Görevi tamamla");
  keyBindings().set("mount", 0, "KeyX");
  expect([mount.dataset.tip, mount.className]).toEqual(["Binek (X) — Görevi tamamla", "hud-btn locked"]);
  keyBindings().reset();
  bar.setBadge("mount", 150);
  expect(mount.dataset.badge).toBe("99");
  bar.setBadge("mount", 0);
  expect(mount.dataset.badge).toBeUndefined();
});

test("the browser keeps its menu where one types and its keys with Alt, but not what the thumb on a mouse presses", () => {
  const canvas = document.createElement("canvas");
  const field = document.createElement("input");
  document.body.append(canvas, field);
  const settings = new SettingsStore("GPU", "", null, false, false);
  installGameMode({ canvas, settings, mobile: true, isEnded: endsWithTest(), onFullScreenEscape });
  expect(document.body.className).toBe("");
  installGameMode({ canvas, settings, mobile: false, isEnded: endsWithTest(), onFullScreenEscape });
  const isStopped = (target: EventTarget, event: Event) => !target.dispatchEvent(event);
  const menu = () => new MouseEvent("contextmenu", { bubbles: true, cancelable: true });
  const press = (key: string, code: string, altKey = false) =>
    new KeyboardEvent("keydown", { key, code, ctrlKey: true, altKey, cancelable: true });
  expect([isStopped(canvas, menu()), isStopped(field, menu())]).toEqual([true, false]);
  expect([isStopped(window, press("s", "KeyS")), isStopped(window, press("s", "KeyS", true))]).toEqual([true, false]);
  const markAll = press("a", "KeyF"); // on the Turkish F keyboard, this key types an "a"
  expect(isStopped(window, markAll)).toBe(false);
  const release = (button: number) => new PointerEvent("pointerup", { button, bubbles: true, cancelable: true });
  const [right, thumb] = [2, 3];
  expect([isStopped(canvas, release(right)), isStopped(canvas, release(thumb))]).toEqual([false, true]);
});

test("the game's entry in the history waits for a press that browsers count, else they pass over it", () => {
  const activation = { hasBeenActive: false };
  vi.stubGlobal("navigator", Object.create(navigator, { userActivation: { value: activation } }));
  const settings = new SettingsStore("GPU", "", null, false, false);
  installGameMode({
    canvas: document.createElement("canvas"),
    settings,
    mobile: false,
    isEnded: endsWithTest(),
    onFullScreenEscape,
  });
  history.replaceState(null, "");
  const press = (key: string) => window.dispatchEvent(new KeyboardEvent("keydown", { key }));
  press("Escape");
  expect(history.state).toBeNull();
  activation.hasBeenActive = true;
  press("w");
  expect(history.state).toEqual({ inWorld: true });
  vi.unstubAllGlobals();
});

test("the Escape that leaves full screen reaches fields, too, but a look at another tab doesn't", async () => {
  const canvas = document.createElement("canvas");
  const field = document.createElement("input");
  document.body.append(canvas, field);
  let full: Element | null = null;
  const request = vi.fn(async () => {
    full = document.documentElement;
  });
  Object.defineProperty(document, "fullscreenEnabled", { value: true, configurable: true });
  Object.defineProperty(document, "fullscreenElement", { get: () => full, configurable: true });
  document.documentElement.requestFullscreen = request;
  const settings = new SettingsStore("GPU", "", null, false, false);
  installGameMode({ canvas, settings, mobile: false, isEnded: endsWithTest(), onFullScreenEscape });
  canvas.dispatchEvent(new PointerEvent("pointerdown", { pointerType: "mouse" }));
  await Promise.resolve();
  field.focus();
  vi.spyOn(document, "hasFocus").mockReturnValue(true);
  const onMenuKey = vi.fn();
  const onFieldKey = vi.fn((event: Event) => {
    event.stopPropagation();
    field.blur();
  });
  addEventListener("keydown", onMenuKey);
  field.addEventListener("keydown", onFieldKey);
  const leave = (isInOtherTab: boolean) => {
    full = null;
    if (isInOtherTab) document.dispatchEvent(new Event("visibilitychange")); // Chromium reports the rest on the return
    document.dispatchEvent(new Event("fullscreenchange"));
    return document.activeElement === field;
  };
  expect(leave(true)).toBe(true);
  expect(onFieldKey).not.toHaveBeenCalled();
  window.dispatchEvent(new KeyboardEvent("keydown", { key: "w" }));
  expect(request).toHaveBeenCalledTimes(1);
  canvas.dispatchEvent(new PointerEvent("pointerdown", { pointerType: "mouse" }));
  expect(request).toHaveBeenCalledTimes(2);
  await Promise.resolve();
  expect(leave(false)).toBe(false);
  expect(onFieldKey).toHaveBeenCalledTimes(1);
  expect(onFullScreenEscape).not.toHaveBeenCalled();
  canvas.dispatchEvent(new PointerEvent("pointerdown", { pointerType: "mouse" }));
  await Promise.resolve();
  onMenuKey.mockClear();
  field.removeEventListener("keydown", onFieldKey);
  field.focus();
  expect(leave(false)).toBe(true); // the field doesn't use the Escape, so it keeps the focus
  expect(onFullScreenEscape).toHaveBeenCalledTimes(1);
  expect(onMenuKey).not.toHaveBeenCalled();
  removeEventListener("keydown", onMenuKey);
  canvas.dispatchEvent(new PointerEvent("pointerdown", { pointerType: "mouse" }));
  await Promise.resolve();
  document.exitFullscreen = async () => void leave(false);
  settings.set({ gameMode: false }); // leaves full screen without an Escape
  expect([full, onFullScreenEscape.mock.calls.length]).toEqual([null, 1]);
  Reflect.deleteProperty(document, "fullscreenEnabled");
  Reflect.deleteProperty(document, "fullscreenElement");
});

test('the "back" with which a phone leaves full screen counts like Escape', () => {
  const settings = new SettingsStore("GPU", "", null, true, false);
  const canvas = document.createElement("canvas");
  installGameMode({ canvas, settings, mobile: true, isEnded: endsWithTest(), onFullScreenEscape });
  vi.spyOn(document, "hasFocus").mockReturnValue(true);
  document.dispatchEvent(new Event("fullscreenchange"));
  expect(onFullScreenEscape).toHaveBeenCalledTimes(1);
});
