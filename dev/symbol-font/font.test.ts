import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { symbolFont } from "./font";
import { GLYPHS } from "./glyphs";

test("the page's font draws every symbol that systems draw in colours of their own", () => {
  const sources = readdirSync("src", { recursive: true, encoding: "utf8" }).filter(
    (name) => /\.(ts|css|md)$/.test(name) && !name.endsWith(".test.ts"),
  );
  const symbols = sources.flatMap(
    (name) => readFileSync(join("src", name), "utf8").match(/(?![\0-\u2000])\p{Emoji}/gu) ?? [],
  );
  expect(symbols.filter((symbol) => !(symbol in GLYPHS))).toEqual([]);
  expect(readFileSync("src/ui/symbols.ttf").equals(symbolFont())).toBe(true);
});
