import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, test } from "vitest";
import { Stamps } from "../workshop/stamps";
import { oldLowIn } from "./old-low";

const folder = mkdtempSync(join(tmpdir(), "assets-"));
afterEach(() => rmSync(folder, { recursive: true }));

test("whoever replaces a model hears of the one that low quality goes on showing", () => {
  const write = (files: string[], text: string) => {
    for (const file of files) writeFileSync(join(folder, file), text);
  };
  const files = ["oak.glb", "oak_low.glb", "fir.glb", "fir_low.glb", "crate.glb"];
  write(files, "made here");
  new Stamps(folder).set("props", "1", files);
  expect([...oldLowIn(folder)]).toEqual([]);
  write(["oak.glb", "fir.glb", "fir_low.glb", "crate.glb"], "brought along");
  expect([...oldLowIn(folder)]).toEqual([expect.stringMatching(/^oak_low\.glb: .*oak\.glb/)]);
});
