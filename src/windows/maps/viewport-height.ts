/** Writes the visible height to `--app-vh`: on phones, `100vh` includes what browser bars and keyboard cover. */
export function trackViewportHeight(): void {
  const measure = () => {
    const { height: seen, scale } = window.visualViewport ?? { height: innerHeight, scale: 1 };
    const height = Math.round(seen * scale); // undoes a pinch zoom, which must not shrink the layout
    if (height > 0) document.documentElement.style.setProperty("--app-vh", `${height}px`);
  };
  addEventListener("resize", measure);
  addEventListener("orientationchange", measure);
  window.visualViewport?.addEventListener("resize", measure);
  measure();
}
