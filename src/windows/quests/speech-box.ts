/** Somebody in town speaks to the player: no window with a head, but a few words and what can be answered. */
import "./speech-box.css";
import { appendEl } from "#platform/page/elements";

export function buildSpeechBox(host: HTMLElement, className = ""): HTMLElement {
  const box = appendEl("div", `dialog quest-dialog ${className}`.trim(), host);
  box.hidden = true;
  return box;
}
