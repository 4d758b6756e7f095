import { expect, test } from "vitest";
import { needsAttribution, parseCreditsTable } from "./credits-table";

test("the credits are the rows under the header, missing cells are empty", () => {
  const text =
    "# Baş\r\n| x | y |\r\n\r\n|  ASSET | Author |\r\n|---|---|\r\n| Çam — ağaç — orman | Ali | CC0 | — |\r\nson\r\n| Taş |";
  expect(parseCreditsTable(text)).toEqual([
    { name: "Çam", detail: "ağaç — orman", author: "Ali", license: "CC0", source: "" },
    { name: "Taş", detail: "", author: "", license: "", source: "" },
  ]);
  expect(parseCreditsTable("| Eser | Yapımcı |\n|---|---|\n| a | b |")).toEqual([]);
});

test.each([
  ["CC BY 3.0", true],
  ["cc by-sa 4.0", true],
  ["Free, Credit Required", true],
  ["CC0", false],
  ["MIT", false],
])("%s asks for the maker's name: %s", (license, must) => {
  expect(needsAttribution(license)).toBe(must);
});
