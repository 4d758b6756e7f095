/** Where the panels of an item go: beside the pointer, and inside the screen. */

export interface Size {
  width: number;
  height: number;
}

export interface TooltipPlaces {
  left: number;
  top: number;
  /** Of the panel to compare with. */
  cLeft: number;
  cTop: number;
  /** One below the other. */
  stacked: boolean;
}

const RIGHT = 18;
const LEFT = 14;
const ABOVE = 10;
const BETWEEN = 6;
const EDGE = 8;

export function placeTooltip(x: number, y: number, panel: Size, screen: Size): { left: number; top: number } {
  const fitsRight = x + RIGHT + panel.width <= screen.width;
  return {
    left: fitsRight ? x + RIGHT : Math.max(EDGE, x - panel.width - LEFT),
    top: Math.min(screen.height - panel.height - EDGE, Math.max(EDGE, y - ABOVE)),
  };
}

export function placeTooltips(x: number, y: number, main: Size, worn: Size, screen: Size): TooltipPlaces {
  const total = main.width + BETWEEN + worn.width;
  const lowest = screen.height - Math.max(main.height, worn.height) - EDGE;
  const top = Math.min(Math.max(EDGE, lowest), Math.max(EDGE, y - ABOVE));
  const beside = (left: number, cLeft: number): TooltipPlaces => ({ left, top, cLeft, cTop: top, stacked: false });

  if (x + RIGHT + total <= screen.width - EDGE) return beside(x + RIGHT, x + RIGHT + main.width + BETWEEN);
  const left = x - LEFT - main.width;
  if (x - LEFT - total >= EDGE) return beside(left, left - BETWEEN - worn.width);
  if (total <= screen.width - 2 * EDGE) {
    return beside(screen.width - EDGE - total, screen.width - EDGE - worn.width);
  }
  return stack(x, y, main, worn, screen);
}

function stack(x: number, y: number, main: Size, worn: Size, screen: Size): TooltipPlaces {
  const width = Math.max(main.width, worn.width);
  const fitsRight = x + RIGHT + width <= screen.width - EDGE;
  const left = Math.max(EDGE, fitsRight ? x + RIGHT : Math.min(x - width - LEFT, screen.width - EDGE - width));
  const lowest = screen.height - (main.height + BETWEEN + worn.height) - EDGE;
  const top = Math.max(EDGE, Math.min(y - ABOVE, lowest));
  return { left, top, cLeft: left, cTop: top + main.height + BETWEEN, stacked: true };
}
