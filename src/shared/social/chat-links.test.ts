import { expect, test } from "vitest";
import { splitLinks } from "./chat-links";

test.each([
  {
    rule: "links split the text",
    text: "bak [Kılıç +3] ve [Kask]",
    links: ["[Kılıç +3]", "[Kask]"],
    parts: ["bak ", 0, " ve ", 1],
  },
  { rule: "the same item twice is two links", text: "[Kask][Kask]!", links: ["[Kask]", "[Kask]"], parts: [0, 1, "!"] },
  {
    rule: "a link that stands before the last one found is plain",
    text: "[Kask] [Kılıç]",
    links: ["[Kılıç]", "[Kask]"],
    parts: ["[Kask] ", 0],
  },
  { rule: "an empty link is skipped", text: "selam", links: [""], parts: ["selam"] },
])("$rule", ({ text, links, parts }) => {
  const segments = splitLinks(text, links);
  expect(segments.map((segment) => segment.link ?? segment.text)).toEqual(parts);
  expect(segments.map((segment) => segment.text).join("")).toBe(text);
});
