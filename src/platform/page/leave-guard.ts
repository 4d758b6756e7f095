/** Whether leaving the page asks the player first. */

let leaveAllowed = false;

/** Before every reload that the client starts itself. */
export function allowLeave(): void {
  leaveAllowed = true;
}

export function isLeaveAllowed(): boolean {
  return leaveAllowed;
}

export function shouldWarnOnLeave(page: {
  allowed: boolean;
  ended: boolean;
  /** `navigator.webdriver`. */
  automated: boolean;
}): boolean {
  return !page.allowed && !page.ended && !page.automated;
}
