/**
 * Polyfill for elements with CSS `zoom`. Older Safaris and web views return their size without the zoom, and have no
 * `currentCSSZoom`. Afterwards they behave like the other browsers.
 */
export function mendCssZoom(): void {
  const { prototype } = Element;
  if (!("currentCSSZoom" in prototype)) {
    Object.defineProperty(prototype, "currentCSSZoom", {
      get(this: Element) {
        let zoom = 1;
        for (let el: Element | null = this; el; el = el.parentElement) zoom *= Number(getComputedStyle(el).zoom) || 1;
        return zoom;
      },
    });
  }
  if (!measuresOwnPixels()) return;
  // These browsers don't apply the zoom to `vw` either, so there is nothing to divide out.
  document.documentElement.style.setProperty("--wide", "100vw");
  const measure = prototype.getBoundingClientRect;
  prototype.getBoundingClientRect = function () {
    const box = measure.call(this);
    const zoom = this.currentCSSZoom;
    return zoom === 1 ? box : new DOMRect(box.x * zoom, box.y * zoom, box.width * zoom, box.height * zoom);
  };
}

/** The factor by which CSS `zoom` enlarges the element, including the zoom of its parents. */
export function zoomOf(el: Element): number {
  return el.currentCSSZoom || 1;
}

function measuresOwnPixels(): boolean {
  const probe = document.createElement("div");
  probe.style.cssText = "position: fixed; width: 10px; zoom: 2";
  document.body.append(probe);
  const { width } = probe.getBoundingClientRect();
  probe.remove();
  return width < 15;
}
