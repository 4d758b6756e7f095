/** Wraps the shell's file store in promises: each request has an id, and the shell answers by an event with that id. */

import { onNative } from "#platform/native-bridge";
import type { AssetBatch, AssetScan, ZevraNativeBridge } from "#shared/protocol/shell-bridge";
import type { AssetBridge } from "./download-controller";

/** Null if the shell has no file store. */
export function makeAssetBridge(native: ZevraNativeBridge | null): AssetBridge | null {
  if (typeof native?.assetScan !== "function" || typeof native.assetFetch !== "function") return null;
  let lastId = 0;
  const scans = new Map<number, (scan: AssetScan | null) => void>();
  const removals = new Map<number, (freed: { files: number; bytes: number }) => void>();
  let onBatch: (batch: AssetBatch) => void = () => {};

  onNative((event) => {
    if (event.type === "assets") {
      onBatch(event);
    } else if (event.type === "assetScan") {
      scans.get(event.id)?.(event.scan);
      scans.delete(event.id);
    } else if (event.type === "assetRemoved") {
      removals.get(event.id)?.({ files: event.files, bytes: event.bytes });
      removals.delete(event.id);
    }
  });

  /** Older shells can't remove files: the result is then 0 files. */
  const removal = (operation: "assetRemove" | "assetClear", ask: (id: number) => void) =>
    new Promise<{ files: number; bytes: number }>((resolve) => {
      if (!native[operation]) {
        resolve({ files: 0, bytes: 0 });
        return;
      }
      const id = ++lastId;
      removals.set(id, resolve);
      ask(id);
    });

  return {
    scan: () =>
      new Promise((resolve, reject) => {
        const id = ++lastId;
        scans.set(id, (scan) => (scan ? resolve(scan) : reject(new Error("dosyalar okunamadı"))));
        native.assetScan?.(id);
      }),
    fetch: (path) => native.assetFetch?.(path),
    cancel: () => native.assetCancel?.(),
    remove: (hashes) => removal("assetRemove", (id) => native.assetRemove?.(id, JSON.stringify(hashes))),
    clear: () => removal("assetClear", (id) => native.assetClear?.(id)),
    onBatch(handler) {
      onBatch = handler;
    },
  };
}
