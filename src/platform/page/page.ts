/** The two elements of the start page, and its storage. */

export const uiRoot = document.getElementById("ui") as HTMLElement;
export const gameCanvas = document.getElementById("game") as HTMLCanvasElement;

/** Null if the browser blocks access to the storage. */
export function localStoreOrNull(): Storage | null {
  try {
    return localStorage;
  } catch {
    return null;
  }
}
