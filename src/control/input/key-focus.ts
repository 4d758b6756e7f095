/**
 * The one place that decides about the keyboard focus. In the world, the game has it: a clicked button never takes it,
 * and only a text field or an open list may have it for a while.
 */

import { isTouchUi } from "./touch-ui";

const TEXTLESS_INPUTS: ReadonlySet<string> = new Set([
  "checkbox",
  "radio",
  "button",
  "submit",
  "reset",
  "range",
  "color",
  "file",
  "image",
]);

export function isTextField(target: unknown): target is HTMLElement {
  if (target instanceof HTMLInputElement) return !TEXTLESS_INPUTS.has(target.type);
  return target instanceof HTMLTextAreaElement || (target instanceof HTMLElement && target.isContentEditable);
}

let hasGameEnded = () => false;

/** Whether the element takes typed keys, so that the game has to ignore them. */
export function takesTyping(target: EventTarget | null): boolean {
  if (hasGameEnded()) return true;
  const list = listOf(target);
  if (list) return isOpenList(list);
  return isTextField(target) && !target.closest("[hidden]");
}

/** Gives the keyboard focus to the game. */
export function focusGame(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  document.getElementById("game")?.focus({ preventScroll: true });
}

/**
 * For a field that a dialog waits for: gets all keys except Escape, even after a click beside it. Else the digits of a
 * quantity would use up what lies in the quick slots. Returns the function that ends it.
 */
export function giveKeysTo(field: HTMLElement): () => void {
  const listen = (event: KeyboardEvent) => {
    if (takesTyping(event.target) || event.key === "Escape") return;
    field.focus();
    event.stopPropagation();
  };
  addEventListener("keydown", listen, true);
  return () => removeEventListener("keydown", listen, true);
}

/** Acts like the Escape key, which closes the topmost window. For a phone's back button. */
export function pressEscape(): void {
  const target = document.activeElement ?? document.body;
  for (const type of ["keydown", "keyup"]) {
    const key = { key: "Escape", code: "Escape", bubbles: true, cancelable: true };
    target.dispatchEvent(new KeyboardEvent(type, key));
  }
}

/** Keeps the keyboard focus in the game until `hasEnded`: on the last screens, buttons work by keyboard again. */
export function keepKeysInGame(hasEnded: () => boolean): void {
  hasGameEnded = hasEnded;
  const watch = <T extends "mousedown" | "focusin" | "keydown">(type: T, act: (event: WindowEventMap[T]) => void) => {
    const listen = (event: WindowEventMap[T]) => {
      if (!hasEnded()) act(event);
    };
    addEventListener(type, listen, true);
  };
  watch("mousedown", (event) => {
    const button = event.target instanceof Element && event.target.closest("button");
    const isTurning = isGame(event.target) && event.button !== 0; // the camera
    if (button || (isWritingText() && (isTurning || !mayTakeKeys(event.target)))) event.preventDefault();
    if (button && event.button === 0) showPress(button);
  });
  // Check boxes don't need the focus. If the player leaves a field by Tab, the game gets the focus back.
  watch("focusin", ({ target }) => {
    if (!mayTakeKeys(target)) focusGame();
  });
  // The browser closes an open list at Escape. Without this, the window around it would close as well.
  watch("keydown", (event) => {
    const isInList = listOf(event.target) !== null && takesTyping(event.target);
    if (event.key === "Escape" && event.isTrusted && isInList) event.stopPropagation();
  });
  // There is no event when a list closes without a choice, or when a window disappears together with its focused field.
  // So the next key returns the focus to the game, unless the player goes on with Tab from one field to the next.
  let isTabbing = false;
  watch("keydown", (event) => {
    const { target, key } = event;
    const isInList = listOf(target) !== null;
    isTabbing = key === "Tab" && (isTextField(target) || (isTabbing && isInList));
    if (isTabbing && isInList) return event.stopPropagation();
    const isBrowsers = event.ctrlKey || event.altKey || event.metaKey || /^F\d+$/.test(event.key);
    if (isBrowsers || takesTyping(target) || target === document.body || isGame(target)) return;
    focusGame();
    event.preventDefault(); // else the key would still change the choice in the closed list
  });
}

/**
 * Whoever turns the camera or clicks on an item while writing goes on writing: in the game, the next letters would open
 * windows, and digits use up items. Amounts are finished with the click: digits for skills would change them. On phones,
 * a tap beside the field hides the keyboard.
 */
function isWritingText(): boolean {
  const field = document.activeElement;
  return isTextField(field) && field.inputMode !== "numeric" && takesTyping(field) && !isTouchUi();
}

function mayTakeKeys(target: EventTarget | null): boolean {
  return isGame(target) || isTextField(target) || listOf(target) !== null || isSlider(target);
}

function isGame(target: EventTarget | null): boolean {
  return target instanceof Element && target.id === "game";
}

/** Sliders may keep the focus: when they lose it, Firefox ends the drag. */
export function isSlider(target: EventTarget | null): target is HTMLInputElement {
  return target instanceof HTMLInputElement && target.type === "range";
}

/** Adds the class `pressed`: Firefox doesn't apply `:active` if the `mousedown` was prevented. */
function showPress(button: Element): void {
  const release = new AbortController();
  const { signal } = release;
  const letGo = () => {
    button.classList.remove("pressed");
    release.abort();
  };
  button.classList.add("pressed");
  addEventListener("mouseup", letGo, { signal, capture: true });
  addEventListener("blur", letGo, { signal }); // the player has switched to another program
}

/** In Chromium, an open list gives the focus to one of its entries. */
function listOf(target: EventTarget | null): HTMLSelectElement | null {
  return target instanceof Element ? target.closest("select") : null;
}

/** In browsers without `:open` this is false, and they send no key events from an open list anyway. */
function isOpenList(list: HTMLSelectElement): boolean {
  return list.matches(":is(:open)");
}
