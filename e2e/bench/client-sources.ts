/** Tells from which source file a function of the built client comes, by the comments that the build leaves there. */

import { readFileSync } from "node:fs";
import { basename, join } from "node:path";

const FILE_COMMENT = /^\/\/ (?:\\0)?(\S+\.[cm]?[jt]s)(?:\?\S*)?$/;

interface Section {
  line: number;
  file: string;
}

export class ClientSources {
  private readonly sections = new Map<string, Section[]>();

  constructor(private readonly folder: string) {}

  /** "" for what the browser itself does. */
  fileOf(url: string, line: number): string {
    if (!url.includes("/client/")) return "";
    const sections = this.sectionsOf(basename(new URL(url).pathname));
    let [first, last] = [0, sections.length];
    while (first < last) {
      const middle = (first + last) >> 1;
      if (sections[middle]!.line <= line) first = middle + 1;
      else last = middle;
    }
    return sections[first - 1]?.file ?? "";
  }

  private sectionsOf(script: string): Section[] {
    let known = this.sections.get(script);
    if (!known) {
      known = [];
      const lines = readFileSync(join(this.folder, "client", script), "utf8").split("\n");
      for (const [line, text] of lines.entries()) {
        const file = FILE_COMMENT.exec(text)?.[1];
        if (file) known.push({ line, file });
      }
      this.sections.set(script, known);
    }
    return known;
  }
}
