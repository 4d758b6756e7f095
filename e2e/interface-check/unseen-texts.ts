/** What the interface has written, but nobody can read: with animations and without. */

import type { Page } from "playwright-core";
import { LEFT_OUT, type LeftOut } from "./left-out";

export async function findUnseenTexts(page: Page, isThorough: boolean): Promise<string[]> {
  const still = await page.evaluate(findUnseen, LEFT_OUT);
  if (!isThorough) return still;
  await page.emulateMedia({ reducedMotion: "no-preference" });
  const moving = await page.evaluate(findUnseen, LEFT_OUT);
  await page.emulateMedia({ reducedMotion: "reduce" });
  return [...new Set([...still, ...moving])];
}

/**
 * Runs in the page. What the client takes away it marks as `hidden`. Everything else is there to be read, whatever the style sheets say:
 * it has to be displayed, opaque, inside what holds it, and on top, but for what the player has opened over it.
 */
function findUnseen(leftOut: readonly LeftOut[]): string[] {
  const PASSING = `${window.touches.opened}, .tooltip, .notice, .onb-hint`; // the player reads them, and they go
  const faults = new Set<string>();
  const known = leftOut.filter(({ on }) => !on || matchMedia(on).matches).map(({ texts }) => texts);
  const selectorsOf = (rules: Iterable<CSSRule>): string[] =>
    [...rules].flatMap((rule) => {
      if (rule instanceof CSSStyleRule) return rule.selectorText;
      return rule instanceof CSSMediaRule && !matchMedia(rule.conditionText).matches
        ? []
        : selectorsOf((rule as CSSGroupingRule).cssRules ?? []);
    });
  const steppedBack = [...document.styleSheets]
    .flatMap(({ cssRules }) => [...cssRules])
    .filter((rule) => rule instanceof CSSLayerBlockRule && rule.name === "steps-back");
  const stepsBack = selectorsOf(steppedBack);
  const decided = ["[hidden]", "option", ...known, ...stepsBack].join();
  const isDecided = (element: Element): boolean => element.closest(decided) !== null;
  // else the page names what lies below the words that let the pointer through
  const touchable = document.createElement("style");
  touchable.textContent = "body * { pointer-events: auto !important; }";
  document.head.append(touchable);

  type Box = Pick<DOMRect, "left" | "top" | "right" | "bottom">;
  const isEmpty = ({ left, top, right, bottom }: Box): boolean => right - left < 2 || bottom - top < 2;
  const meet = (a: Box, b: Box): Box => ({
    left: Math.max(a.left, b.left),
    top: Math.max(a.top, b.top),
    right: Math.min(a.right, b.right),
    bottom: Math.min(a.bottom, b.bottom),
  });
  const isPainted = (element: Element): boolean => {
    const { backgroundColor, backgroundImage, opacity, position } = getComputedStyle(element);
    if (position === "sticky") return false; // the player has scrolled it there
    const isClear = (colours: string): boolean =>
      colours === "none" ||
      [...colours.matchAll(/(?:rgba\([^)]*, |\/ )([\d.]+)\)/g)].some(([, alpha]) => Number(alpha) < 0.5);
    // Icons and the game's own sign are clear at their edges.
    const hides = !isClear(backgroundColor) || !isClear(backgroundImage) || element.matches("canvas");
    return hides && Number(opacity) > 0.5;
  };
  /** At a place of the box. Much that lies on top is clear, such as the layer that feels a phone's thumbs. */
  const coverOf = (element: Element, { left, top, right, bottom }: Box, across = 0.5, down = 0.5): Element | null => {
    const [x, y] = [left + (right - left) * across, top + (bottom - top) * down];
    const pile = document.elementsFromPoint(x, y);
    const layer = element.closest(PASSING);
    /** Small buttons are felt beside what is seen of them. */
    const isSeen = (part: Element): boolean => {
      const box = part.getBoundingClientRect();
      return x >= box.left && x <= box.right && y >= box.top && y <= box.bottom && isPainted(part);
    };
    const above = pile.slice(0, Math.max(0, pile.indexOf(element)));
    return above.find((part) => !element.contains(part) && part.closest(PASSING) === layer && isSeen(part)) ?? null;
  };
  const name = (element: Element): string => `.${[...element.classList].join(".") || element.tagName.toLowerCase()}`;

  /** Of its small letters. */
  const CORNERS = [
    [0.1, 0.2],
    [0.9, 0.2],
    [0.1, 0.7],
    [0.9, 0.7],
  ] as const;
  const range = document.createRange();
  const reasonOf = (element: HTMLElement): string | null => {
    if (!element.checkVisibility()) return "is not displayed";
    if (!element.checkVisibility({ opacityProperty: true, visibilityProperty: true })) return "is invisible";
    const boxes: Box[] = [...range.getClientRects()].filter((box) => !isEmpty(box));
    if (boxes.length === 0) return "has no size";
    let shown = boxes;
    for (let holder: HTMLElement | null = element; holder && holder !== document.body; holder = holder.parentElement) {
      const { overflowX, overflowY, maxHeight, flexFlow } = getComputedStyle(holder);
      if (maxHeight === "0px") return null; // folded on purpose
      if (overflowX === "visible" && overflowY === "visible") continue;
      const edge = holder.getBoundingClientRect();
      const inside = shown.map((box) => meet(box, edge)).filter((box) => !isEmpty(box));
      if (inside.length === 0 && /auto|scroll/.test(overflowX + overflowY) && !isEmpty(edge)) return null;
      // Rows that have no room begin another column.
      if (shown.every(({ left }) => left >= edge.right - 1) && /^column\S* wrap/.test(flexFlow)) return null;
      if (inside.length === 0) return `is cut off by ${name(holder)}`;
      shown = inside;
    }
    const screen = { left: 0, top: 0, right: innerWidth, bottom: innerHeight };
    shown = shown.map((box) => meet(box, screen)).filter((box) => !isEmpty(box));
    if (shown.length === 0) return "is off the screen";
    const covers = shown.map((box) => coverOf(element, box));
    if (covers.every(Boolean)) return `lies below ${name(covers[0]!)}`;
    const half = shown
      .flatMap((box) => CORNERS.map(([across, down]) => coverOf(element, box, across, down)))
      .find((cover) => cover !== null);
    return half ? `lies half below ${name(half)}` : null;
  };

  // Who makes way in one part has no namesake in another one.
  const homes = new Map<string, string>();
  for (const element of stepsBack.flatMap((selector) => [...document.querySelectorAll(selector)])) {
    if (!element.parentElement!.checkVisibility()) continue;
    const home = element.parentElement!.classList[0]!;
    for (const word of element.classList) {
      if (!new RegExp(`\\.${word}(?![\\w-])`).test(decided)) continue;
      const first = homes.get(word) ?? home;
      homes.set(word, first);
      if (first !== home) faults.add(`what hides .${word} in .${first} hides it in .${home}, too`);
    }
  }

  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const element = walker.currentNode.parentElement!;
    const text = walker.currentNode.textContent!.trim();
    if (!/[\p{L}\p{N}]/u.test(text) || isDecided(element)) continue;
    range.selectNodeContents(walker.currentNode);
    const reason = reasonOf(element);
    if (reason) faults.add(`"${text.slice(0, 30)}" in ${name(element.parentElement!)} > ${name(element)} ${reason}`);
  }
  touchable.remove();
  return [...faults];
}
