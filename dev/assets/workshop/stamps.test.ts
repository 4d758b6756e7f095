import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, test } from "vitest";
import { STAMPS, Stamps } from "./stamps";

const folder = mkdtempSync(join(tmpdir(), "assets-"));
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const write = (name: string, text: string) => writeFileSync(join(folder, name), text);

test("a file of other origin is known from the one whose place it has taken, and only where it would be lost", () => {
  for (const name of ["barrel.glb", "smith.glb", "horse.glb"]) write(name, "made here");
  write(STAMPS, JSON.stringify({ horse: { print: "1", files: ["horse.glb"] } })); // without checksums
  const stamps = new Stamps(folder);
  stamps.set("props", "1", ["barrel.glb"]);
  stamps.set("folk", "1", ["smith.glb"]);
  expect(new Stamps(folder).replaced(() => false)).toEqual([]);

  for (const name of ["barrel.glb", "smith.glb", "horse.glb"]) write(name, "brought along");
  expect(new Stamps(folder).replaced((job) => job === "folk")).toEqual(["horse.glb", "barrel.glb"]);
  rmSync(join(folder, "barrel.glb"));
  expect(new Stamps(folder).replaced((job) => job !== "props")).toEqual([]);
});
