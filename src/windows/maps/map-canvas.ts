/** A sharp square canvas; everything is drawn in its logical pixels. */
import type { Pen } from "./map-shapes";

const SHARPEST = 2;

export function mapCanvas(side: number): { canvas: HTMLCanvasElement; pen: Pen } {
  const canvas = document.createElement("canvas");
  const ratio = Math.min(SHARPEST, window.devicePixelRatio || 1);
  canvas.width = canvas.height = Math.round(side * ratio);
  const pen = canvas.getContext("2d")!;
  pen.scale(ratio, ratio);
  pen.imageSmoothingQuality = "high";
  return { canvas, pen };
}

/** The picture of a map; null until it has loaded, and for good when it is missing. */
export function loadMapPicture(url: string): () => HTMLImageElement | null {
  const image = new Image();
  image.decoding = "async";
  image.src = url;
  return () => (image.complete && image.naturalWidth > 0 ? image : null);
}
