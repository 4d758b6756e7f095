import { allowLeave } from "./leave-guard";

/** Every way out of the world starts the page anew; the browser shall not ask about it. */
export function reloadPage(): void {
  allowLeave();
  location.reload();
}
