/** Which web build the server offers, and what that means for the one that runs. */

import type { BuildDescriptor, ShellInfo } from "#shared/protocol/shell-bridge";

export type UpdateDecision = "needApk" | "current" | "failedBefore" | "update";

/** Null when the text is no descriptor. */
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
 * Where a newer app is found. The player installs what lies there, so only an encrypted address or one on the
 * update server itself counts.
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
