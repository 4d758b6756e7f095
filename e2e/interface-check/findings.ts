/** What a player would stumble over. These functions run in the page, so each stands on its own. */

/**
 * Parts that overlap. Windows may cover the display behind them, but not each other. The bag also has to leave the
 * skill bar free, because items are dragged there; only small screens have no room for that.
 */
export function findOverlaps(): string[] {
  const isTouch = document.body.classList.contains("touch-ui");
  const hasWindow = document.querySelector(".game-window:not([hidden])") !== null;
  if (document.querySelector(".tc-menu-open, .tc-chat-open, .dialog-back")) return [];
  const placedByNumbers = ".hud-gear, .hud-btn, .skill, .quick-auto, .tc-btn, .tc-stick-hint, .tc-portrait, .ah-gear";
  const display = `.lane > :not(.notices), .notice, ${placedByNumbers}`;
  const bag = isTouch || innerHeight < 600 || innerWidth < 900 ? [] : [".inventory, .skill"];
  const groups = hasWindow ? [".game-window", ...bag] : [display, ".onb-hint, .dz-strip, .quest-tracker"];
  const overlap = (a: Element, b: Element): number => {
    const [p, q] = [window.touches.shownBox(a), window.touches.shownBox(b)];
    if ([a, b].every((part) => getComputedStyle(part).borderRadius === "50%")) {
      const apart = Math.hypot((p.left + p.right - q.left - q.right) / 2, (p.top + p.bottom - q.top - q.bottom) / 2);
      return (p.right - p.left + q.right - q.left) / 2 - apart;
    }
    return window.touches.overlap(p, q);
  };
  return groups.flatMap((group) => {
    const parts = [...document.querySelectorAll(group)].filter((part) =>
      part.checkVisibility({ opacityProperty: true, visibilityProperty: true }),
    );
    return parts.flatMap((a, index) =>
      parts
        .slice(index + 1)
        .filter(
          (b) => !a.contains(b) && overlap(a, b) > 2 && (group !== ".game-window" || window.touches.standApart(a, b)),
        )
        .map((b) => `.${a.classList[0]} and .${b.classList[0]} overlap by ${Math.round(overlap(a, b))} px`),
    );
  });
}

/** Messages that appear by themselves and cover a button that the player may be about to press. */
export function findButtonsUnderWords(): string[] {
  const words = [...document.querySelectorAll(".notice, .undo-bar, .banner.show, .dz-exit")];
  const buttons = [...document.querySelectorAll(".game-window :is(button, input, select, .item-slot)")];
  return words.flatMap((word) => {
    if (!word.checkVisibility({ opacityProperty: true })) return [];
    const a = word.getBoundingClientRect();
    const under = buttons.find((button) => {
      const b = window.touches.shownBox(button);
      const across = Math.min(a.right, b.right) - Math.max(a.left, b.left);
      const down = Math.min(a.bottom, b.bottom, window.touches.shownBox(word).bottom) - Math.max(a.top, b.top);
      return button.checkVisibility() && across > 4 && down > 4 && b.right > b.left && b.bottom > b.top;
    });
    return under ? [`"${word.textContent}" stands on .${under.classList[0]} "${under.textContent?.slice(0, 20)}"`] : [];
  });
}

/**
 * Texts that are cut off by the screen or by their box, and boxes that leave the screen or lie below a phone's bars.
 */
