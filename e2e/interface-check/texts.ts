/** Finds texts that overlap, and fields too narrow for what they may hold. These functions run in the page. */

/** Texts that lie on other texts: of the same window, of the same part of the display, and of parts side by side. */
export function findCrossedTexts(): string[] {
  const { opened, shownPart, overlap } = window.touches;
  /** The nearest parent that may cover other texts: an opened window, a message or a sticky header. */
  const layerOf = (element: Element | null): Element | null => {
    const isAbove =
      !element || element.matches(`${opened}, .tooltip, .notice`) || getComputedStyle(element).position === "sticky";
    return isAbove ? element : layerOf(element.parentElement);
  };
  /** Share of a line's height that is empty above its small letters, and again below them. */
  const AIR = 0.28;
  const range = document.createRange();
  const lines: { text: string; node: Node; layer: Element | null; box: ReturnType<typeof shownPart> }[] = [];
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const node = walker.currentNode;
    const element = node.parentElement!;
    const text = node.textContent!.trim().slice(0, 24);
    if (!/[\p{L}\p{N}]/u.test(text) || element.closest("option, .labels")) continue;
    if (!element.checkVisibility({ opacityProperty: true, visibilityProperty: true })) continue;
    range.selectNodeContents(node);
    for (const { left, right, top, bottom, height } of range.getClientRects()) {
      const box = shownPart({ left, right, top: top + AIR * height, bottom: bottom - AIR * height }, element);
      if (box.right - box.left > 2 && box.bottom - box.top > 2) {
        lines.push({ text, node, layer: layerOf(element), box });
      }
    }
  }
  const faults = new Set<string>();
  for (const [index, a] of lines.entries()) {
    for (const b of lines.slice(index + 1)) {
      if (a.node !== b.node && a.layer === b.layer && overlap(a.box, b.box) > 1) {
        faults.add(`"${a.text}" and "${b.text}" lie on each other`);
      }
    }
  }
  return [...faults];
}

/** Fields that cut off the highest price. */
export function findNarrowFields(): string[] {
  const HIGHEST_PRICE = "999.999.999";
  const fields = document.querySelectorAll<HTMLInputElement>("body input[inputmode=numeric]");
  return [...fields].flatMap((field) => {
    if (!field.checkVisibility() || field.maxLength < HIGHEST_PRICE.length) return [];
    const { value } = field;
    field.value = HIGHEST_PRICE;
    const excess = field.scrollWidth - field.clientWidth; // 1 px is rounding, when the interface is zoomed
    field.value = value;
    const name = field.placeholder || field.ariaLabel || field.className;
    return excess > 1 ? [`the field "${name}" is ${excess} px too narrow for ${HIGHEST_PRICE}`] : [];
  });
}
