/** The player's choices about downloads, which are stored on the device, and what follows from them. */

import type { DeviceStatus } from "#shared/protocol/shell-bridge";
import { onMobileData } from "./download-plan";

export interface DownloadSettings {
  want: "off" | "run" | "pause";
  /** The player has answered the offer to download, or has turned it off. */
  offerAnswered: boolean;
  /** Id of the last build whose files were all downloaded. */
  completeBuild: string;
  /** The player has agreed to download over mobile data. */
  cellOk: boolean;
}

const SMALLEST_OFFER_BYTES = 1_048_576;

export function offerWanted({ offerAnswered, want }: DownloadSettings, missingBytes: number): boolean {
  return !offerAnswered && want === "off" && missingBytes >= SMALLEST_OFFER_BYTES;
}

/** Whether a download that was interrupted by closing the page continues by itself. */
export function shouldResume({ want, cellOk }: DownloadSettings, queued: number, device: DeviceStatus): boolean {
  return want === "run" && queued > 0 && (cellOk || !onMobileData(device));
}

/** Whether everything was downloaded once, so that only files of a newer build are missing. */
export function isUpdateDownload({ completeBuild }: DownloadSettings, buildId: string, missingBytes: number): boolean {
  return completeBuild !== "" && completeBuild !== buildId && missingBytes > 0;
}

export function parseDownloadSettings(text: string | null): DownloadSettings {
  const stored = storedRecord(text);
  const { want, completeBuild } = stored;
  return {
    want: want === "run" || want === "pause" ? want : "off",
    offerAnswered: stored.offerAnswered === true,
    completeBuild: typeof completeBuild === "string" ? completeBuild : "",
    cellOk: stored.cellOk === true,
  };
}

function storedRecord(text: string | null): Record<string, unknown> {
  try {
    const stored: unknown = JSON.parse(text ?? "null");
    return typeof stored === "object" && stored !== null ? (stored as Record<string, unknown>) : {};
  } catch {
    return {};
  }
}
