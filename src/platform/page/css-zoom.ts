/**
 * Older Safaris and web views measure a scaled element in its own pixels, and do not say how much it is scaled. This
 * makes them answer as the other browsers do.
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
  // It scales no share of the window's width either.
  document.documentElement.style.setProperty("--wide", "100vw");
  const measure = prototype.getBoundingClientRect;
  prototype.getBoundingClientRect = function () {
    const box = measure.call(this);
    const zoom = this.currentCSSZoom;
    return zoom === 1 ? box : new DOMRect(box.x * zoom, box.y * zoom, box.width * zoom, box.height * zoom);
  };
}

/** How much larger the element is drawn than its own lengths say. */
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
