/** What carries the player's session over a reload: by tab, and by device for those who want to be remembered. */

import { localStoreOrNull } from "#platform/page/page";
import { sessionValue } from "#platform/page/session-value";
import type { ZevraSessionBridge } from "#shared/protocol/shell-bridge";

/** Reads and removes. */
function takeValue(key: string): string | null {
  const value = sessionValue(key);
  removeValue(key);
  return value;
}

function removeValue(key: string): void {
  sessionValue(key, null);
}

/** Survives reloads, not a closed tab. */
export const sessionTokenStore = {
  get: (): string | null => sessionValue("mmo_token") || null,
  set(token: string): void {
    sessionValue("mmo_token", token);
  },
  clear: (): void => removeValue("mmo_token"),
};

/** Name of the map that a map change leads to. */
export const teleportTargetStore = {
  set(mapName: string): void {
    sessionValue("mmo_teleport", mapName);
  },
  take: (): string | null => takeValue("mmo_teleport"),
};

/** What the player has to hear of requests whose answers could not come any more, one sentence a line. */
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

/** Id of the map that was entered last on this device: where its player will probably go on. */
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
 * The remembered device. The app's shell keeps it better than the page's storage, which the system may empty. What lies
 * there all the same is newer than the shell's: it refused to store it.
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
