/**
 * Lets a window be used without a mouse. It takes the focus when it opens: Tab leads through its controls, Enter and
 * Space press them. All other keys play on, because they reach the game from here as from anywhere.
 */

/** What a focused control understands by itself. */
const CONTROL_KEYS: ReadonlySet<string> = new Set([
  "Enter",
  "NumpadEnter",
  "Space",
  "ArrowUp",
  "ArrowDown",
  "ArrowLeft",
  "ArrowRight",
]);

const CONTROLS = "button, input, select, textarea";
const TEXT_FIELDS = "input, textarea";

export function steerByKeys(root: HTMLElement): void {
  root.tabIndex = -1;
  root.addEventListener("keydown", (event) => {
    if (event.code === "Tab") {
      event.preventDefault();
      event.stopPropagation();
      focusNext(root, event.shiftKey ? -1 : 1);
    } else if (event.target !== root && CONTROL_KEYS.has(event.code)) {
      event.stopPropagation();
      if (event.repeat && event.code.endsWith("Enter")) event.preventDefault(); // a key that is held presses once
    }
  });
  // What was changed with the mouse gives the keys back; a list does so after it has closed.
  root.addEventListener("change", ({ target }) => {
    setTimeout(() => {
      if (target === document.activeElement && !document.activeElement?.matches(":focus-visible")) root.focus();
    });
  });
}

function focusNext(root: HTMLElement, step: 1 | -1): void {
  const controls = [
    ...root.querySelectorAll<HTMLButtonElement | HTMLInputElement | HTMLSelectElement>(CONTROLS),
  ].filter((control) => !control.disabled && !control.closest("[hidden]"));
  const at = controls.indexOf(document.activeElement as (typeof controls)[number]);
  const next = at < 0 && step < 0 ? controls.length - 1 : at + step;
  controls.at(next % controls.length)?.focus();
}

/** Call it before something takes the focus; the result gives it back. */
export function rememberFocus(): () => void {
  const focused = document.activeElement;
  return () => {
    if (focused instanceof HTMLElement && focused.isConnected) focused.focus();
  };
}

/** When a window opens. Whoever is writing goes on writing. */
export function focusWindow(root: HTMLElement): void {
  if (!document.activeElement?.matches(TEXT_FIELDS)) root.focus();
}

/** Keys typed after a window has closed belong to the game, not to a field that nobody sees. */
export function dropFocusWhenHidden(root: HTMLElement): void {
  new MutationObserver(() => {
    const focused = document.activeElement;
    if (root.hidden && focused instanceof HTMLElement && root.contains(focused)) focused.blur();
  }).observe(root, { attributeFilter: ["hidden"] });
}

/** Where the keys stood in a window when its control went away or was out of use. */
const lastControls = new WeakMap<HTMLElement, number>();

/** Drawings of a window that wait until the player lets go of it. */
const waiting = new WeakMap<HTMLElement, (() => void)[]>();
const LOOK_MS = 30;

/**
 * Changes a window under the player's hands. What is pressed stays until it is let go, since a new button under the
 * pointer would lose the click; the keys stay on the same control, also when it rests for a while.
 */
export function redrawFor(root: HTMLElement, draw: () => void): void {
  const queue = waiting.get(root);
  if (queue) queue.push(draw);
  else if (isPressed(root)) {
    waiting.set(root, [draw]);
    setTimeout(drawWaiting, LOOK_MS, root);
  } else keepKeys(root, draw);
}

function isPressed(root: HTMLElement): boolean {
  return root.querySelector(":active") !== null;
}

function drawWaiting(root: HTMLElement): void {
  if (isPressed(root)) {
    setTimeout(drawWaiting, LOOK_MS, root);
    return;
  }
  const queue = waiting.get(root) ?? [];
  waiting.delete(root);
  for (const draw of queue) keepKeys(root, draw);
}

function keepKeys(root: HTMLElement, draw: () => void): void {
  const controls = () => root.querySelectorAll<HTMLButtonElement>(CONTROLS);
  const focused = document.activeElement;
  if (!focused || !root.contains(focused)) {
    draw();
    return;
  }
  const at = [...controls()].indexOf(focused as HTMLButtonElement);
  if (at >= 0) lastControls.set(root, at);
  draw();
  if (focused === document.activeElement && focused !== root && !focused.matches(":disabled")) return;
  // A field that was taken out and put in again has lost the keys, but not what was typed.
  const isBack = focused !== root && focused.isConnected;
  const next = isBack ? (focused as HTMLButtonElement) : controls()[lastControls.get(root) ?? -1];
  if (next && !next.disabled) next.focus();
  else root.focus();
}

/** What is typed into the field never drives the game; Tab and Escape still reach the window. */
export function isolateKeys(field: HTMLElement): void {
  field.addEventListener("keydown", (event) => {
    if (event.key !== "Tab" && event.key !== "Escape") event.stopPropagation();
  });
}
