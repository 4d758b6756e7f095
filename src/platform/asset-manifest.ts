/**
 * Asset files keep their address for ever, so caches would keep their old content too. Each address
 * therefore carries the hash of the file's content. The build fills in the list of hashes; without
 * one, as in tests, every address stays as it is.
 */
import ASSET_MANIFEST from "./asset-manifest.txt?raw";

/**
 * Lines of two kinds: a folder ("/sfx/ambience"), and below it the files, each with a tab and its hash.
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

/** For every asset address; what the engine loads goes through it anyway. Unknown ones come back unchanged. */
export function assetUrl(url: string): string {
  return versionedUrl(url, shippedFiles());
}
