/** Finds out which game files the app still has to download, and which it no longer needs. */

import type { AssetScan, DeviceStatus } from "#shared/protocol/shell-bridge";

export interface DownloadItem {
  path: string;
  hash: string;
  size: number;
}

export interface DownloadPlan {
  buildId: string;
  /** In the order in which they are downloaded. */
  items: DownloadItem[];
  missingBytes: number;
  haveBytes: number;
  haveFiles: number;
  /** Hashes of stored files that the current build no longer uses. */
  stale: string[];
  staleBytes: number;
}

const FILE_HASH = /^[0-9a-f]{16}$/;
/** Files that the game doesn't use: other pages of the web site, and a list that only the shell reads. */
const NEVER_DOWNLOADED =
  /^(asset-versions\.json|(portal|yonetim)\.html|portal\/.*|assets\/(portal|yonetim)-[^/]*\.(js|css))$/;

export function isDownloadable(path: string): boolean {
  return !NEVER_DOWNLOADED.test(path);
}

export function planDownloads(scan: AssetScan): DownloadPlan {
  const plan: DownloadPlan = {
    buildId: scan.buildId,
    items: [],
    missingBytes: 0,
    haveBytes: 0,
    haveFiles: 0,
    stale: [],
    staleBytes: 0,
  };
  const stored = new Map(Object.entries(scan.stored));
  const sizes = new Map<string, number>();
  const planned = new Set<string>();
  for (const [path, [size, hash]] of Object.entries(scan.files)) {
    sizes.set(hash, size);
    if (!isDownloadable(path) || planned.has(hash)) continue; // the same content may have several names
    planned.add(hash);
    if (stored.get(hash) === size) {
      plan.haveBytes += size;
      plan.haveFiles += 1;
    } else {
      plan.items.push({ path, hash, size });
      plan.missingBytes += size;
    }
  }
  const isMusic = (item: DownloadItem) => Number(item.path.startsWith("music/"));
  plan.items.sort((a, b) => isMusic(a) - isMusic(b)); // music comes last: the game works without it
  if (scan.trial || sizes.size === 0) return plan; // without a list of files, nobody knows which are stale
  for (const [hash, size] of stored) {
    if (!FILE_HASH.test(hash) || sizes.get(hash) === size) continue;
    plan.stale.push(hash);
    plan.staleBytes += size;
  }
  return plan;
}

export function onMobileData(device: DeviceStatus): boolean {
  return device.net === "cell" || device.metered;
}

/** Bytes of free space that are missing; 0 if there is enough, or if the device doesn't report its free space. */
export function spaceShort(bytes: number, device: DeviceStatus): number {
  return device.freeBytes > 0 ? Math.max(0, bytes + device.minFreeBytes - device.freeBytes) : 0;
}

/** Exponential backoff: the pause in ms after this many failures in a row. */
export function retryDelay(failures: number): number {
  return Math.min(60_000, 2000 * 2 ** Math.max(0, failures - 1));
}
