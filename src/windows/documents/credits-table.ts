import { splitLines, splitTableRow } from "./markdown";

export interface CreditRow {
  name: string;
  detail: string;
  author: string;
  license: string;
  /** Addresses, "" for none. */
  source: string;
}

/** Reads the table whose first header cell is "Asset". */
export function parseCreditsTable(text: string): CreditRow[] {
  const lines = splitLines(text).map((line) => line.trim());
  const head = lines.findIndex((line) => /^\|\s*asset\s*\|/i.test(line));
  if (head < 0) return [];
  const rows = lines.slice(head + 2).filter((line) => line.startsWith("|"));
  return rows.map((row) => {
    const [asset = "", author = "", license = "", source = ""] = splitTableRow(row);
    const [name = "", ...detail] = asset.split(" — ");
    return {
      name: name.trim(),
      detail: detail.join(" — ").trim(),
      author,
      license,
      source: source === "—" ? "" : source,
    };
  });
}

/** Whether the licence asks for the maker to be named. */
export function needsAttribution(license: string): boolean {
  return /cc by|credit required|credit \("[^"]+"\)/i.test(license);
}
