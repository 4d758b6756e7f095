import { DEFAULT_SERVER_ADDRESS, IN_NATIVE_SHELL, readShellInfo } from "#platform/native-bridge";

/** The page's own server in a browser, the game's server inside the app. */
export const SERVER_BASE = IN_NATIVE_SHELL ? shellServer() : location.origin;

function shellServer(): string {
  return readShellInfo()?.server ?? DEFAULT_SERVER_ADDRESS;
}

/** The address of a path on the server; whole addresses stay as they are. */
export function serverUrl(path: string): string {
  if (/^https?:/i.test(path)) return path;
  return shellServer() + (path.startsWith("/") ? path : `/${path}`);
}
