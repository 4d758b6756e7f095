import { allowLeave } from "./leave-guard";

/** Reloads without the browser's "Leave page?" dialog. Every way out of the world ends here. */
export function reloadPage(): void {
  allowLeave();
  location.reload();
}
