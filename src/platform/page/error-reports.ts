/** Reports errors on players' devices to the server. */

import { SERVER_BASE } from "#platform/server/server-address";
import type { BootStage, ClientErrorReport } from "#shared/protocol/http";
import type { Quality } from "#shared/protocol/words";

const MAX_CLIENT_REPORTS = 4;
const STACK_LINES = 8;

/** Facts about this page that every report contains. */
export const pageFacts = {
  bootStage: "açılış" as BootStage,
  gl: "",
  renderer: "",
  quality: "" as Quality | "",
  /** Both are set once at the start. `mobile`: a touch device. `safe`: safe graphics are on. */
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

/** Never throws. Sends only the first few errors of a page. */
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

/** Reports only the first error of each part. For parts that run in every frame, or for every message. */
export function reportOnce(part: string, failure: unknown): void {
  if (toldParts.has(part)) return;
  toldParts.add(part);
  console.error(part, failure);
  reportClientError("error", failure, part);
}

/** Sends plain text: it can still be sent while the page closes, and needs no CORS preflight request. */
function send(body: string): void {
  const address = `${SERVER_BASE}/api/client-error`;
  try {
    if (navigator.sendBeacon(address, body)) return;
  } catch {
    // The `fetch` below sends it instead.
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
