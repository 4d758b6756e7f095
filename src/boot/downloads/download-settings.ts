/** What the player last wanted of the downloads; outlives the page. */

export interface DownloadSettings {
  want: "off" | "run" | "pause";
  /** The one-time offer was answered or switched off. */
  offerAnswered: boolean;
  /** Build whose files were last all there. */
  completeBuild: string;
  /** The player started the download on mobile data. */
  cellOk: boolean;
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
