/**
 * Writes what the app reads of a deployed page: `app-build.json`, which build there is, and `app-manifest.json`, its
 * files with size and hash.
 */

import { createHash } from "node:crypto";
import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join, relative, sep } from "node:path";
import type { BuildDescriptor, DeployManifest } from "../../src/shared/protocol/shell-bridge";

const FORMAT = 1;
const OLDEST_SHELL = 1;
const PACKAGE_ADDRESS = "/indir/ZevraOnline.apk";
const OWN_FILES = ["app-build.json", "app-manifest.json"];

/** `page`: folder of the built page. `assets`: folder of the asset files, which lie at the site's root. */
export function writeDeployManifest(page: string, assets: string): BuildDescriptor {
  const code = filesBelow(page).filter((path) => !OWN_FILES.includes(path));
  const files: DeployManifest["files"] = {};
  for (const path of code) files[path] = describe(join(page, path));
  for (const path of filesBelow(assets)) files[path] ??= describe(join(assets, path));

  const fingerprint = createHash("sha256").update(JSON.stringify(files)).digest("hex");
  const build = { v: FORMAT, buildId: fingerprint.slice(0, 16), minShell: OLDEST_SHELL, apkUrl: PACKAGE_ADDRESS };
  const descriptor: BuildDescriptor = { ...build, codeBytes: code.reduce((sum, path) => sum + files[path]![0], 0) };
  const manifest: DeployManifest = { ...build, code, files };
  writeFileSync(join(page, "app-build.json"), JSON.stringify(descriptor));
  writeFileSync(join(page, "app-manifest.json"), JSON.stringify(manifest));
  return descriptor;
}

function describe(file: string): [bytes: number, hash: string] {
  const content = readFileSync(file);
  return [content.length, createHash("sha256").update(content).digest("hex").slice(0, 16)];
}

/** Paths from the folder, with "/" between their parts, always in the same order. */
function filesBelow(folder: string): string[] {
  const entries = readdirSync(folder, { recursive: true, withFileTypes: true });
  const files = entries.filter((entry) => entry.isFile()).map((entry) => join(entry.parentPath, entry.name));
  return files.map((file) => relative(folder, file).split(sep).join("/")).sort();
}
