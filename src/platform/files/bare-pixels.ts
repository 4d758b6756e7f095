/** Pictures as bare bytes: browsers look at every pixel of any other picture again when it goes to the GPU. */

export interface BarePixels {
  width: number;
  height: number;
  /** Red, green, blue, opacity. */
  bytes: Uint8Array<ArrayBuffer>;
}

export type Picture = ImageBitmap | BarePixels;

type Canvas = OffscreenCanvasRenderingContext2D;

/** Null on a page, which would lose more time by it than it wins, and where canvases don't tell what is on them. */
let canvas: Canvas | null | undefined;

/** Gives transparent ones back as they are: a canvas forgets the colours of what nobody sees, and mipmaps mix them in. */
export function barePixels(picture: ImageBitmap): Picture {
  if (canvas === undefined) canvas = readableCanvas();
  if (!canvas) return picture;
  const { width, height } = picture;
  canvas.canvas.width = width;
  canvas.canvas.height = height;
  canvas.drawImage(picture, 0, 0);
  const { data } = canvas.getImageData(0, 0, width, height);
  canvas.canvas.width = 0;
  for (let i = 3; i < data.length; i += 4) if (data[i] !== 255) return picture;
  picture.close();
  return { width, height, bytes: new Uint8Array(data.buffer) };
}

function readableCanvas(): Canvas | null {
  if (typeof document !== "undefined" || typeof OffscreenCanvas !== "function") return null;
  const context = new OffscreenCanvas(8, 1).getContext("2d", { willReadFrequently: true });
  if (!context) return null;
  const shades = [0, 30, 70, 100, 140, 180, 220, 250];
  shades.forEach((shade, x) => {
    context.fillStyle = `rgb(${shade} ${250 - shade} ${shade})`;
    context.fillRect(x, 0, 1, 1);
  });
  const { data } = context.getImageData(0, 0, 8, 1);
  const isTrue = shades.every((shade, x) => data[4 * x] === shade && data[4 * x + 1] === 250 - shade);
  return isTrue ? context : null;
}

/** Both would keep their memory until the browser tidies up. */
export function freePicture(picture: Picture): void {
  if ("close" in picture) picture.close();
  else (picture.bytes.buffer as { transfer?(length: number): void }).transfer?.(0);
}
