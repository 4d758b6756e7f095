/**
 * Finds what many players, many potions and long names push out of place. These functions run in the page, so each
 * stands on its own.
 */

/** Words and bars that run out of the plate that they stand on. */
export function findBurstPlates(): string[] {
  const PLATES =
    ".frame, .target-frame, .player-frame, .boss-bar, .minimap-title, .quest-tracker, .party-frames, .war-hud, .dz-strip, " +
    ".event-pill, .friend-prompt, .prompt, .banner, .chat, button";
  const SLACK = 2;
  const faults = new Set<string>();
  const range = document.createRange();
  for (const plate of document.querySelectorAll<HTMLElement>(`body :is(${PLATES})`)) {
    if (!plate.checkVisibility({ opacityProperty: true, visibilityProperty: true })) continue;
    const edge = plate.getBoundingClientRect();
    const walker = document.createTreeWalker(plate, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT, (node) =>
      // Badges, menus and open lists stand outside on purpose.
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

/** Party members without a place in their column, and parts that cover the own character. */
export function findHiddenPlayers(): string[] {
  const faults: string[] = [];
  for (const frame of document.querySelectorAll<HTMLElement>(".pt-frame")) {
    const { top, height } = frame.getBoundingClientRect();
    const { bottom } = window.touches.shownBox(frame);
    if (frame.checkVisibility() && bottom - top < 0.8 * height) {
      faults.push(`${frame.dataset.name} of the party can't be seen`);
    }
  }
  const OPEN = ".game-window:not([hidden]), .points-panel:not([hidden]), .death:not([hidden])";
  if (document.querySelector(OPEN)) return faults;
  const head = { x: innerWidth / 2, y: innerHeight * (innerWidth < 560 ? 0.5 : 0.47), reach: 30 };
  for (const part of document.querySelectorAll(".friend-prompt, .event-pill")) {
    const { left, right, top, bottom } = part.getBoundingClientRect();
    const isBeside = left > head.x + head.reach || right < head.x - head.reach;
    const isOver = !isBeside && top < innerHeight * 0.6 && bottom > head.y;
    if (part.checkVisibility({ visibilityProperty: true }) && isOver) {
      faults.push(`.${part.classList[0]} hides who fights`);
    }
  }
  return faults;
}

/** Parts that reach into the next lane, because something inside them is larger than they are. */
export function findStrayParts(): string[] {
  const SLACK = 2;
  /** Not checked: the lanes share the lower edge of the screen, and large messages are gone after some seconds. */
  const ASIDE = ".chat, .skillbar, .friend-prompts, .toast, .ach-toast";
  const { shownBox, overlap, opened } = window.touches;
  const lanes = [...document.querySelectorAll(".lane")].map((lane) => ({ lane, edge: lane.getBoundingClientRect() }));
  const faults = new Set<string>();
  for (const { lane, edge } of lanes) {
    for (const part of lane.children) {
      // Notices move beside open windows.
      const isElsewhere = part.matches(".notices") && getComputedStyle(part).position === "absolute";
      if (isElsewhere || part.matches(".waits")) continue;
      for (const piece of [part, ...part.querySelectorAll("*")]) {
        const box = shownBox(piece);
        const isInside =
          box.left > edge.left - SLACK &&
          box.top > edge.top - SLACK &&
          box.right < edge.right + SLACK &&
          box.bottom < edge.bottom + SLACK;
        if (isInside || piece.closest(`${ASIDE}, ${opened}`)) continue;
        const next = lanes.find((other) => other.lane !== lane && overlap(box, other.edge) > SLACK);
        if (next && piece.checkVisibility({ opacityProperty: true, visibilityProperty: true })) {
          const depth = Math.round(overlap(box, next.edge));
          faults.add(
            `.${piece.classList[0]} reaches ${depth} px out of .${lane.classList[1]} into .${next.lane.classList[1]}`,
          );
          break; // its children would only repeat it
        }
      }
    }
  }
  return [...faults];
}

/**
 * Important parts of the front lane that are hidden for want of room. On low screens, a monster's frame may be hidden:
 * its health is also shown above its head. The smallest phones, held sideways, have room for only one part. While
 * somebody speaks, all of them wait there.
 */
export function findWaitingParts(weights: Readonly<Record<string, number>>): string[] {
  const parts = [...document.querySelectorAll(".lane-front > *")].filter((part) => part.checkVisibility());
  if (document.querySelector(".lane-front")?.clientHeight === 0) return [];
  const weightOf = ({ classList }: Element): number => weights[classList[0]!]!;
  const isSmallest = innerWidth < 700 && innerHeight <= 520;
  const least = isSmallest ? Math.max(...parts.map(weightOf)) : weights["target-frame"]! + (innerHeight > 700 ? 0 : 1);
  return parts
    .filter((part) => part.matches(".waits") && weightOf(part) >= least)
    .map(({ classList }) => `.${classList[0]} finds no room in its lane`);
}
