/** Finds and presses elements of the page as a player would: only visible ones. */

export function seen<E extends HTMLElement = HTMLElement>(selector: string, text = ""): E {
  const shown = [...document.querySelectorAll<E>(selector)].find(
    (el) => !el.closest("[hidden]") && el.textContent.includes(text),
  );
  if (!shown) throw new Error(`Nobody sees ${selector} ${text}`);
  return shown;
}

export const isSeen = (selector: string, text = ""): boolean => {
  try {
    return seen(selector, text) !== null;
  } catch {
    return false;
  }
};

export function press(selector: string, text = "", type = "click"): void {
  seen(selector, text).dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true }));
}

export const holdKey = (code: string): void => moveKey("keydown", code);
export const releaseKey = (code: string): void => moveKey("keyup", code);

export function pressKey(code: string): void {
  holdKey(code);
  releaseKey(code);
}

function moveKey(type: string, code: string): void {
  window.dispatchEvent(new KeyboardEvent(type, { code, key: code, bubbles: true }));
}

export function fill(selector: string, text: string): void {
  const field = seen<HTMLInputElement>(selector);
  field.value = text;
  field.dispatchEvent(new Event("input", { bubbles: true }));
}
