/** Texts that are written, but that nobody can see. Runs in the page. */

export function findUnseenTexts(leftOut: readonly string[]): string[] {
  const faults: string[] = [];
  const style = document.createElement("style");
  style.textContent = "#ui, #ui * { pointer-events: auto !important }";
  document.head.append(style);
  const walker = document.createTreeWalker(document.getElementById("ui")!, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  const why = (element: HTMLElement): string | null => {
    if (!element.checkVisibility()) return "is not displayed";
    if (!element.checkVisibility({ visibilityProperty: true })) return "is invisible";
    if (!element.checkVisibility({ opacityProperty: true })) return "is transparent";
    const boxes = [...range.getClientRects()].filter((b) => b.width > 1 && b.height > 1);
    if (boxes.length === 0) return "has no size";
    let clip = { left: 0, top: 0, right: innerWidth, bottom: innerHeight };
    let scroll = false;
    for (let holder: HTMLElement | null = element; holder && holder.id !== "ui"; holder = holder.parentElement) {
      const { overflowX, overflowY } = getComputedStyle(holder);
      if (overflowX === "visible" && overflowY === "visible") continue;
      if (/auto|scroll/.test(overflowX + overflowY)) {
        scroll = true;
      }
      const e = holder.getBoundingClientRect();
      clip = {
        left: Math.max(clip.left, e.left),
        top: Math.max(clip.top, e.top),
        right: Math.min(clip.right, e.right),
        bottom: Math.min(clip.bottom, e.bottom),
      };
    }
    const shown = boxes.filter(
      (b) =>
        Math.min(b.right, clip.right) - Math.max(b.left, clip.left) > 2 &&
        Math.min(b.bottom, clip.bottom) - Math.max(b.top, clip.top) > 2,
    );
    if (shown.length === 0) return scroll ? null : "is clipped away";
    const seen = shown.some((b) => {
      const x = (Math.max(b.left, clip.left) + Math.min(b.right, clip.right)) / 2;
      const y = (Math.max(b.top, clip.top) + Math.min(b.bottom, clip.bottom)) / 2;
      const top = document.elementFromPoint(x, y);
      return !top || element.contains(top) || top.contains(element);
    });
    if (seen) return null;
    const b = shown[0]!;
    const top = document.elementFromPoint(
      (Math.max(b.left, clip.left) + Math.min(b.right, clip.right)) / 2,
      (Math.max(b.top, clip.top) + Math.min(b.bottom, clip.bottom)) / 2,
    )!;
    return `is covered by .${top.className}`;
  };
  while (walker.nextNode()) {
    const element = walker.currentNode.parentElement!;
    const text = walker.currentNode.textContent!.trim();
    if (!/[\p{L}\p{N}]/u.test(text)) continue;
    if (element.closest(["[hidden]", "option", ...leftOut].join(","))) continue;
    range.selectNodeContents(walker.currentNode);
    const reason = why(element);
    const path: string[] = [];
    for (let e: HTMLElement | null = element; e && e.id !== "ui" && path.length < 3; e = e.parentElement)
      path.unshift(e.className ? `.${[...e.classList].join(".")}` : e.tagName);
    if (reason) faults.push(`"${text.slice(0, 30)}" ${path.join(" > ")} ${reason}`);
  }
  style.remove();
  return faults;
}
