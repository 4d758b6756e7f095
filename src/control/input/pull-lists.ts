import { zoomOf } from "#platform/page/css-zoom";

/**
 * Scrolls for additional fingers, which browsers ignore: moves the innermost list that can scroll in this direction.
 */
export function pullLists(from: Element | null, dx: number, dy: number): void {
  for (let list = from; list && list !== document.body; list = list.parentElement) {
    const { overflowX, overflowY } = getComputedStyle(list);
    const { scrollLeft, scrollTop } = list;
    const zoom = zoomOf(list);
    if (overflowX === "auto") list.scrollLeft -= dx / zoom;
    if (overflowY === "auto") list.scrollTop -= dy / zoom;
    if (list.scrollLeft !== scrollLeft || list.scrollTop !== scrollTop) return;
  }
}
