/** What many players, potions and long names push aside. These functions run in the page, so each stands on its own. */

/** Words and bars that run out of the plate that they stand on. */
export function findBurstPlates(): string[] {
  const PLATES =
    ".frame, .target-frame, .player-frame, .boss-bar, .minimap-title, .quest-tracker, .party-frames, .war-hud, .dz-strip, " +
    ".event-pill, .friend-prompt, .prompt, .banner, button";
  const SLACK = 2;
  const faults = new Set<string>();
  const range = document.createRange();
  for (const plate of document.querySelectorAll<HTMLElement>(`#ui :is(${PLATES})`)) {
    if (!plate.checkVisibility({ opacityProperty: true, visibilityProperty: true })) continue;
    const edge = plate.getBoundingClientRect();
    const walker = document.createTreeWalker(plate, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT, (node) =>
      // On purpose beside it: badges, menus, what unfolds
      node instanceof Element && /absolute|fixed/.test(getComputedStyle(node).position)
        ? NodeFilter.FILTER_REJECT
        : NodeFilter.FILTER_ACCEPT,
    );
    while (walker.nextNode()) {
      const node = walker.currentNode;
      const element = node instanceof HTMLElement ? node : node.parentElement!;
      if (node instanceof Text && !node.data.trim()) continue;
      if (!element.checkVisibility()) continue;
      range.selectNode(node);
      const { left, right, top, bottom, width } = range.getBoundingClientRect();
      const shown = window.touches.shownBox(element);
      const out = Math.max(
        edge.left - Math.max(left, shown.left),
        Math.min(right, shown.right) - edge.right,
        node instanceof Text ? 0 : edge.top - Math.max(top, shown.top),
        node instanceof Text ? 0 : Math.min(bottom, shown.bottom) - edge.bottom,
      );
      if (width > 0 && shown.right > shown.left && shown.bottom > shown.top && out > SLACK) {
        const what = node.textContent!.trim().slice(0, 24) || `.${element.classList[0]}`;
        faults.add(`"${what}" runs out of .${plate.classList[0]} by ${Math.round(out)} px`);
        break;
      }
    }
  }
  return [...faults];
}

/** Mates without a place in the column, and what lies over the own character or whoever comes towards it. */
export function findHiddenPlayers(): string[] {
  const faults: string[] = [];
  for (const frame of document.querySelectorAll<HTMLElement>(".pt-frame")) {
    const { top, height } = frame.getBoundingClientRect();
    const { bottom } = window.touches.shownBox(frame);
    if (frame.checkVisibility() && bottom - top < 0.8 * height) {
      faults.push(`${frame.dataset.name} of the party can't be seen`);
    }
  }
  const isOpen = document.querySelector(
    ".game-window:not([hidden]), .points-panel:not([hidden]), .death:not([hidden])",
  );
  if (isOpen) return faults;
  const isPhone = innerHeight <= 520 || innerWidth < 560;
  const head = { x: innerWidth / 2, y: innerHeight * (innerWidth < 560 ? 0.5 : 0.47), reach: 30 };
  const ahead = { ...head, y: innerHeight * (isPhone ? 0.45 : innerWidth > 940 ? 0.25 : 0.3) };
  for (const [parts, { x, y, reach }] of [
    [".target-frame, .player-frame, .boss-bar, .friend-prompt, .party-frames, .quest-tracker, .event-pill", head],
    [".war-hud", ahead],
  ] as const) {
    for (const part of document.querySelectorAll(parts)) {
      const { left, right, top, bottom } = window.touches.shownBox(part); // a column may have scrolled it away
      const isOver = left < x + reach && right > x - reach && top < innerHeight * 0.6 && bottom > y;
      if (part.checkVisibility({ visibilityProperty: true }) && isOver)
        faults.push(`.${part.classList[0]} hides who fights`);
    }
  }
  return faults;
}
