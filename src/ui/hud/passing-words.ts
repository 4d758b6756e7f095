/**
 * News, large words and achievements come by themselves, and often in a fight. They stand one below the other, under
 * whatever hangs at the top of the screen: a foe's health, a war's score, a dungeon's time.
 */
import { zoomOf } from "#platform/page/css-zoom";
import { freePlace } from "./free-place";

const HANGING =
  ".target-frame, .player-frame, .boss-bar, .war-hud, .arena-hud, .dz-strip, .dz-exit, .player-announce.show";
const PASSING = [".banner.show", ".toast.show", ".ach-toast.show"];

/** Style sheets say where each stands when nothing is in its way. */
export function placeWords(host: HTMLElement): void {
  const words = PASSING.flatMap((word) => [...host.querySelectorAll<HTMLElement>(word)]);
  if (words.length === 0) return;
  const above = [...host.querySelectorAll(HANGING)].map(settledBox).filter(({ width }) => width > 0);
  for (const word of words) {
    word.style.marginTop = "";
    const home = settledBox(word);
    if (home.width === 0) continue;
    const place = freePlace(home, above, "down");
    if (place.y !== home.y) word.style.marginTop = `${(place.y - home.y) / zoomOf(word)}px`;
    above.push(place);
  }
}

/** Where it will be once it has arrived. */
function settledBox(part: Element): DOMRect {
  const { x, y, width, height } = part.getBoundingClientRect();
  const moved = new DOMMatrix(getComputedStyle(part).transform).f * zoomOf(part);
  return new DOMRect(x, y - moved, width, height);
}
