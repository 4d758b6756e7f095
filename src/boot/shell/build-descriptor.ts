/** Reads which web build the server offers, and decides whether the running one has to be updated. */

import type { BuildDescriptor, ShellInfo } from "#shared/protocol/shell-bridge";

export type UpdateDecision = "needApk" | "current" | "failedBefore" | "update";

/** Null if the text isn't a valid descriptor. */
export function parseBuildDescriptor(text: string): BuildDescriptor | null {
  try {
    const data = JSON.parse(text) as Partial<Record<keyof BuildDescriptor, unknown>> | null;
    const buildId = data?.buildId;
    if (typeof buildId !== "string" || !/^[0-9a-f]{8,64}$/.test(buildId)) return null;
    return {
      v: Number(data?.v) || 1,
      buildId,
      minShell: Number(data?.minShell) || 1,
      apkUrl: typeof data?.apkUrl === "string" ? data.apkUrl : "",
      codeBytes: Number(data?.codeBytes) || 0,
    };
  } catch {
    return null;
  }
}

export function decideUpdate(shell: ShellInfo, offered: BuildDescriptor): UpdateDecision {
  if (offered.minShell > shell.shell) return "needApk";
  if (offered.buildId === shell.buildId) return "current";
  return shell.failed.includes(offered.buildId) ? "failedBefore" : "update";
}

/**
 * The address from which the player downloads a newer app. Since the player installs that file, only HTTPS addresses
 * and those on the update server itself are accepted.
 */
export function packageAddress(apkUrl: string, updateBase: string): string | null {
  if (!apkUrl) return null;
  try {
    const address = new URL(apkUrl, updateBase);
    return address.protocol === "https:" || address.origin === new URL(updateBase).origin ? address.href : null;
  } catch {
    return null;
  }
}
