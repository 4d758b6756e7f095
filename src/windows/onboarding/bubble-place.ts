import { clamp } from "#shared/clamp";

export interface Size {
  width: number;
  height: number;
}

export interface TargetRect extends Size {
  left: number;
  top: number;
}

export interface BubblePlace {
  left: number;
  top: number;
  /** Where the arrow points. */
  arrow: "none" | "up" | "down" | "right";
  /** Along the side of the arrow, from the bubble's left or top. */
  at: number;
}

/** Closest the arrow comes to a corner. */
const CORNER = 14;
/** Pixels between target and bubble. */
const GAP = 14;
/** Least distance to the edge of the screen. */
const MARGIN = 8;
const TOP_SHARE = 0.16;

/** Above the target, else below it, else to its left; without one near the top of the screen. */
export function placeHintBubble(target: TargetRect | null, bubble: Size, view: Size): BubblePlace {
  const across = (middle: number) => clamp(middle - bubble.width / 2, MARGIN, view.width - bubble.width - MARGIN);
  if (!target) {
    return { left: across(view.width / 2), top: Math.round(view.height * TOP_SHARE), arrow: "none", at: 0 };
  }
  const middle = { x: target.left + target.width / 2, y: target.top + target.height / 2 };
  const left = across(middle.x);
  const at = clamp(middle.x - left, CORNER, bubble.width - CORNER);
  const above = target.top - GAP - bubble.height;
  if (above >= MARGIN) return { left, top: above, arrow: "down", at };
  const below = target.top + target.height + GAP;
  if (below + bubble.height <= view.height - MARGIN) return { left, top: below, arrow: "up", at };
  const top = clamp(middle.y - bubble.height / 2, MARGIN, view.height - bubble.height - MARGIN);
  return {
    left: Math.max(MARGIN, target.left - GAP - bubble.width),
    top,
    arrow: "right",
    at: clamp(middle.y - top, CORNER, bubble.height - CORNER),
  };
}
