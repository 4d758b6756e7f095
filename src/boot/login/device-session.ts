/** Signs the player in without a password, if the server remembers the device. */

import { ApiError } from "#platform/server/server-api";
import type { DeviceStore } from "#platform/server/session-stores";
import { SESSION_EXPIRED_TEXT } from "#shared/protocol/connection";
import type { SessionAnswer } from "#shared/protocol/http";

export const SERVER_UNREACHABLE_TEXT =
  "Sunucuya ulaşılamadı. Oturumun bu cihazda kayıtlı duruyor; bağlantını kontrol edip yeniden dene.";

const STORED_WITHIN_MS = 500;

export type ResumeOutcome =
  | { kind: "none" }
  | { kind: "ok"; token: string }
  /** The server no longer remembers the device. */
  | { kind: "ended"; notice: string }
  | { kind: "retry"; message: string };

export interface ResumeScreens {
  loading(): void;
  offerRetry(message: string): Promise<"retry" | "form">;
}

type Resume = (device: string) => Promise<SessionAnswer>;

export async function resumeDeviceSession(store: DeviceStore, resume: Resume): Promise<ResumeOutcome> {
  const device = store.get();
  if (!device) return { kind: "none" };
  try {
    const { token, deviceToken } = await resume(device);
    if (deviceToken) store.set(deviceToken); // each token is valid only once
    return { kind: "ok", token };
  } catch (failure) {
    const status = failure instanceof ApiError ? failure.status : 0;
    const message = failure instanceof Error ? failure.message : "";
    const isRefused = status === 401 || status === 403;
    // Race between tabs: if a browser reopens several at once, the first one gets the new token, and may not have
    // stored it yet.
    if (isRefused && store.get() === device) await new Promise((done) => setTimeout(done, STORED_WITHIN_MS));
    if (store.get() !== device) return resumeDeviceSession(store, resume);
    if (isRefused) {
      store.clear();
      return { kind: "ended", notice: (status === 403 && message) || SESSION_EXPIRED_TEXT };
    }
    return { kind: "retry", message: (status !== 0 && message) || SERVER_UNREACHABLE_TEXT };
  }
}

/**
 * Returns the session's token, or a notice for the sign-in screen. Neither if the player prefers to use the password.
 */
export async function resumeWithRetry(
  store: DeviceStore,
  resume: Resume,
  screens: ResumeScreens,
): Promise<{ token?: string; notice?: string }> {
  while (store.get()) {
    screens.loading();
    const outcome = await resumeDeviceSession(store, resume);
    if (outcome.kind === "ok") return { token: outcome.token };
    if (outcome.kind === "ended") return { notice: outcome.notice };
    if (outcome.kind === "retry" && (await screens.offerRetry(outcome.message)) === "form") break;
  }
  return {};
}
