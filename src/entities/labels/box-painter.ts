/** Paints the CSS box of an element onto a canvas: shadows, background, border and outline. */
import { castShadow, shadowsOf } from "./css-shadows";

/** Larger than any label, pixels. */
const WIDE = 1000;

const images = new Map<string, HTMLImageElement>();

/**
 * If the style hides overflow, the pen stays clipped to the box afterwards. `again` is called when an image has
 * finished loading, so that the label has to be painted again.
 */
export function paintBox(
  pen: CanvasRenderingContext2D,
  style: CSSStyleDeclaration,
  box: DOMRect,
  again: () => void,
): void {
  if (box.width === 0 || box.height === 0) return;
  const shadows = shadowsOf(style.boxShadow).toReversed();
  const border = Number.parseFloat(style.borderTopWidth) || 0;
  const whole = outline(style, box, 0);

  for (const shadow of shadows) {
    if (shadow.inset) continue;
    pen.save();
    pen.clip(allBut(whole), "evenodd");
    castShadow(pen, shadow, (aside) => pen.fill(outline(style, box, shadow.spread, aside)));
    pen.restore();
  }
  pen.fillStyle = style.backgroundColor;
  pen.fill(whole);
  const [, address] = /^url\("(.+)"\)$/.exec(style.backgroundImage) ?? [];
  if (address) paintImage(pen, imageAt(address), style, box, again);
  else if (style.backgroundImage !== "none") {
    pen.fillStyle = gradient(pen, style.backgroundImage, box);
    pen.fill(whole);
  }
  for (const shadow of shadows) {
    if (!shadow.inset) continue;
    pen.save();
    pen.clip(outline(style, box, -border));
    castShadow(pen, shadow, (aside) =>
      pen.fill(allBut(outline(style, box, -border - shadow.spread, aside), aside), "evenodd"),
    );
    pen.restore();
  }
  if (border > 0) {
    pen.strokeStyle = style.borderTopColor;
    pen.lineWidth = border;
    pen.stroke(outline(style, box, -border / 2));
  }
  if (style.outlineStyle === "dashed") paintDashes(pen, style, box);
  if (style.overflowX === "hidden") pen.clip(whole);
}

/** `grown`: enlarges the path by this many pixels on each side. */
function outline(style: CSSStyleDeclaration, { x, y, width, height }: DOMRect, grown: number, aside = 0): Path2D {
  const corners = [
    style.borderTopLeftRadius,
    style.borderTopRightRadius,
    style.borderBottomRightRadius,
    style.borderBottomLeftRadius,
  ].map((css) => {
    const [across = "0", down = across] = css.split(" ");
    return { x: radius(across, width, grown), y: radius(down, height, grown) };
  });
  const path = new Path2D();
  path.roundRect(x - grown + aside, y - grown, width + 2 * grown, height + 2 * grown, corners);
  return path;
}

function radius(css: string, side: number, grown: number): number {
  const pixels = css.endsWith("%") ? (Number.parseFloat(css) / 100) * side : Number.parseFloat(css);
  return pixels > 0 ? Math.max(0, pixels + grown) : 0;
}

/** Everything outside the path. Fill it with the rule "evenodd". */
function allBut(path: Path2D, aside = 0): Path2D {
  const rest = new Path2D(path);
  rest.rect(-WIDE + aside, -WIDE, 3 * WIDE, 3 * WIDE);
  return rest;
}

function paintImage(
  pen: CanvasRenderingContext2D,
  image: HTMLImageElement,
  { backgroundPosition, backgroundSize }: CSSStyleDeclaration,
  { x, y, width, height }: DOMRect,
  again: () => void,
): void {
  if (!image.complete) image.addEventListener("load", again, { once: true });
  else if (image.naturalWidth > 0) {
    const [left = 0, top = 0] = backgroundPosition.split(" ").map(Number.parseFloat);
    const [fullWidth = 1] = backgroundSize.split(" ").map(Number.parseFloat);
    const scale = image.naturalWidth / fullWidth;
    pen.drawImage(image, -left * scale, -top * scale, width * scale, height * scale, x, y, width, height);
  }
}

function imageAt(address: string): HTMLImageElement {
  let image = images.get(address);
  if (!image) {
    image = new Image();
    image.src = address;
    images.set(address, image);
  }
  return image;
}

/** Converts a CSS gradient: linear from top to bottom, or radial around a point that is given in percent. */
function gradient(pen: CanvasRenderingContext2D, css: string, { x, y, width, height }: DOMRect): CanvasGradient {
  const [, across, down] = /at ([\d.]+)% ([\d.]+)%/.exec(css) ?? [];
  let colors = pen.createLinearGradient(x, y, x, y + height);
  if (across && down) {
    const [left, top] = [(Number(across) / 100) * width, (Number(down) / 100) * height];
    const reach = Math.hypot(Math.max(left, width - left), Math.max(top, height - top));
    colors = pen.createRadialGradient(x + left, y + top, 0, x + left, y + top, reach);
  }
  const stops = [...css.matchAll(/(rgba?\([^)]*\))(?: ([\d.]+)%)?/g)];
  for (const [i, [, color = "", share]] of stops.entries())
    colors.addColorStop(share ? Number(share) / 100 : i / Math.max(1, stops.length - 1), color);
  return colors;
}

function paintDashes(
  pen: CanvasRenderingContext2D,
  style: CSSStyleDeclaration,
  { x, y, width, height }: DOMRect,
): void {
  const line = Number.parseFloat(style.outlineWidth);
  const out = Number.parseFloat(style.outlineOffset) + line / 2;
  pen.save();
  pen.strokeStyle = style.outlineColor;
  pen.lineWidth = line;
  pen.setLineDash([2 * line, 2 * line]);
  pen.strokeRect(x - out, y - out, width + 2 * out, height + 2 * out);
  pen.restore();
}
