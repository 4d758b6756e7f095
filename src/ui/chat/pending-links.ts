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

  /** Uids of those that still stand in the text, in order. The others are forgotten. */
  uidsIn(text: string): string[] {
    let end = 0;
    this.links = this.links.filter(({ label }) => {
      const start = text.indexOf(label, end);
      if (start >= 0) end = start + label.length;
      return start >= 0;
    });
    return this.links.map(({ uid }) => uid);
  }
}
