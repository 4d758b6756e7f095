import { isTextField } from "#control/input/key-focus";

/** The interface is laid out for this many pixels and more, across as well as down. */
const SMALLEST_ROOM = 360;
/** Screens where the enemy's frame stands between the left column and the map need this width: see `lanes.css`. */
const BESIDE_MAP = [
  { on: "(min-width: 941px) and (min-height: 521px)", needs: 976 },
  { on: "(min-width: 560px) and (min-height: 521px)", needs: 740 },
];
/** Below this height the page gets the class `low-screen`: media queries don't know the scale of the interface. */
const LOW = 600;

/** The player's choice of size, as far as there is room for it. */
export function setInterfaceScale(chosen: number): void {
  if (isTextField(document.activeElement)) return; // a phone's keyboard takes the room for a while
  const room = Math.min(screen.width, screen.height, innerWidth, innerHeight);
  const needs = BESIDE_MAP.find(({ on }) => matchMedia(on).matches)?.needs ?? SMALLEST_ROOM;
  const scale = Math.min(chosen, room / SMALLEST_ROOM, innerWidth / needs);
  const { style, classList } = document.documentElement;
  style.setProperty("--ui-scale", String(scale));
  classList.toggle("low-screen", innerHeight / scale < LOW);
}
