/** Tells the server what went wrong on a player's device. */

import { SERVER_BASE } from "#platform/server/server-address";
import type { BootStage, ClientErrorReport } from "#shared/protocol/http";
import type { Quality } from "#shared/protocol/words";

const MAX_CLIENT_REPORTS = 4;
const STACK_LINES = 8;

/** What every report says about this page. */
export const pageFacts = {
  bootStage: "açılış" as BootStage,
  gl: "",
  renderer: "",
  quality: "" as Quality | "",
  /** Touch device and safe graphics, set once at the start. */
  mobile: false,
  safe: false,
};

let reportCount = 0;
const toldParts = new Set<string>();

export function setBootStage(stage: BootStage): void {
  pageFacts.bootStage = stage;
}

export function setGraphicsInfo(gl: string, renderer: string, quality: Quality): void {
  Object.assign(pageFacts, { gl, renderer, quality });
}

export function errorSummary(failure: unknown): string {
  return failure instanceof Error ? `${failure.name}: ${failure.message}` : String(failure);
}

function stackText(failure: unknown): string {
  const stack = (failure as { stack?: unknown } | null | undefined)?.stack;
  return typeof stack === "string" ? stack.split("\n").slice(0, STACK_LINES).join(" | ") : "";
}

/** At most 4 a page; never fails. */
export function reportClientError(kind: ClientErrorReport["kind"], failure: unknown, detail = ""): void {
  if (reportCount >= MAX_CLIENT_REPORTS) return;
  reportCount += 1;
  const { bootStage, gl, renderer, quality, mobile, safe } = pageFacts;
  const size = `${innerWidth}x${innerHeight}@${devicePixelRatio}`;
  const report: ClientErrorReport = {
    kind,
    stage: bootStage,
    message: errorSummary(failure),
    stack: stackText(failure),
    gl,
    renderer,
    quality,
    screen: size + (mobile ? " mobil" : "") + (safe ? " güvenli" : ""),
    ua: navigator.userAgent,
    url: location.pathname,
    detail,
  };
  send(JSON.stringify(report));
}

/** For a part that runs again and again while the others go on: only its first failure is told. */
export function reportOnce(part: string, failure: unknown): void {
  if (toldParts.has(part)) return;
  toldParts.add(part);
  console.error(part, failure);
  reportClientError("error", failure, part);
}

/** As plain text: a closing page can still send that, and no other origin has to be asked first. */
function send(body: string): void {
  const address = `${SERVER_BASE}/api/client-error`;
  try {
    if (navigator.sendBeacon(address, body)) return;
  } catch {
    // Goes out by the request below.
  }
  fetch(address, { method: "POST", body, keepalive: true, mode: "no-cors" }).catch(() => {});
}

export function installErrorHooks(): void {
  addEventListener("error", (event) => {
    if (!event.error && !event.message) return;
    reportClientError("error", event.error ?? new Error(event.message), `${event.filename}:${event.lineno || ""}`);
  });
  addEventListener("unhandledrejection", (event) => reportClientError("rejection", event.reason));
}
