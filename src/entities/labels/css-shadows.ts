/** Paints CSS shadows onto a canvas. */

interface Shadow {
  color: string;
  x: number;
  y: number;
  blur: number;
  spread: number;
  inset: boolean;
}

/** The shape that casts a shadow is painted this many pixels beside the canvas, so that only its shadow is visible. */
const ASIDE = 4000;

const known = new Map<string, readonly Shadow[]>();

/** `css`: the computed value of `text-shadow` or `box-shadow`. The last shadow lies below the others. */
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

/**
 * `paint` has to draw the shape `aside` pixels away from its place. Offset and blur are scaled here, because the canvas
 * doesn't scale shadows.
 */
export function castShadow(
  pen: CanvasRenderingContext2D,
  { color, x, y, blur }: Shadow,
  paint: (aside: number) => void,
): void {
  const scale = pen.getTransform().a;
  pen.save();
  pen.fillStyle = "#000"; // opaque, because a transparent shape would cast a weaker shadow
  pen.shadowColor = color;
  pen.shadowBlur = blur * scale;
  pen.shadowOffsetX = (x + ASIDE) * scale;
  pen.shadowOffsetY = y * scale;
  paint(-ASIDE);
  pen.restore();
}
