/**
 * Asset files that were fetched before anybody asked for them. Whoever needs one takes it from here: asked for again, even
 * a file that the browser has kept costs a slow phone as much as reading it.
 */
import { assetUrl } from "./asset-manifest";

const fetched = new Map<string, Promise<ArrayBuffer | null>>();
/** Also those that somebody has loaded by himself meanwhile. */
const asked = new Set<string>();

/** By its path; does nothing for a file that was asked for already. Never fails. */
export async function fetchAhead(path: string): Promise<void> {
  if (asked.has(path)) return;
  asked.add(path);
  const options = { priority: "low" } as RequestInit;
  const file = fetch(assetUrl(path), options)
    .then((response) => (response.ok ? response.arrayBuffer() : null))
    .catch(() => null);
  fetched.set(path, file);
  await file;
}

/** Each file once. Null when it was not fetched ahead, or has not come. */
export function takeFetched(path: string): Promise<ArrayBuffer | null> | null {
  asked.add(path);
  const file = fetched.get(path) ?? null;
  fetched.delete(path);
  return file;
}

/** What nobody has wanted by now. */
export function dropFetched(): void {
  fetched.clear();
}
