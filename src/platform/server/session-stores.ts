/**
 * Stores that keep the player signed in: over reloads of a tab and, if the player chose "remember me", on the device.
 */

import { localStoreOrNull } from "#platform/page/page";
import { sessionValue } from "#platform/page/session-value";
import type { ZevraSessionBridge } from "#shared/protocol/shell-bridge";

/** Returns the value and removes it. */
function takeValue(key: string): string | null {
  const value = sessionValue(key);
  removeValue(key);
  return value;
}

function removeValue(key: string): void {
  sessionValue(key, null);
}

/** The session's token. Survives reloads, but not closing the tab. */
export const sessionTokenStore = {
  get: (): string | null => sessionValue("mmo_token") || null,
  set(token: string): void {
    sessionValue("mmo_token", token);
  },
  clear: (): void => removeValue("mmo_token"),
};

/** Name of the next map, kept over the reload that changes the map. */
export const teleportTargetStore = {
  set(mapName: string): void {
    sessionValue("mmo_teleport", mapName);
  },
  take: (): string | null => takeValue("mmo_teleport"),
};

/** Messages about requests that stayed unanswered, shown after the reload. One sentence per line. */
export const unansweredStore = {
  set(sentences: readonly string[]): void {
    sessionValue("mmo_unanswered", sentences.join("\n") || null);
  },
  take: (): string[] => takeValue("mmo_unanswered")?.split("\n") ?? [],
};

export const returnScreenStore = {
  set(screen: "characters"): void {
    sessionValue("mmo_screen", screen);
  },
  take: (): "characters" | null => (takeValue("mmo_screen") === "characters" ? "characters" : null),
};

/**
 * Id of the map that was last entered on this device: it is prepared first, since the player will probably return
 * there.
 */
export const lastMapStore = {
  get: (): string | null => withLocalStorage((storage) => storage.getItem("mmo_map")),
  set(mapId: string): void {
    withLocalStorage((storage) => storage.setItem("mmo_map", mapId));
  },
};

const DEVICE_KEY = "mmo_device";
const DEVICE_TOKEN = /^[0-9a-f]{64}$/;

export interface DeviceStore {
  get(): string | null;
  set(token: string): void;
  clear(): void;
}

/**
 * The token of the remembered device. Inside the app, the shell stores it, because Android may clear the page's
 * storage. A token in the page's storage wins: it is only there if the shell failed to store it, so it is the newer
 * one.
 */
export const deviceSessionStore: DeviceStore = {
  get() {
    const local = withLocalStorage((storage) => storage.getItem(DEVICE_KEY));
    if (isDeviceToken(local)) return local;
    const kept = askShell((shell) => shell.get());
    return isDeviceToken(kept) ? kept : null;
  },
  set(token) {
    if (!isDeviceToken(token)) return;
    const stored = askShell((shell) => shell.set(token)) === true;
    withLocalStorage((storage) => (stored ? storage.removeItem(DEVICE_KEY) : storage.setItem(DEVICE_KEY, token)));
  },
  clear() {
    askShell((shell) => shell.clear());
    withLocalStorage((storage) => storage.removeItem(DEVICE_KEY));
  },
};

function isDeviceToken(value: unknown): value is string {
  return typeof value === "string" && DEVICE_TOKEN.test(value);
}

function askShell(ask: (shell: ZevraSessionBridge) => unknown): unknown {
  try {
    const { ZevraSession: shell } = globalThis as { ZevraSession?: ZevraSessionBridge };
    const complete = shell && [shell.get, shell.set, shell.clear].every((part) => typeof part === "function");
    return complete ? ask(shell) : null;
  } catch {
    return null;
  }
}

function withLocalStorage<T>(use: (storage: Storage) => T): T | null {
  try {
    const storage = localStoreOrNull();
    return storage && use(storage);
  } catch {
    return null;
  }
}
