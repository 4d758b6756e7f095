import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { signsFont } from "./font";
import { GLYPHS } from "./glyphs";

test("the page's font draws every sign that systems draw in colours of their own", () => {
  const sources = readdirSync("src", { recursive: true, encoding: "utf8" }).filter(
    (name) => /\.(ts|css|md)$/.test(name) && !name.endsWith(".test.ts"),
  );
  const signs = sources.flatMap(
    (name) => readFileSync(join("src", name), "utf8").match(/(?![\0-\u2000])\p{Emoji}/gu) ?? [],
  );
  expect(signs.filter((sign) => !(sign in GLYPHS))).toEqual([]);
  expect(readFileSync("src/ui/signs.ttf").equals(signsFont())).toBe(true);
});
