import type { Pen } from "./map-shapes";

const SHARPEST = 2;

/** A sharp square canvas; everything is drawn in its logical pixels. */
export function createHiDpiCanvas(side: number): { canvas: HTMLCanvasElement; pen: Pen } {
  const canvas = document.createElement("canvas");
  const ratio = Math.min(SHARPEST, window.devicePixelRatio || 1);
  canvas.width = canvas.height = Math.round(side * ratio);
  const pen = canvas.getContext("2d")!;
  pen.scale(ratio, ratio);
  pen.imageSmoothingQuality = "high";
  return { canvas, pen };
}
