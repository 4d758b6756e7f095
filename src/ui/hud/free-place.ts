/** Parts of the display that come and go by themselves look for a place among those that stand there. */

/** Pixels. */
const GAP = 8;
const TOUCHING = 4;
const MOST_STEPS = 6;

/** Tells of changes right after the page was laid out: to measure then costs nothing. */
export function watchSizes(host: HTMLElement, changed: () => void, leftOut = ":not(*)"): void {
  const sizes = new ResizeObserver(changed);
  const watchAll = () => {
    for (const part of [host, ...host.children]) if (!part.matches(leftOut)) sizes.observe(part);
  };
  watchAll();
  new MutationObserver(watchAll).observe(host, { childList: true });
}

/** Where `own` comes to stand when it moves past all that it would touch. */
export function freePlace(own: DOMRect, others: readonly DOMRect[], way: "up" | "down"): DOMRect {
  let place = own;
  for (let step = 0; step < MOST_STEPS; step++) {
    const met = others.filter((other) => touches(place, other));
    if (met.length === 0) break;
    const y =
      way === "up"
        ? Math.max(...met.map(({ top }) => top)) - GAP - own.height
        : Math.min(...met.map(({ bottom }) => bottom)) + GAP;
    place = new DOMRect(own.x, y, own.width, own.height);
  }
  return place;
}

function touches(own: DOMRect, other: DOMRect): boolean {
  return (
    other.left < own.right + TOUCHING &&
    other.right > own.left - TOUCHING &&
    other.top < own.bottom + TOUCHING &&
    other.bottom > own.top - TOUCHING
  );
}
