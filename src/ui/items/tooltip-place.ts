/** Where the panels of an item go: beside the pointer, and inside the screen. */

export interface Size {
  width: number;
  height: number;
}

/** What the panels stand beside: the pointer, or the finger with its menu. */
export interface Anchor {
  left: number;
  right: number;
  y: number;
}

export interface TooltipPlaces {
  left: number;
  top: number;
  /** Place of the second panel, which shows the worn item. */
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

export function placeTooltip(at: Anchor, panel: Size, screen: Size): { left: number; top: number } {
  const fitsRight = at.right + RIGHT + panel.width <= screen.width;
  return {
    left: fitsRight ? at.right + RIGHT : Math.max(EDGE, at.left - panel.width - LEFT),
    top: Math.min(Math.max(EDGE, at.y - ABOVE), screen.height - panel.height - EDGE),
  };
}

export function placeTooltips(at: Anchor, main: Size, worn: Size, screen: Size): TooltipPlaces {
  const total = main.width + BETWEEN + worn.width;
  const lowest = screen.height - Math.max(main.height, worn.height) - EDGE;
  const top = Math.min(Math.max(EDGE, lowest), Math.max(EDGE, at.y - ABOVE));
  const beside = (left: number, cLeft: number): TooltipPlaces => ({ left, top, cLeft, cTop: top, stacked: false });

  const right = at.right + RIGHT;
  if (right + total <= screen.width - EDGE) return beside(right, right + main.width + BETWEEN);
  const left = at.left - LEFT - main.width;
  if (at.left - LEFT - total >= EDGE) return beside(left, left - BETWEEN - worn.width);
  if (total <= screen.width - 2 * EDGE) {
    return beside(screen.width - EDGE - total, screen.width - EDGE - worn.width);
  }
  return stack(at, main, worn, screen);
}

/** Whether both panels find room on one side. */
export function fitBeside(at: Anchor, main: Size, worn: Size, screen: Size): boolean {
  const needed = main.width + BETWEEN + worn.width + RIGHT + EDGE;
  return Math.max(at.left, screen.width - at.right) >= needed;
}

function stack(at: Anchor, main: Size, worn: Size, screen: Size): TooltipPlaces {
  const width = Math.max(main.width, worn.width);
  const right = at.right + RIGHT;
  const fitsRight = right + width <= screen.width - EDGE;
  const left = Math.max(EDGE, fitsRight ? right : Math.min(at.left - width - LEFT, screen.width - EDGE - width));
  const lowest = screen.height - (main.height + BETWEEN + worn.height) - EDGE;
  const top = Math.max(EDGE, Math.min(at.y - ABOVE, lowest));
  return { left, top, cLeft: left, cTop: top + main.height + BETWEEN, stacked: true };
}
