/** Where the player put the windows, kept across sessions in unscaled pixels. */

export interface WindowPosition {
  left: number;
  top: number;
}

export const POSITIONS_KEY = "mmo.win.pos.v1";

export function parseWindowPositions(text: string | null): Map<string, WindowPosition> {
  const positions = new Map<string, WindowPosition>();
  let stored: unknown = null;
  try {
    stored = JSON.parse(text ?? "null");
  } catch {
    return positions;
  }
  if (typeof stored !== "object" || stored === null || Array.isArray(stored)) return positions;
  for (const [key, value] of Object.entries(stored)) {
    const { left, top } = (value ?? {}) as Partial<Record<string, unknown>>;
    if (typeof left === "number" && typeof top === "number" && Number.isFinite(left) && Number.isFinite(top)) {
      positions.set(key, { left: Math.round(left), top: Math.round(top) });
    }
  }
  return positions;
}

export function loadWindowPositions(): Map<string, WindowPosition> {
  try {
    return parseWindowPositions(localStorage.getItem(POSITIONS_KEY));
  } catch {
    return new Map(); // no storage: every window opens at its own place
  }
}

export function saveWindowPositions(positions: ReadonlyMap<string, WindowPosition>): void {
  try {
    localStorage.setItem(POSITIONS_KEY, JSON.stringify(Object.fromEntries(positions)));
  } catch {
    // Without storage, the positions are lost when the page closes.
  }
}
