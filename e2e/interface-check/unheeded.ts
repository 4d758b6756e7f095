/** Finds states that the client sets on elements, but that no style sheet shows. These functions run in the page. */

/** A state that looks like another one tells the player nothing. */
export function findAlikeStates(): string[] {
  const look = (whole: HTMLElement): string =>
    [whole, ...whole.querySelectorAll("*")]
      .map((part) => {
        const { opacity, filter, color, backgroundColor, backgroundImage, boxShadow } = getComputedStyle(part);
        return [opacity, filter, color, backgroundColor, backgroundImage, boxShadow].join();
      })
      .join();
  const faults = new Set<string>();
  const all = [...document.querySelectorAll<HTMLElement>("body [data-state]")].filter((part) => part.checkVisibility());
  for (const part of all) {
    const name = part.classList[0];
    const states = new Set(all.filter((other) => other.classList[0] === name).map(({ dataset }) => dataset.state));
    const own = part.dataset.state;
    const ownLook = look(part);
    for (const state of states) {
      if (state === own) continue;
      part.dataset.state = state;
      if (look(part) === ownLook) faults.add(`.${name} looks the same in the states ${[own, state].sort().join(", ")}`);
    }
    part.dataset.state = own;
  }
  return [...faults];
}

/** While an item is dragged, the cursor has to be a closed hand everywhere. */
export function findLostHand(): string[] {
  document.body.classList.add("item-dragging");
  const parts = [...document.querySelectorAll("body .item-slot, body .game-window, body .skill")];
  const lost = parts.find((part) => part.checkVisibility() && getComputedStyle(part).cursor !== "grabbing");
  document.body.classList.remove("item-dragging");
  return lost ? [`the hand of a drag is not seen over .${[...lost.classList].join(".")}`] : [];
}
