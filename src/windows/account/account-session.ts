import { allowLeave } from "#platform/page/leave-guard";
import { sessionTokenStore } from "#platform/server/session-stores";

/** Call it for each request, because a password change replaces the token. */
export function currentToken(): string {
  return sessionTokenStore.get() ?? "";
}

export function reloadLoggedOut(): void {
  sessionTokenStore.clear();
  allowLeave();
  location.reload();
}
