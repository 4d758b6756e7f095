/** Moves a label (an HTML element) over the canvas. */

const written = new WeakMap<HTMLElement, string>();

/** The point is where the middle of the label's lower edge goes. */
export function placeLabel(label: HTMLElement, { x, y }: { readonly x: number; readonly y: number }): void {
  const transform = `translate(${x.toFixed(1)}px, ${y.toFixed(1)}px)`;
  if (written.get(label) === transform) return;
  written.set(label, transform);
  label.style.transform = transform;
}
