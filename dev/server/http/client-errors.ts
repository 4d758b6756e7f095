const KEPT = 100;
const CONTROL_CHARACTERS = /\p{Cc}+/gu;

/** The newest reports of pages that ran into trouble. */
export class ClientErrors {
  readonly reports: string[] = [];

  add(report: string): void {
    const line = report.replace(CONTROL_CHARACTERS, " ").slice(0, 4_000);
    this.reports.push(line);
    if (this.reports.length > KEPT) this.reports.shift();
    console.warn(`İstemci hatası: ${line}`);
  }
}
