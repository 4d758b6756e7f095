/** Played with fingers, by choice or because the device knows nothing else. */
export function isTouchUi(): boolean {
  return document.body.classList.contains("touch-ui");
}
