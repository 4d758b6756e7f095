/** Opens links outside the app, in the browser. Relative links lead to the game's server, not into the app. */

import { nativeBridge } from "#platform/native-bridge";
import { serverUrl } from "#platform/server/server-address";

/** The address to open outside the app; null if the page handles the link itself. */
export function externalAddress(target: string, pageOrigin: string): string | null {
  if (target === "" || target.startsWith("#") || /^javascript:/i.test(target)) return null;
  if (!/^(https?|mailto):/i.test(target)) return serverUrl(target);
  const address = URL.canParse(target) ? new URL(target) : null;
  if (address?.origin !== pageOrigin) return target;
  return serverUrl(address.pathname + address.search + address.hash);
}

export function routeExternalLinks(): void {
  const open = (target: string): boolean => {
    const address = externalAddress(target, location.origin);
    if (address !== null) nativeBridge?.openExternal(address);
    return address !== null;
  };
  document.addEventListener(
    "click",
    (event) => {
      const link = event.target instanceof Element ? event.target.closest("a[href]") : null;
      if (link && open(link.getAttribute("href") ?? "")) event.preventDefault();
    },
    true,
  );
  window.open = (target) => {
    open(String(target ?? ""));
    return null;
  };
}
