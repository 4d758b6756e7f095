import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, test } from "vitest";
import { Fingerprints } from "./fingerprint";

const root = mkdtempSync(join(tmpdir(), "sources-"));
afterEach(() => rmSync(root, { recursive: true, force: true }));

test("a job is made anew for a change anywhere below its sources, and for no other", () => {
  const write = (name: string, text: string) => writeFileSync(join(root, name), text);
  write("lamp.ts", 'import {\n  flame,\n} from "./flame";\nimport type { Look } from "./look";\n');
  write("flame.ts", "export const flame = 1;\n");
  write("look.ts", "export type Look = 1;\n");
  const print = (recipe: unknown = { size: 1, paint: () => 1 }) =>
    new Fingerprints(root).of({ sources: ["lamp.ts"], recipe });

  const before = print();
  write("look.ts", "export type Look = 2;\n");
  expect(print()).toBe(before);
  expect(print({ size: 1, paint: () => 2 })).not.toBe(before);
  write("flame.ts", "export const flame = 2;\n");
  expect(print()).not.toBe(before);
});
