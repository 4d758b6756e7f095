/**
 * Cache busting: asset files never change their names, so caches would keep old content for ever. Therefore each
 * address gets the hash of the file's content. The build writes the list of hashes; without it, as in tests, addresses
 * don't change.
 */
import ASSET_MANIFEST from "./asset-manifest.txt?raw";

/**
 * The text has two kinds of lines: a folder ("/sfx/ambience"), then its files, each followed by a tab and its hash.
 */
export function parseAssetManifest(text: string): Map<string, string> {
  const hashes = new Map<string, string>();
  let folder = "/";
  for (const line of text.split("\n")) {
    if (line.startsWith("/")) {
      folder = line.endsWith("/") ? line : `${line}/`;
      continue;
    }
    const tab = line.indexOf("\t");
    if (tab > 0) hashes.set(folder + line.slice(0, tab), line.slice(tab + 1));
  }
  return hashes;
}

export function versionedUrl(url: string, hashes: ReadonlyMap<string, string>): string {
  if (hashes.size === 0 || !url.startsWith("/") || url.startsWith("//") || /[?#]/.test(url)) return url;
  const hash = hashes.get(url) ?? (url.includes("%") ? hashes.get(decoded(url)) : undefined);
  return hash === undefined ? url : `${url}?v=${hash}`;
}

function decoded(url: string): string {
  try {
    return decodeURIComponent(url);
  } catch {
    return "";
  }
}

let shipped: Map<string, string> | null = null;

function shippedFiles(): ReadonlyMap<string, string> {
  shipped ??= parseAssetManifest(ASSET_MANIFEST);
  return shipped;
}

/**
 * Adds the hash to an asset's address. The engine calls it for the files that it loads; call it for all others. Unknown
 * addresses don't change.
 */
export function assetUrl(url: string): string {
  return versionedUrl(url, shippedFiles());
}
