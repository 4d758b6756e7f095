/** The small part of Markdown that the game's long texts are written in. */

export type Block =
  | { kind: "h"; level: number; text: string }
  | { kind: "hr" }
  | { kind: "table"; head: string[]; rows: string[][] }
  | { kind: "ul" | "ol"; items: string[] }
  | { kind: "quote"; text: string }
  | { kind: "p"; text: string };

export type Inline = { kind: "text" | "b" | "code" | "i"; text: string } | { kind: "a"; text: string; href: string };

const HEADING = /^(#{1,6})\s+(.+)$/;
const RULE = /^(?:-{3,}|\*{3,})$/;
const BULLET = /^[-*]\s+(.+)$/;
const NUMBERED = /^\d+[.)]\s+(.+)$/;
const INDENTED = /^\s{2,}\S/;
const SEPARATOR_CELL = /^\s*:?-{3,}:?\s*$/;

export function parseMarkdownBlocks(text: string): Block[] {
  const lines = splitLines(text);
  const blocks: Block[] = [];
  let paragraph: string[] = [];
  const flush = () => {
    if (paragraph.length > 0) blocks.push({ kind: "p", text: paragraph.join(" ") });
    paragraph = [];
  };

  for (let at = 0; at < lines.length; at++) {
    const raw = lines[at]!;
    const line = raw.trim();
    const heading = HEADING.exec(line);
    const bullet = BULLET.exec(line);
    const item = bullet ?? NUMBERED.exec(line);
    const last = blocks.at(-1);

    if (line === "") {
      flush();
    } else if (heading) {
      flush();
      blocks.push({ kind: "h", level: heading[1]!.length, text: heading[2]! });
    } else if (RULE.test(line)) {
      flush();
      blocks.push({ kind: "hr" });
    } else if (line.startsWith("|") && isTableSeparator(lines[at + 1] ?? "")) {
      flush();
      const rows: string[][] = [];
      const head = splitTableRow(line);
      at += 1;
      while (lines[at + 1]?.trim().startsWith("|")) rows.push(splitTableRow(lines[++at]!));
      blocks.push({ kind: "table", head, rows });
    } else if (item) {
      flush();
      const kind = bullet ? "ul" : "ol";
      const open = blocks.at(-1);
      if (open?.kind === kind) open.items.push(item[1]!);
      else blocks.push({ kind, items: [item[1]!] });
    } else if (paragraph.length === 0 && INDENTED.test(raw) && (last?.kind === "ul" || last?.kind === "ol")) {
      last.items[last.items.length - 1] += ` ${line}`;
    } else if (line.startsWith(">")) {
      flush();
      const quoted = line.replace(/^>\s?/, "");
      const open = blocks.at(-1);
      if (open?.kind === "quote") open.text += ` ${quoted}`;
      else blocks.push({ kind: "quote", text: quoted });
    } else {
      paragraph.push(line);
    }
  }
  flush();
  return blocks;
}

export function splitLines(text: string): string[] {
  return text.split(/\r\n?|\n/);
}

export function isTableSeparator(line: string): boolean {
  const cells = line.trim().replace(/^\|/, "").replace(/\|$/, "").split("|");
  return cells.every((cell) => SEPARATOR_CELL.test(cell));
}

/** A cell cannot hold a "|". */
export function splitTableRow(line: string): string[] {
  const cells = line.trim().replace(/^\|/, "").replace(/\|$/, "").split("|");
  return cells.map((cell) => cell.trim());
}

const INLINE =
  /\*\*([^*]+)\*\*|`([^`]+)`|\[([^\]]+)\]\((https?:\/\/[^)\s]+)\)|(https?:\/\/[^\s)|,]*[^\s)|,.])|\*([^*\s][^*]*)\*/g;

export function parseMarkdownInline(text: string): Inline[] {
  const tokens: Inline[] = [];
  let end = 0;
  for (const match of text.matchAll(INLINE)) {
    if (match.index > end) tokens.push({ kind: "text", text: text.slice(end, match.index) });
    end = match.index + match[0].length;
    const [, bold, code, label, href, address, italic] = match;
    if (bold) tokens.push({ kind: "b", text: bold });
    else if (code) tokens.push({ kind: "code", text: code });
    else if (label && href) tokens.push({ kind: "a", text: label, href });
    else if (address) tokens.push({ kind: "a", text: address, href: address });
    else if (italic) tokens.push({ kind: "i", text: italic });
  }
  if (end < text.length) tokens.push({ kind: "text", text: text.slice(end) });
  return tokens;
}
