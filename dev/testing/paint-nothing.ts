import { vi } from "vitest";

/** Canvases take every stroke, and have no graphics card. */
export function paintNothing(): void {
  const pen: object = new Proxy({}, { get: () => () => pen, set: () => true });
  const contextOf = (kind: string) => (kind === "2d" ? pen : null) as never;
  vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockImplementation(contextOf);
}
