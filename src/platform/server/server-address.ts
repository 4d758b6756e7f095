import { DEFAULT_SERVER_ADDRESS, IN_NATIVE_SHELL, readShellInfo } from "#platform/native-bridge";

/** In a browser, the server that the page came from; inside the app, the address from the shell. */
export const SERVER_BASE = IN_NATIVE_SHELL ? shellServer() : location.origin;

function shellServer(): string {
  return readShellInfo()?.server ?? DEFAULT_SERVER_ADDRESS;
}

/** Turns a path into an address on the server. Complete addresses don't change. */
export function serverUrl(path: string): string {
  if (/^https?:/i.test(path)) return path;
  return shellServer() + (path.startsWith("/") ? path : `/${path}`);
}
