/** Which game files the app still has to fetch, and which it no longer needs. */

import type { AssetScan, DeviceStatus } from "#shared/protocol/shell-bridge";

export interface DownloadItem {
  path: string;
  hash: string;
  size: number;
}

export interface DownloadPlan {
  buildId: string;
  /** In the order of fetching. */
  items: DownloadItem[];
  missingBytes: number;
  haveBytes: number;
  haveFiles: number;
  /** Stored hashes that no file has any more. */
  stale: string[];
  staleBytes: number;
}

const FILE_HASH = /^[0-9a-f]{16}$/;
/** Pages of the web site beside the game, and what only the shell reads. */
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
    if (!isDownloadable(path) || planned.has(hash)) continue; // the same file under another name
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
  plan.items.sort((a, b) => isMusic(a) - isMusic(b)); // the game plays without music
  if (scan.trial || sizes.size === 0) return plan; // without a list nothing is known to be stale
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

/** Bytes that have to be freed first; 0 as well when the device does not tell its space. */
export function spaceShort(bytes: number, device: DeviceStatus): number {
  return device.freeBytes > 0 ? Math.max(0, bytes + device.minFreeBytes - device.freeBytes) : 0;
}

/** Pause after so many failures in succession. */
export function retryDelay(failures: number): number {
  return Math.min(60_000, 2000 * 2 ** Math.max(0, failures - 1));
}
