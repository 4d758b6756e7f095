import type { RenderProfile } from "#platform/settings/device-profile";

export const GRAPHICS = { antialias: true, stencil: true, powerPreference: "high-performance" } as const;

/**
 * Creates the WebGL context of a canvas, which the engine then reuses. That blocks the page for up to 100 ms, so it is
 * done early, before the player types.
 */
export function openGraphics(canvas: HTMLCanvasElement, { maxPixelRatio }: RenderProfile): void {
  // Sets the size first: resizing a canvas that already has a context would block again.
  const ratio = Math.min(maxPixelRatio ?? Number.POSITIVE_INFINITY, devicePixelRatio);
  const width = Math.floor(canvas.clientWidth * ratio);
  const height = Math.floor(canvas.clientHeight * ratio);
  if (canvas.width !== width) canvas.width = width;
  if (canvas.height !== height) canvas.height = height;
  canvas.getContext("webgl2", GRAPHICS);
}
