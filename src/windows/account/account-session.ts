import { allowLeave } from "#platform/page/leave-guard";
import { sessionTokenStore } from "#platform/server/session-stores";

/** As it is now: a password change replaces it. */
export function currentToken(): string {
  return sessionTokenStore.get() ?? "";
}

export function reloadLoggedOut(): void {
  sessionTokenStore.clear();
  allowLeave();
  location.reload();
}
