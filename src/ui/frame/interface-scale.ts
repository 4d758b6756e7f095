import { isTextField } from "#control/input/key-focus";
import { isTouchUi } from "#control/input/touch-ui";

/** The interface is laid out for this many pixels and more, held upright or sideways. */
const SMALLEST_ROOM = { short: 360, long: 640 };
/** Screens where the enemy's frame stands between the left column and the map need this width: see `lanes.css`. */
const BESIDE_MAP = [
  { on: "(min-width: 941px) and (min-height: 521px)", needs: 976 },
  { on: "(min-width: 560px) and (min-height: 521px), (min-width: 700px)", needs: 740 },
];
/** Below this height the page gets the class `low-screen`: media queries don't know the scale of the interface. */
const LOW = 600;

/** The player's choice of size, as far as there is room for it between the bars and cut-outs of the screen. */
export function setInterfaceScale(chosen: number): void {
  if (isTouchUi() && isTextField(document.activeElement)) return; // a phone's keyboard takes the room for a while
  const { style, classList } = document.documentElement;
  const look = getComputedStyle(document.documentElement);
  const bar = (side: string): number => Number.parseFloat(look.getPropertyValue(`--safe-${side}`)) || 0;
  const width = innerWidth - bar("left") - bar("right");
  const height = innerHeight - bar("top") - bar("bottom");
  const short = Math.min(screen.width, screen.height, width, height);
  const needs = BESIDE_MAP.find(({ on }) => matchMedia(on).matches)?.needs ?? 0;
  const scale = Math.min(
    chosen,
    short / SMALLEST_ROOM.short,
    Math.max(width, height) / SMALLEST_ROOM.long,
    width / needs,
  );
  style.setProperty("--ui-scale", String(scale));
  classList.toggle("low-screen", innerHeight / scale < LOW);
}
