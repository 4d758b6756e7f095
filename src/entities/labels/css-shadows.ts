/** Shadows of a style sheet, painted on a canvas. */

interface Shadow {
  color: string;
  x: number;
  y: number;
  blur: number;
  spread: number;
  inset: boolean;
}

/** Pixels: whatever throws a shadow is painted so far beside the canvas that only the shadow is seen. */
const ASIDE = 4000;

const known = new Map<string, readonly Shadow[]>();

/** `css`: as the browser computes `text-shadow` and `box-shadow`. The last one lies under the others. */
export function shadowsOf(css: string): readonly Shadow[] {
  let shadows = known.get(css);
  if (!shadows) {
    shadows = css === "none" ? [] : css.split(/,(?![^(]*\))/).map(readShadow);
    known.set(css, shadows);
  }
  return shadows;
}

function readShadow(css: string): Shadow {
  const [x = 0, y = 0, blur = 0, spread = 0] = (css.match(/-?[\d.]+px/g) ?? []).map(Number.parseFloat);
  const inset = css.includes("inset");
  return { color: css.replace(/-?[\d.]+px|inset/g, "").trim(), x, y, blur, spread, inset };
}

/** `paint` draws at `aside` pixels from where it belongs. The canvas does not scale shadows. */
export function castShadow(
  pen: CanvasRenderingContext2D,
  { color, x, y, blur }: Shadow,
  paint: (aside: number) => void,
): void {
  const scale = pen.getTransform().a;
  pen.save();
  pen.fillStyle = "#000"; // what is half transparent throws half a shadow
  pen.shadowColor = color;
  pen.shadowBlur = blur * scale;
  pen.shadowOffsetX = (x + ASIDE) * scale;
  pen.shadowOffsetY = y * scale;
  paint(-ASIDE);
  pen.restore();
}
