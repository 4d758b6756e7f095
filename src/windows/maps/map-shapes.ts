/** The pen for both maps: badges, dots, arrows and outlined words. Sizes in pixels. */
export const MAP_FONT = '"Cinzel", "Times New Roman", serif';
export const MAP_GOLD_LIGHT = "#f3dc9c";
export const MAP_GOLD = "#c99d4e";
const MAP_GOLD_DARK = "#5e4318";

export type Pen = CanvasRenderingContext2D;

export function disc(pen: Pen, x: number, y: number, r: number, fill: string | CanvasGradient): void {
  pen.beginPath();
  pen.arc(x, y, r, 0, 2 * Math.PI);
  pen.fillStyle = fill;
  pen.fill();
}

export function circle(pen: Pen, x: number, y: number, r: number, stroke: string, width: number): void {
  pen.beginPath();
  pen.arc(x, y, r, 0, 2 * Math.PI);
  pen.strokeStyle = stroke;
  pen.lineWidth = width;
  pen.stroke();
}

/** Points around the middle, as a flat list of x and y: the minimap is drawn all the time. */
export type Outline = readonly number[];

const DIAMOND: Outline = [0, -1, 1, 0, 0, 1, -1, 0];
const ARROW: Outline = [8, 0, -5, 5.5, -2, 0, -5, -5.5];
const NORTH: Outline = [0, -1, 0.2, 0, -0.2, 0];
const OTHER_QUARTER: Outline = [0, -0.8, 0.2, 0, -0.2, 0];

export function polygon(pen: Pen, x: number, y: number, outline: Outline, size = 1): void {
  pen.beginPath();
  for (let i = 0; i < outline.length; i += 2) pen.lineTo(x + size * outline[i]!, y + size * outline[i + 1]!);
  pen.closePath();
}

export function drawMarkerBadge(pen: Pen, x: number, y: number, r: number): void {
  disc(pen, x, y, r + 1.2, "#000");
  const metal = pen.createLinearGradient(x, y - r, x, y + r);
  metal.addColorStop(0, MAP_GOLD_LIGHT);
  metal.addColorStop(0.5, MAP_GOLD);
  metal.addColorStop(1, MAP_GOLD_DARK);
  disc(pen, x, y, r, metal);
  disc(pen, x, y, 0.78 * r, "#17130f");
}

export function drawQuestMark(
  pen: Pen,
  x: number,
  y: number,
  r: number,
  state: "available" | "ready" | "locked",
): void {
  drawMarkerBadge(pen, x, y, r);
  pen.font = `bold ${Math.round(1.5 * r)}px ${MAP_FONT}`;
  pen.textAlign = "center";
  pen.textBaseline = "middle";
  pen.fillStyle = state === "locked" ? "#9a9a9a" : "#ffd23f";
  pen.fillText(state === "ready" ? "?" : "!", x, y + 0.5);
}

export function drawDot(pen: Pen, x: number, y: number, r: number, fill: string, outline?: string): void {
  disc(pen, x, y, r + 0.9, "rgba(0, 0, 0, 0.85)");
  disc(pen, x, y, r, fill);
  if (outline) circle(pen, x, y, r, outline, 0.9);
}

export function drawDiamond(pen: Pen, x: number, y: number, r: number, fill: string, outline?: string): void {
  polygon(pen, x, y, DIAMOND, r);
  pen.fillStyle = fill;
  pen.fill();
  if (!outline) return;
  pen.strokeStyle = outline;
  pen.lineWidth = 1.2;
  pen.stroke();
}

/** Uses the pen's current font and alignment. */
export function drawOutlinedText(pen: Pen, text: string, x: number, y: number, color: string): void {
  pen.lineJoin = "round";
  pen.lineWidth = 4;
  pen.strokeStyle = "rgba(8, 6, 4, 0.85)";
  pen.strokeText(text, x, y);
  pen.fillStyle = color;
  pen.fillText(text, x, y);
}

/** At facing 0 it points east. */
export function drawPlayerArrow(pen: Pen, x: number, y: number, facing: number, scale: number, shadow: boolean): void {
  pen.save();
  pen.translate(x, y);
  pen.rotate(-facing);
  pen.scale(scale, scale);
  if (shadow) {
    pen.shadowColor = "rgba(0, 0, 0, 0.8)";
    pen.shadowBlur = 6;
  }
  polygon(pen, 0, 0, ARROW);
  const shine = pen.createLinearGradient(-5, 0, 8, 0);
  shine.addColorStop(0, "#e9c77c");
  shine.addColorStop(1, "#fffaf0");
  pen.fillStyle = shine;
  pen.fill();
  pen.shadowBlur = 0;
  pen.strokeStyle = "#1a1208";
  pen.lineWidth = 1.3;
  pen.stroke();
  pen.restore();
}

export function drawCompass(pen: Pen, x: number, y: number, r: number): void {
  disc(pen, x, y, 0.62 * r, "rgba(14, 11, 8, 0.55)");
  circle(pen, x, y, 0.62 * r, MAP_GOLD, 1);
  for (let quarter = 0; quarter < 4; quarter++) {
    pen.save();
    pen.translate(x, y);
    pen.rotate((quarter * Math.PI) / 2);
    polygon(pen, 0, 0, quarter === 0 ? NORTH : OTHER_QUARTER, r);
    pen.fillStyle = quarter === 0 ? MAP_GOLD_LIGHT : "rgba(201, 157, 78, 0.75)";
    pen.fill();
    pen.strokeStyle = "rgba(0, 0, 0, 0.8)";
    pen.lineWidth = 0.8;
    pen.stroke();
    pen.restore();
  }
  pen.font = `bold 11px ${MAP_FONT}`;
  pen.textAlign = "center";
  pen.textBaseline = "bottom";
  drawOutlinedText(pen, "K", x, y - r - 1, MAP_GOLD_LIGHT);
}
