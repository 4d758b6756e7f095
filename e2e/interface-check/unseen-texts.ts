/** What the interface has written, but nobody can read: with animations and without. */

import type { Page } from "playwright-core";

export async function findUnseenTexts(page: Page, isThorough: boolean): Promise<string[]> {
  const still = await page.evaluate(findUnseen);
  if (!isThorough) return still;
  await page.emulateMedia({ reducedMotion: "no-preference" });
  const moving = await page.evaluate(findUnseen);
  await page.emulateMedia({ reducedMotion: "reduce" });
  return [...new Set([...still, ...moving])];
}

/**
 * Runs in the page. Text may be invisible only if the client has marked it as `hidden`, or if a CSS rule does nothing
 * but hide it. All other text has to be displayed, opaque, inside its boxes and on top; only what the player has opened
 * may cover it.
 */
function findUnseen(): string[] {
  const PASSING = `${window.touches.opened}, .tooltip, .notice, .onb-hint`; // these may cover text for a while
  const faults = new Set<string>();
  /** All rules that apply to this screen, with the selectors of nested ones written out. */
  const rulesOf = (rules: Iterable<CSSRule>, parent = ""): { selector: string; style: CSSStyleDeclaration }[] =>
    [...rules].flatMap((rule) => {
      if (rule instanceof CSSMediaRule && !matchMedia(rule.conditionText).matches) return [];
      const isStyle = rule instanceof CSSStyleRule;
      const selector = isStyle ? rule.selectorText.replaceAll("&", `:is(${parent})`) : parent;
      const inner = rulesOf((rule as CSSGroupingRule).cssRules ?? [], selector);
      return isStyle ? [{ selector, style: rule.style }, ...inner] : inner;
    });
  const rules = [...document.styleSheets].flatMap(({ cssRules }) => [...cssRules]);
  const stepsBack = rulesOf(
    rules.filter((rule) => rule instanceof CSSLayerBlockRule && rule.name === "hidden-when-crowded"),
  ).map(({ selector }) => selector);
  /** A rule that does nothing but hide is a decision, and its reason stands beside it. */
  const decided = rulesOf(rules)
    .filter(({ style }) => style.length === 1)
    .filter(({ style }) => style.display === "none" || style.visibility === "hidden" || style.opacity === "0")
    .map(({ selector }) => selector)
    .join();
  // else `elementsFromPoint` leaves out what lets the pointer through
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
    if (position === "sticky") return false; // the player can scroll the text out from below
    const isClear = (colours: string): boolean =>
      colours === "none" ||
      [...colours.matchAll(/(?:rgba\([^)]*, |\/ )([\d.]+)\)/g)].some(([, alpha]) => Number(alpha) < 0.5);
    // Images don't count: icons and the game's logo are transparent at their edges.
    const hides = !isClear(backgroundColor) || !isClear(backgroundImage) || element.matches("canvas");
    return hides && Number(opacity) > 0.5;
  };
  /** What covers the element at one place of its box. Transparent layers don't count, such as the one for touches. */
  const coverOf = (element: Element, { left, top, right, bottom }: Box, across = 0.5, down = 0.5): Element | null => {
    const [x, y] = [left + (right - left) * across, top + (bottom - top) * down];
    const pile = document.elementsFromPoint(x, y);
    const layer = element.closest(PASSING);
    /** Small buttons also react to presses beside their visible box. */
    const isSeen = (part: Element): boolean => {
      const box = part.getBoundingClientRect();
      return x >= box.left && x <= box.right && y >= box.top && y <= box.bottom && isPainted(part);
    };
    const above = pile.slice(0, Math.max(0, pile.indexOf(element)));
    return above.find((part) => !element.contains(part) && part.closest(PASSING) === layer && isSeen(part)) ?? null;
  };
  const name = (element: Element): string => `.${[...element.classList].join(".") || element.tagName.toLowerCase()}`;

  /** Places in a line of text near the corners of its small letters. */
  const CORNERS = [
    [0.1, 0.2],
    [0.9, 0.2],
    [0.1, 0.7],
    [0.9, 0.7],
  ] as const;
  const range = document.createRange();
  const reasonOf = (element: HTMLElement): string | null => {
    if (!element.checkVisibility({ opacityProperty: true, visibilityProperty: true })) {
      return element.closest(decided) ? null : "is hidden";
    }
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
      // Rows without room wrap into a hidden column.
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

  // A class that is hidden in one part for want of room may not exist in another part, where it would be hidden, too.
  const homes = new Map<string, string>();
  for (const element of stepsBack.flatMap((selector) => [...document.querySelectorAll(selector)])) {
    if (!element.parentElement!.checkVisibility()) continue;
    const home = element.parentElement!.classList[0]!;
    for (const word of element.classList) {
      if (!new RegExp(`\\.${word}(?![\\w-])`).test(stepsBack.join())) continue;
      const first = homes.get(word) ?? home;
      homes.set(word, first);
      if (first !== home) faults.add(`what hides .${word} in .${first} hides it in .${home}, too`);
    }
  }

  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const element = walker.currentNode.parentElement!;
    const text = walker.currentNode.textContent!.trim();
    if (!/[\p{L}\p{N}]/u.test(text) || element.closest("[hidden], option")) continue;
    range.selectNodeContents(walker.currentNode);
    const reason = reasonOf(element);
    if (reason) faults.add(`"${text.slice(0, 30)}" in ${name(element.parentElement!)} > ${name(element)} ${reason}`);
  }
  touchable.remove();
  return [...faults];
}