export function findCutParts(): string[] {
  const faults: string[] = [];
  const bars = window.ZevraNative?.insets ?? { left: 0, top: 0, right: 0, bottom: 0 };
  const leaves = (box: DOMRect): boolean =>
    box.left < bars.left - 1 ||
    box.top < bars.top - 1 ||
    box.right > innerWidth - bars.right + 1 ||
    box.bottom > innerHeight - bars.bottom + 1;
  for (const part of document.querySelectorAll(".game-window, .tooltip, .dialog, .touch-menu, .onb-hint")) {
    if (part.checkVisibility() && leaves(part.getBoundingClientRect())) {
      faults.push(`.${[...part.classList].join(".")} leaves the screen`);
    }
  }
  // In a dungeon the hint may stand lower, because the remaining time and lives matter more.
  const hint = document.querySelector(".touch-ui .hud:not(:has(> .dz-strip)) > .onb-hint");
  const { top = 0, bottom = 0 } = hint?.checkVisibility() ? hint.getBoundingClientRect() : {};
  const hidesHead = bottom > 0.4 * innerHeight && top < 0.5 * innerHeight;
  if (innerWidth > innerHeight && hidesHead) faults.push("a hint hides the player's own head");
  for (const window of document.querySelectorAll(".game-window, .points-panel")) {
    if (!window.checkVisibility()) continue;
    const head = window.querySelector(".gw-head, .pp-head");
    const name = `.${window.classList[1]}`;
    const slip = head ? head.getBoundingClientRect().top - window.getBoundingClientRect().top : 0;
    if (slip > 20) faults.push(`the head of ${name} has slipped down by ${Math.round(slip)} px`);
    const excess = window.scrollWidth - window.clientWidth;
    if (excess > 1) faults.push(`${name} is ${excess} px too narrow for what it holds`);
  }
  for (const part of document.querySelectorAll(".game-window :is(button, .item-slot)")) {
    const [{ left, right }, edge] = [
      window.touches.shownBox(part),
      part.closest(".game-window > *")!.getBoundingClientRect(),
    ];
    const isOutside = part.checkVisibility() && right > left && (left < edge.left - 4 || right > edge.right + 4);
    if (isOutside) faults.push(`.${part.classList[0]} "${part.textContent?.slice(0, 20)}" sticks out of its place`);
  }
  /** A word this long can only be a name, and its end may be cut off. */
  const NAME = /[\p{L}\p{N}_]{16}/u;
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  while (walker.nextNode()) {
    const element = walker.currentNode.parentElement!;
    const text = walker.currentNode.textContent!.trim().slice(0, 30);
    if (!text || !element.checkVisibility({ opacityProperty: true })) continue;
    if (
      element.closest(".labels, option, .screen, .chat-log, .pt-menu, .pt-info, .skill-name, .notice:not(:last-child)")
    )
      continue;
    range.selectNodeContents(walker.currentNode);
    const box = range.getBoundingClientRect();
    if (box.width < 1) continue;
    let [canScroll, isPutAway] = [false, false];
    for (let holder: HTMLElement | null = element; holder && holder !== document.body; holder = holder.parentElement) {
      const { overflowX, overflowY, textOverflow, flexFlow } = getComputedStyle(holder);
      if (overflowX === "visible" && overflowY === "visible") continue;
      const edge = holder.getBoundingClientRect();
      if (textOverflow === "ellipsis" && NAME.test(text)) box.width = Math.min(box.right, edge.right) - box.left;
      isPutAway ||= edge.height < 1 || (overflowX === "auto" && overflowY === "hidden"); // folded, or scrolls sideways
      isPutAway ||= /^column\S* wrap/.test(flexFlow) && box.left >= edge.right - 1; // wrapped out of sight
      if (isPutAway) break;
      canScroll ||= overflowY === "auto" || overflowY === "scroll";
      if (box.right > edge.right + 1 || (!canScroll && box.bottom > edge.bottom + 3)) {
        faults.push(`"${text}" is cut by .${holder.classList[0]}`);
      }
    }
    if (!canScroll && !isPutAway && leaves(box)) faults.push(`"${text}" leaves the screen`);
  }
  return faults;
}

export interface ShownText {
  text: string;
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Texts that nothing covers, and where they stand. */
export function findTexts(): ShownText[] {
  const found: ShownText[] = [];
  // These let the pointer through, so the page cannot be asked what lies on top.
  const veils = [
    ...document.querySelectorAll(".tooltip, .toast.show, .banner.show, .ach-toast, .notice, .death, .moments > .show"),
  ];
  const isVeiled = (element: Element, box: DOMRect): boolean =>
    veils.some((veil) => {
      const edge = veil.getBoundingClientRect();
      const meets = box.left < edge.right && box.right > edge.left && box.top < edge.bottom && box.bottom > edge.top;
      return meets && veil.checkVisibility() && !veil.contains(element);
    });
  const SHADOW = 14 * Number(getComputedStyle(document.documentElement).getPropertyValue("--ui-scale"));
  const isCovered = (element: Element, { left, right, top, bottom }: DOMRect): boolean =>
    [left + 1, (left + right) / 2, right - 1].some((x) =>
      [top - SHADOW, top + 1, bottom - 1, bottom + SHADOW].some((y) => {
        const top = document.elementFromPoint(x, y);
        const cover = top?.closest(
          ".game-window, .points-panel, .dialog, .dialog-back, .menu-back, .hud-buttons, .chat, .bulk-box, .gw-head, " +
            ".friend-prompt, .war-result",
        );
        return cover && !cover.contains(element);
      }),
    );
  const isScrolledAway = (element: Element, { top, bottom }: DOMRect): boolean => {
    for (let holder = element.parentElement; holder; holder = holder.parentElement) {
      if (getComputedStyle(holder).overflowY === "visible") continue;
      const edge = holder.getBoundingClientRect();
      if (top < edge.top || bottom > edge.bottom) return true;
    }
    return false;
  };
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  while (walker.nextNode()) {
    const element = walker.currentNode.parentElement!;
    const text = walker.currentNode.textContent!.trim();
    // What cannot be used may be faint.
    if (!/[\p{L}\p{N}]/u.test(text) || element.closest("option, .skill-name, :disabled")) continue;
    if (!element.checkVisibility({ opacityProperty: true, visibilityProperty: true })) continue;
    range.selectNodeContents(walker.currentNode);
    for (const box of range.getClientRects()) {
      const isInside = box.left >= 0 && box.top >= 0 && box.right <= innerWidth && box.bottom <= innerHeight;
      if (box.width < 4 || !isInside || isVeiled(element, box) || isCovered(element, box)) continue;
      if (isScrolledAway(element, box)) continue;
      found.push({ text: text.slice(0, 30), left: box.left, top: box.top, width: box.width, height: box.height });
    }
  }
  return found;
}
