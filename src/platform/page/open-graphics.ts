import type { RenderProfile } from "#platform/settings/device-profile";

export const GRAPHICS = { antialias: true, stencil: true, powerPreference: "high-performance" } as const;

/**
 * Asks for the graphics of a canvas. The page waits for them, up to 100 ms, so the first call comes before anybody types;
 * the engine then finds them there.
 */
export function openGraphics(canvas: HTMLCanvasElement, { maxPixelRatio }: RenderProfile): void {
  // First: a canvas that has graphics waits for them whenever it changes its size.
  const ratio = Math.min(maxPixelRatio ?? Number.POSITIVE_INFINITY, devicePixelRatio);
  const width = Math.floor(canvas.clientWidth * ratio);
  const height = Math.floor(canvas.clientHeight * ratio);
  if (canvas.width !== width) canvas.width = width;
  if (canvas.height !== height) canvas.height = height;
  canvas.getContext("webgl2", GRAPHICS);
}
