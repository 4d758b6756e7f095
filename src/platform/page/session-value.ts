/**
 * Kept for this tab: reads with one argument, writes with two, forgets with null. Where the browser refuses storage, the
 * page's entry in the history keeps it over a reload as well.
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
  history.replaceState({ ...kept, [key]: value }, "");
  return value;
}
