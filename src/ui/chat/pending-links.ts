/** The item links of the message that is being typed. */
export class PendingLinks {
  private links: { label: string; uid: string }[] = [];

  get count(): number {
    return this.links.length;
  }

  /** False when there are `max` already. */
  add(label: string, uid: string, max: number): boolean {
    if (this.links.length >= max) return false;
    this.links.push({ label, uid });
    return true;
  }

  /** Uids of those that still stand in the text, in order. */
  uidsIn(text: string): string[] {
    let end = 0;
    return this.links.flatMap(({ label, uid }) => {
      const start = text.indexOf(label, end);
      if (start < 0) return [];
      end = start + label.length;
      return [uid];
    });
  }

  clear(): void {
    this.links = [];
  }
}
