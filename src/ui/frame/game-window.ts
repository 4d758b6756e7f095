import { appendEl } from "../../boot/page/elements";

/** Hidden and not yet attached: the caller appends its body under the head and puts it into its host. */
export function buildGameWindow(
  className: string,
  title: string,
  /** Letter of the key that toggles it. */
  keyHint: string | null,
  onClose: () => void,
): HTMLElement {
  const root = appendEl("div", `game-window ${className}`);
  root.hidden = true;
  const head = appendEl("div", "gw-head", root);
  appendEl("span", "gw-title", head, title);
  if (keyHint) appendEl("span", "pp-key", head, keyHint);
  const close = appendEl("button", "pp-close", head, "×");
  close.title = "Kapat (Esc)";
  close.onclick = onClose;
  root.addEventListener("mousedown", keepPressInside);
  root.addEventListener("contextmenu", (event) => event.preventDefault());
  new MutationObserver(() => {
    if (root.hidden) dropFocus(root);
  }).observe(root, { attributeFilter: ["hidden"] });
  return root;
}

/** Keys typed after a window has closed belong to the game, not to a field that nobody sees. */
function dropFocus(root: HTMLElement): void {
  const focused = document.activeElement;
  if (focused instanceof HTMLElement && root.contains(focused)) focused.blur();
}

/** The world below never sees the press, and a pressed button does not take the focus from it. */
export function keepPressInside(event: MouseEvent): void {
  event.stopPropagation();
  if (event.target instanceof Element && event.target.closest("button")) event.preventDefault();
}
