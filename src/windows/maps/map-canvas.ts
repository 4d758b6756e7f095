import type { Pen } from "./map-shapes";

const SHARPEST = 2;

/** A sharp square canvas; everything is drawn in its logical pixels. */
export function createHiDpiCanvas(side: number): { canvas: HTMLCanvasElement; pen: Pen } {
  const canvas = document.createElement("canvas");
  const pen = canvas.getContext("2d")!;
  stretchCanvas(pen, side);
  return { canvas, pen };
}

/** Sets the size, which also clears the canvas. With size 0 it uses no memory. */
export function stretchCanvas(pen: Pen, side: number): void {
  const ratio = Math.min(SHARPEST, window.devicePixelRatio || 1);
  pen.canvas.width = pen.canvas.height = Math.round(side * ratio);
  pen.scale(ratio, ratio);
  pen.imageSmoothingQuality = "high";
}
