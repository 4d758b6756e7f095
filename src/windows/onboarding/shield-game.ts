/** What is pressed on the element never reaches the game, and the keys stay with it. */
export function shieldGame(el: HTMLElement): void {
  for (const type of ["mousedown", "pointerdown", "dblclick"] as const) {
    el.addEventListener(type, (event) => event.stopPropagation());
  }
  el.addEventListener("mousedown", (event) => event.preventDefault());
}
