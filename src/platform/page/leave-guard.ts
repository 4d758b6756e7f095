/** Decides whether the browser asks "Leave page?" when the player leaves. */

let leaveAllowed = false;

/** Turns the question off. Call it before every reload that the client itself starts. */
export function allowLeave(): void {
  leaveAllowed = true;
}

export function isLeaveAllowed(): boolean {
  return leaveAllowed;
}

export function shouldWarnOnLeave(page: {
  allowed: boolean;
  ended: boolean;
  /** `navigator.webdriver`: a test controls the browser. */
  automated: boolean;
}): boolean {
  return !page.allowed && !page.ended && !page.automated;
}
