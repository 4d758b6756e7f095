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

/** What is typed there is not meant for the game. */
export function holdsKeys(target: EventTarget | null): boolean {
  if (target instanceof HTMLSelectElement) return isOpenList(target);
  return isTextField(target) && !target.closest("[hidden]");
}

/** The next key is the game's. */
export function giveKeysToGame(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  document.getElementById("game")?.focus({ preventScroll: true });
}

/** From the first frame of the world until `hasEnded`: the last screens are left by button again. */
export function keepKeysInGame(hasEnded: () => boolean): void {
  const watch = <T extends "mousedown" | "focusin" | "keydown">(type: T, act: (event: WindowEventMap[T]) => void) => {
    const listen = (event: WindowEventMap[T]) => {
      if (!hasEnded()) act(event);
    };
    addEventListener(type, listen, true);
  };
  watch("mousedown", (event) => {
    if (event.target instanceof Element && event.target.closest("button")) event.preventDefault();
  });
  // Check boxes and sliders work without the keys, and whoever leaves a field by Tab comes back to the game.
  watch("focusin", ({ target }) => {
    const mayStay = isTextField(target) || target instanceof HTMLSelectElement;
    if (!mayStay && target !== document.getElementById("game")) giveKeysToGame();
  });
  // No event tells that a list was closed without a choice, or that a window has gone with its field.
  watch("keydown", (event) => {
    const { target } = event;
    if (holdsKeys(target) || !(target instanceof HTMLSelectElement || isTextField(target))) return;
    giveKeysToGame();
    event.preventDefault(); // else the key still chooses in the closed list
  });
}

/** Browsers that don't know the word keep the keys of an open list to themselves. */
function isOpenList(list: HTMLSelectElement): boolean {
  return list.matches(":is(:open)");
}
