import { appendEl } from "../../boot/page/elements";
import { dropFocusWhenHidden } from "./window-keys";

/** Hidden and not yet attached: the caller appends its body under the head and puts it into its host. */
export function buildGameWindow(
  className: string,
  title: string,
  /** Letter of the key that toggles it. */
  keyHint: string | null,
  onClose: () => void,
): HTMLElement {
  return buildWindow("game-window", className, "gw", title, keyHint, onClose);
}

/** The same for the player's own papers: points, skills, quests. */
export function buildPointsPanel(
  className: string,
  title: string,
  keyHint: string | null,
  onClose: () => void,
): HTMLElement {
  return buildWindow("points-panel", className, "pp", title, keyHint, onClose);
}

function buildWindow(
  kind: string,
  className: string,
  prefix: "gw" | "pp",
  title: string,
  keyHint: string | null,
  onClose: () => void,
): HTMLElement {
  const root = appendEl("div", `${kind} ${className}`);
  root.hidden = true;
  const head = appendEl("div", `${prefix}-head`, root);
  appendEl("span", `${prefix}-title`, head, title);
  if (keyHint) appendEl("span", "pp-key", head, keyHint);
  const close = appendEl("button", "pp-close", head, "×");
  close.title = "Kapat (Esc)";
  close.onclick = onClose;
  root.addEventListener("mousedown", keepPressInside);
  root.addEventListener("contextmenu", (event) => event.preventDefault());
  dropFocusWhenHidden(root);
  return root;
}

/** The world below never sees the press, and a pressed button does not take the focus from it. */
export function keepPressInside(event: MouseEvent): void {
  event.stopPropagation();
  if (event.target instanceof Element && event.target.closest("button")) event.preventDefault();
}
