import { appendEl } from "#platform/page/elements";
import { type Block, parseMarkdownBlocks, parseMarkdownInline } from "./markdown";

/** One element of the class `onb-md`. Texts stay texts: a document cannot bring elements of its own. */
export function renderMarkdown(text: string): HTMLElement {
  const root = appendEl("div", "onb-md");
  for (const block of parseMarkdownBlocks(text)) appendBlock(root, block);
  return root;
}

function appendBlock(root: HTMLElement, block: Block): void {
  switch (block.kind) {
    case "h":
      // One deeper than written: the window has a title of its own.
      appendInline(appendEl(`h${Math.min(block.level + 1, 6)}` as "h2", null, root), block.text);
      break;
    case "hr":
      appendEl("hr", null, root);
      break;
    case "p":
      appendInline(appendEl("p", null, root), block.text);
      break;
    case "quote":
      appendInline(appendEl("blockquote", null, root), block.text);
      break;
    case "table": {
      const table = appendEl("table", null, appendEl("div", "onb-table", root));
      appendRow(table, "th", block.head);
      for (const row of block.rows) appendRow(table, "td", row);
      break;
    }
    default: {
      const list = appendEl(block.kind, null, root);
      for (const item of block.items) appendInline(appendEl("li", null, list), item);
    }
  }
}

function appendRow(table: HTMLElement, tag: "th" | "td", cells: readonly string[]): void {
  const row = appendEl("tr", null, table);
  for (const cell of cells) appendInline(appendEl(tag, null, row), cell);
}

const INLINE_TAGS = { b: "strong", i: "em", code: "code" } as const;

export function appendInline(element: HTMLElement, text: string): void {
  for (const token of parseMarkdownInline(text)) {
    if (token.kind === "text") {
      element.append(token.text);
    } else if (token.kind === "a") {
      const link = appendEl("a", "onb-link", element, token.text);
      Object.assign(link, { href: token.href, target: "_blank", rel: "noopener noreferrer" });
    } else {
      appendEl(INLINE_TAGS[token.kind], null, element, token.text);
    }
  }
}
