/** What the player last wanted of the downloads, and what follows from it; outlives the page. */

import type { DeviceStatus } from "#shared/protocol/shell-bridge";
import { onMobileData } from "./download-plan";

export interface DownloadSettings {
  want: "off" | "run" | "pause";
  /** The one-time offer was answered or switched off. */
  offerAnswered: boolean;
  /** Build whose files were last all there. */
  completeBuild: string;
  /** Build that the player has agreed to download over mobile data. */
  cellBuild: string;
}

const SMALLEST_OFFER_BYTES = 1_048_576;

export function offerWanted({ offerAnswered, want }: DownloadSettings, missingBytes: number): boolean {
  return !offerAnswered && want === "off" && missingBytes >= SMALLEST_OFFER_BYTES;
}

/** Whether a run of an earlier visit goes on by itself. */
export function shouldResume({ want, cellBuild }: DownloadSettings, buildId: string, device: DeviceStatus): boolean {
  return want === "run" && (cellBuild === buildId || !onMobileData(device));
}

/** Everything was there once: only files of a newer build are missing. */
export function isUpdateDownload({ completeBuild }: DownloadSettings, buildId: string, missingBytes: number): boolean {
  return completeBuild !== "" && completeBuild !== buildId && missingBytes > 0;
}

export function parseDownloadSettings(text: string | null): DownloadSettings {
  const stored = storedRecord(text);
  const { want, completeBuild, cellBuild } = stored;
  return {
    want: want === "run" || want === "pause" ? want : "off",
    offerAnswered: stored.offerAnswered === true,
    completeBuild: typeof completeBuild === "string" ? completeBuild : "",
    cellBuild: typeof cellBuild === "string" ? cellBuild : "",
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
