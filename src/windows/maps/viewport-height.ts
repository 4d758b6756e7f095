/** Phones say how high the screen is, not how much of it the bars of the browser and the keyboard leave. */
export function trackViewportHeight(): void {
  const measure = () => {
    const { height: seen, scale } = window.visualViewport ?? { height: innerHeight, scale: 1 };
    const height = Math.round(seen * scale); // whoever zooms into the page wants all of it larger
    if (height > 0) document.documentElement.style.setProperty("--app-vh", `${height}px`);
  };
  addEventListener("resize", measure);
  addEventListener("orientationchange", measure);
  window.visualViewport?.addEventListener("resize", measure);
  measure();
}
