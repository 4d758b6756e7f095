/** Moves a label of the page over the canvas. */

const written = new WeakMap<HTMLElement, string>();

/** To the pixel that the middle of its lower edge gets. */
export function placeLabel(label: HTMLElement, { x, y }: { readonly x: number; readonly y: number }): void {
  const transform = `translate(${x.toFixed(1)}px, ${y.toFixed(1)}px)`;
  if (written.get(label) === transform) return;
  written.set(label, transform);
  label.style.transform = transform;
}
