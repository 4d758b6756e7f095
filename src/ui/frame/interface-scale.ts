import { isTextField } from "#control/input/key-focus";

/** The interface is laid out for this many pixels and more, across as well as down. */
const SMALLEST_ROOM = 360;

/** The player's choice of size, as far as there is room for it. */
export function setInterfaceScale(chosen: number): void {
  if (isTextField(document.activeElement)) return; // a phone's keyboard takes the room for a while
  const room = Math.min(screen.width, screen.height, innerWidth, innerHeight);
  document.documentElement.style.setProperty("--ui-scale", String(Math.min(chosen, room / SMALLEST_ROOM)));
}
