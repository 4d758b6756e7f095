/**
 * The bridge to the Android shell around the page. It is looked up once. Code that runs only inside the app checks
 * `IN_NATIVE_SHELL`.
 */

import type { Insets, ShellEvent, ShellInfo, ZevraNativeBridge } from "#shared/protocol/shell-bridge";

/** The app's server if the shell doesn't name one. */
export const DEFAULT_SERVER_ADDRESS: string = import.meta.env.VITE_SERVER_ADDRESS || "https://zevra.example";

export const nativeBridge = probeBridge();
export const IN_NATIVE_SHELL = nativeBridge !== null;

function probeBridge(): ZevraNativeBridge | null {
  try {
    const { ZevraNative } = globalThis as { ZevraNative?: ZevraNativeBridge };
    return typeof ZevraNative?.info === "function" ? ZevraNative : null;
  } catch {
    return null;
  }
}

/** Asks the shell on every call. Null outside the shell, or if its answer can't be parsed. */
export function readShellInfo(): ShellInfo | null {
  if (!nativeBridge) return null;
  try {
    const info: unknown = JSON.parse(nativeBridge.info());
    if (typeof info !== "object" || info === null || Array.isArray(info)) return null;
    return parseShellInfo(info as Record<string, unknown>);
  } catch {
    return null;
  }
}

export function parseShellInfo(info: Record<string, unknown>): ShellInfo {
  const text = (value: unknown) => (value === undefined || value === null ? "" : String(value));
  // Without a slash at the end: paths that begin with "/" are appended.
  const address = (value: unknown) => text(value).replace(/\/+$/, "");
  const server = address(info.server) || DEFAULT_SERVER_ADDRESS;
  return {
    shell: Math.trunc(Number(info.shell)) || 1,
    version: text(info.version),
    buildId: text(info.buildId),
    bundledBuildId: text(info.bundledBuildId),
    failed: Array.isArray(info.failed) ? info.failed.map(String) : [],
    server,
    updateBase: address(info.updateBase) || server,
    debug: Boolean(info.debug),
    insets: { top: 0, right: 0, bottom: 0, left: 0, ...(info.insets as Partial<Insets> | undefined) },
  };
}

const listeners = new Set<(event: ShellEvent) => void>();

/** Listens to all events of the shell. Returns a function that removes the listener. */
export function onNative(listener: (event: ShellEvent) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** The shell calls this function by its global name `__zevraEvent`. */
export function dispatchNativeEvent(json: string): void {
  let event: ShellEvent;
  try {
    event = JSON.parse(json);
  } catch {
    return;
  }
  for (const listener of [...listeners]) listener(event);
}
