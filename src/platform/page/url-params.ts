/** Parameters that a link brings along. Each is taken out of the address bar, so that a reload does not repeat it. */

/** The token of a link that resets the password. */
export function takeResetToken(): string | null {
  return takeUrlParameter("sifre") || null;
}

export function takeUrlFlag(name: "unuttum" | "kayit"): boolean {
  return takeUrlParameter(name) !== null;
}

export function takeUrlParameter(name: string): string | null {
  try {
    const address = new URL(location.href);
    const value = address.searchParams.get(name);
    if (value === null) return null;
    address.searchParams.delete(name);
    history.replaceState(history.state, "", address.pathname + address.search + address.hash);
    return value;
  } catch {
    return null;
  }
}
