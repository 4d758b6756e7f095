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

  /**
   * Call it after each edit. Only the caret tells which of several links with the same text was deleted: without it,
   * others would be shown the wrong item.
   */
  edited(text: string, caret: number): void {
    this.links = this.links.filter((link) => {
      const alike = this.links.filter(({ label }) => label === link.label);
      const left = countOf(link.label, text);
      if (left === 0) return true; // may be pasted again: `uidsIn` decides
      const index = alike.indexOf(link) - countOf(link.label, text.slice(0, caret));
      return index < 0 || index >= alike.length - left;
    });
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

function countOf(label: string, text: string): number {
  return text.split(label).length - 1;
}
