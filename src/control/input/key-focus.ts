/**
 * Who hears a key. In the world that is the game: a pressed button never takes the keys from it, and only a text field
 * or an open list may hold them for a while. Whoever has to know asks here.
 */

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

/** What is typed there is not meant for the game. */
export function takesTyping(target: EventTarget | null): boolean {
  if (hasGameEnded()) return true;
  if (target instanceof HTMLSelectElement) return isOpenList(target);
  return isTextField(target) && !target.closest("[hidden]");
}

/** The next key is the game's. */
export function focusGame(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  document.getElementById("game")?.focus({ preventScroll: true });
}

/** For other ways back, such as a phone's button: the game closes its topmost window at this key. */
export function pressEscape(): void {
  const target = document.activeElement ?? document.body;
  for (const type of ["keydown", "keyup"]) {
    const key = { key: "Escape", code: "Escape", bubbles: true, cancelable: true };
    target.dispatchEvent(new KeyboardEvent(type, key));
  }
}

/** For the whole stay in the world, until `hasEnded`: the last screens are left by button and key again. */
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
    if (!button) return;
    event.preventDefault();
    if (event.button === 0) showPress(button);
  });
  // Check boxes work without the keys, and whoever leaves a field by Tab comes back to the game.
  watch("focusin", ({ target }) => {
    const mayStay = isTextField(target) || target instanceof HTMLSelectElement || isSlider(target);
    if (!mayStay && !isGame(target)) focusGame();
  });
  // No event tells that a list was closed without a choice, or that a window has gone with its field.
  watch("keydown", (event) => {
    const { target } = event;
    const isBrowsers = event.ctrlKey || event.altKey || event.metaKey || /^F\d+$/.test(event.key);
    if (isBrowsers || takesTyping(target) || target === document.body || isGame(target)) return;
    focusGame();
    event.preventDefault(); // else the key still chooses in the closed list
  });
}

function isGame(target: EventTarget | null): boolean {
  return target instanceof Element && target.id === "game";
}

/** Firefox ends the pull of a slider that loses the focus. */
export function isSlider(target: EventTarget | null): target is HTMLInputElement {
  return target instanceof HTMLInputElement && target.type === "range";
}

/** Firefox calls no button `:active` that may not take the focus. */
function showPress(button: Element): void {
  const release = new AbortController();
  const { signal } = release;
  const letGo = () => {
    button.classList.remove("pressed");
    release.abort();
  };
  button.classList.add("pressed");
  addEventListener("mouseup", letGo, { signal, capture: true });
  addEventListener("blur", letGo, { signal }); // another program has the mouse
}

/** Browsers that don't know the word keep the keys of an open list to themselves. */
function isOpenList(list: HTMLSelectElement): boolean {
  return list.matches(":is(:open)");
}
