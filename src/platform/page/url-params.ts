/** Reads parameters from the page's address. Each is also removed from it, so that a reload doesn't use it again. */

/** The token from a password reset link. */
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
