/**
 * The engine uploads images before they are decoded, which blocks the page meanwhile, and keeps a copy in memory. Here
 * they are decoded asynchronously, no larger than asked for, and freed once the GPU has them.
 * @engine Textures are missing, or memory grows, when this no longer fits.
 */
import { AbstractEngine } from "@babylonjs/core/Engines/abstractEngine";
import { assetUrl } from "#platform/asset-manifest";
import { fileTask } from "#platform/files/file-thread";
import { decodePicture, plainPicture } from "#platform/files/picture-decoding";

/** Loads textures in a worker, not on the main thread. Called once, by the entry point. */
export function loadTexturesInWorker(): void {
  const load = AbstractEngine._FileToolsLoadImage;
  AbstractEngine._FileToolsLoadImage = (input, onLoad, ...rest) => {
    const [onError, , , options, engine] = rest;
    if (typeof input !== "string" || !input.startsWith("/") || !engine?._features.forceBitmapOverHTMLImageElement) {
      return load(input, onLoad, ...rest);
    }
    const { imageOrientation } = options ?? {};
    fileTask("picture", assetUrl(input), { largest: engine.getCaps().maxTextureSize, imageOrientation }).then(
      (picture) => {
        onLoad(picture);
        picture.close();
      },
      (error) => onError(`${input}: ${error}`, error),
    );
    return null as unknown as HTMLImageElement; // with bitmaps, the engine ignores the result
  };
}

export function decodeTexturesAsync(engine: AbstractEngine): void {
  if (!canFlipImages()) return;
  const largest = engine.getCaps().maxTextureSize;
  engine._features.forceBitmapOverHTMLImageElement = true;
  engine.createImageBitmap = async (source, options) => {
    const { imageOrientation } = options ?? {};
    // Only pictures inside a model's file come here. A broken one is replaced, else the whole model would fail.
    const picture = await decodePicture(source as Blob, { largest, imageOrientation }).catch(plainPicture);
    setTimeout(() => picture.close()); // only after the callers have used it
    return picture;
  };
}

/** Tries it in WebGL, which takes a moment. */
export function canBeTexture(graphics: WebGL2RenderingContext, picture: ImageBitmap): boolean {
  const { TEXTURE_2D, RGBA, UNSIGNED_BYTE } = graphics;
  const bound = graphics.getParameter(graphics.TEXTURE_BINDING_2D) as WebGLTexture | null;
  const texture = graphics.createTexture();
  graphics.bindTexture(TEXTURE_2D, texture);
  graphics.texImage2D(TEXTURE_2D, 0, RGBA, RGBA, UNSIGNED_BYTE, picture);
  const error = graphics.getError();
  graphics.bindTexture(TEXTURE_2D, bound); // the engine assumes that it is still bound
  graphics.deleteTexture(texture);
  return error === graphics.NO_ERROR;
}

/** Older browsers ignore the options: all textures would be upside down there. */
function canFlipImages(): boolean {
  if (typeof createImageBitmap !== "function") return false;
  const read = new Set<string>();
  const options = new Proxy({}, { get: (_, option) => void read.add(String(option)) });
  createImageBitmap(new ImageData(1, 1), options).catch(() => {});
  return read.has("imageOrientation") && read.has("premultiplyAlpha");
}
