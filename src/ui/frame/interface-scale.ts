import { isTextField } from "#control/input/key-focus";

/** The interface is laid out for this many pixels and more, across as well as down. */
const SMALLEST_ROOM = 360;
/** A lower display is marked: media queries don't know how large the player wants it. */
const LOW = 600;

/** The player's choice of size, as far as there is room for it. */
export function setInterfaceScale(chosen: number): void {
  if (isTextField(document.activeElement)) return; // a phone's keyboard takes the room for a while
  const room = Math.min(screen.width, screen.height, innerWidth, innerHeight);
  const scale = Math.min(chosen, room / SMALLEST_ROOM);
  const { style, classList } = document.documentElement;
  style.setProperty("--ui-scale", String(scale));
  classList.toggle("low-screen", innerHeight / scale < LOW);
}
