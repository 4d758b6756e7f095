/**
 * Paints an HTML element onto a canvas as the browser would show it: reads the computed styles of its texts and boxes,
 * and the positions from the page's layout.
 */

import { paintBox } from "./box-painter";
import { castShadow, shadowsOf } from "./css-shadows";

/** Style of a `::before` element, which stands in front of a text. */
type Lead = CSSStyleDeclaration | null;

/** The pen uses page coordinates. `again` is called when an image has loaded, and the label has to be painted again. */
export function paintLabel(
  pen: CanvasRenderingContext2D,
  element: HTMLElement,
  again: () => void,
  outer: Lead = null,
): void {
  const style = getComputedStyle(element);
  if (style.display === "none") return;
  const before = getComputedStyle(element, "::before");
  let lead: Lead = before.content === "none" || before.content === "" ? outer : before;
  pen.save();
  paintBox(pen, style, element.getBoundingClientRect(), again);
  for (const child of element.childNodes) {
    if (child instanceof Text) paintText(pen, child, style, lead, again);
    else if (child instanceof HTMLElement) paintLabel(pen, child, again, lead);
    lead = null;
  }
  pen.restore();
}

function paintText(
  pen: CanvasRenderingContext2D,
  node: Text,
  style: CSSStyleDeclaration,
  lead: Lead,
  again: () => void,
): void {
  const range = document.createRange();
  range.selectNodeContents(node);
  const { left, top } = range.getBoundingClientRect();
  useFont(pen, style);
  const baseline = top + Math.round(pen.measureText("").fontBoundingBoxAscent);
  write(pen, node.data.replace(/\s+/g, " "), left, baseline, style);
  if (lead) paintLead(pen, lead, left, baseline, again);
}

/** The position of a `::before` element can't be read, but it ends where the text begins. */
function paintLead(
  pen: CanvasRenderingContext2D,
  lead: CSSStyleDeclaration,
  end: number,
  baseline: number,
  again: () => void,
): void {
  const text = lead.content.slice(1, -1);
  if (text) {
    useFont(pen, lead);
    write(pen, text, end - pen.measureText(text).width, baseline, lead);
    return;
  }
  const width = Number.parseFloat(lead.width);
  const height = Number.parseFloat(lead.height);
  const gap = Number.parseFloat(lead.marginRight);
  const bottom = baseline - Number.parseFloat(lead.verticalAlign);
  pen.save();
  paintBox(pen, lead, new DOMRect(end - gap - width, bottom - height, width, height), again);
  pen.restore();
}

function useFont(
  pen: CanvasRenderingContext2D,
  { fontWeight, fontSize, fontFamily, letterSpacing }: CSSStyleDeclaration,
): void {
  pen.font = `${fontWeight} ${fontSize} ${fontFamily}`;
  pen.letterSpacing = letterSpacing === "normal" ? "0px" : letterSpacing;
}

function write(pen: CanvasRenderingContext2D, text: string, x: number, y: number, style: CSSStyleDeclaration): void {
  for (const shadow of shadowsOf(style.textShadow).toReversed())
    castShadow(pen, shadow, (aside) => pen.fillText(text, x + aside, y));
  pen.fillStyle = style.color;
  pen.fillText(text, x, y);
}
