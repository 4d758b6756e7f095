/**
 * A value that survives reloads of this tab. With one argument it is read, with two it is written, and null removes it.
 * If the browser blocks `sessionStorage`, the value is kept in the page's history state, which also survives a reload.
 */
export function sessionValue(key: string, value?: string | null): string | null {
  try {
    if (value === undefined) return sessionStorage.getItem(key);
    if (value === null) sessionStorage.removeItem(key);
    else sessionStorage.setItem(key, value);
    return value;
  } catch {
    return historyValue(key, value);
  }
}

function historyValue(key: string, value?: string | null): string | null {
  const kept = (globalThis.history?.state ?? {}) as Record<string, string | null>;
  if (value === undefined) return kept[key] ?? null;
  globalThis.history?.replaceState({ ...kept, [key]: value }, "");
  return value;
}
