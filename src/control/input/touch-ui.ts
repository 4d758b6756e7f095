/** Whether the touch controls are on, by the player's choice or because it is a touch device. */
export function isTouchUi(): boolean {
  return document.body.classList.contains("touch-ui");
}
