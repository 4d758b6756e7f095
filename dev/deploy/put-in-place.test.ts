import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { putInPlace } from "./put-in-place";

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "deploy-"));
  vi.stubEnv("ASSETS_DIR", join(folder, "files"));
  const page = ["app-build.json", "app-manifest.json", "client/main.js", "index.html", "licenses.txt"];
  for (const file of ["files/icons/axe.png", ...page.map((name) => `page/${name}`)]) {
    mkdirSync(dirname(join(folder, file)), { recursive: true });
    writeFileSync(join(folder, file), file);
  }
});
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

test.each([
  { lost: "icons/axe.png", unnamed: "index.html" },
  { lost: "client/main.js", unnamed: "index.html" },
  { lost: "licenses.txt", unnamed: "app-manifest.json" },
  { lost: "index.html", unnamed: "app-build.json" },
])("a deployment that breaks off at $lost has not come to $unnamed", ({ lost, unnamed }) => {
  const site = join(folder, "site");
  mkdirSync(join(site, lost), { recursive: true }); // a folder in the file's place makes the copy fail
  expect(() => putInPlace(join(folder, "page"), site)).toThrow();
  expect(existsSync(join(site, unnamed))).toBe(false);
  rmSync(join(site, lost), { recursive: true });
  putInPlace(join(folder, "page"), site);
  for (const file of [lost, unnamed]) expect(existsSync(join(site, file))).toBe(true);
});
