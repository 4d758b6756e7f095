/** The two elements of the start page, and its storage. */

export const uiRoot = document.getElementById("ui") as HTMLElement;
export const gameCanvas = document.getElementById("game") as HTMLCanvasElement;

/** Null when the browser refuses access. */
export function localStoreOrNull(): Storage | null {
  try {
    return localStorage;
  } catch {
    return null;
  }
}
