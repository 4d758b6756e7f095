import { expect, test } from "vitest";
import { isTableSeparator, parseMarkdownBlocks, parseMarkdownInline, splitTableRow } from "./markdown";

test.each([
  { rule: "seven # make no heading", text: "####### Yedi", blocks: [{ kind: "p", text: "####### Yedi" }] },
  {
    rule: "lines of a paragraph join, a heading ends it without an empty line",
    text: "bir\r\niki\r# Baş  lık",
    blocks: [
      { kind: "p", text: "bir iki" },
      { kind: "h", level: 1, text: "Baş  lık" },
    ],
  },
  {
    rule: "an empty line does not end a list, a paragraph does",
    text: "- a\n\n- b\n\nara\n\n- c",
    blocks: [
      { kind: "ul", items: ["a", "b"] },
      { kind: "p", text: "ara" },
      { kind: "ul", items: ["c"] },
    ],
  },
  {
    rule: "an indented line belongs to the item before it, not to the next kind of list",
    text: "1. a\n   devam\n- b",
    blocks: [
      { kind: "ol", items: ["a devam"] },
      { kind: "ul", items: ["b"] },
    ],
  },
  {
    rule: "an indented line after a paragraph line belongs to the paragraph",
    text: "- a\nbir\n   iki",
    blocks: [
      { kind: "ul", items: ["a"] },
      { kind: "p", text: "bir iki" },
    ],
  },
  {
    rule: "a table ends with the first line that is none of its rows",
    text: "| A | B |\n|---|:---:|\n| 1 | 2 | 3 |\nson",
    blocks: [
      { kind: "table", head: ["A", "B"], rows: [["1", "2", "3"]] },
      { kind: "p", text: "son" },
    ],
  },
  { rule: "a line with | alone is no table", text: "| a | b |\nc", blocks: [{ kind: "p", text: "| a | b | c" }] },
  {
    rule: "quoted lines join",
    text: "> bir\n>iki\n---",
    blocks: [{ kind: "quote", text: "bir iki" }, { kind: "hr" }],
  },
])("$rule", ({ text, blocks }) => {
  expect(parseMarkdownBlocks(text)).toEqual(blocks);
});

test.each([
  { text: "son: https://a.example/x.", tokens: ["text son: ", "a https://a.example/x", "text ."] },
  {
    text: "**bak https://a.example** *bu* `kod`",
    tokens: ["b bak https://a.example", "text  ", "i bu", "text  ", "code kod"],
  },
  { text: "[tıkla](javascript:alert)", tokens: ["text [tıkla](javascript:alert)"] },
  { text: "[tıkla](https://a.example) 2 * 3 * 4", tokens: ["a tıkla", "text  2 * 3 * 4"] },
  { text: "<b>düz</b> _metin_", tokens: ["text <b>düz</b> _metin_"] },
])("inline: $text", ({ text, tokens }) => {
  expect(parseMarkdownInline(text).map((token) => `${token.kind} ${token.text}`)).toEqual(tokens);
});

test("table lines", () => {
  expect(["|---|---|", " :--- | ---: ", "---"].every(isTableSeparator)).toBe(true);
  expect(["", "|--|", "| a | --- |"].some(isTableSeparator)).toBe(false);
  expect(splitTableRow("| a || b")).toEqual(["a", "", "b"]);
});
